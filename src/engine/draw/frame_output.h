#pragma once

#include <memory>

#include "engine/draw/device.h"

namespace Engine {

// Where the frame is drawn to: the window's picture, or the one that a test saves. Cameras and canvases draw in the
// order of their systems' Draw. The canvas stands in the middle of the view; cameras, and what reaches from edge to
// edge of the canvas, go on around it.
struct FrameOutput {
    std::shared_ptr<RenderTarget> Target;
    PixelRect Canvas;            // the part that holds the game's portrait canvas
    PixelRect View;              // all that is drawn to; the canvas alone, or the whole window
    float PixelsPerUnit = 1.0f;  // of the canvas
    // For windows that the processor draws: leaves out smooth edges of models and the shadows of what is far away or
    // beside the canvas.
    bool IsQuick = false;

    Vector2 ToPixels(Vector2 canvas) const {
        return {float(Canvas.X) + canvas.X * PixelsPerUnit, float(Canvas.Y) + canvas.Y * PixelsPerUnit};
    }
    Vector2 ToCanvas(Vector2 pixels) const {
        return {(pixels.X - float(Canvas.X)) / PixelsPerUnit, (pixels.Y - float(Canvas.Y)) / PixelsPerUnit};
    }

    // The view, where the canvas goes from 0, 0 to 1, 1.
    Rect ViewInCanvas() const;

    // The largest upright canvas in the middle of a picture of that size, which is the view.
    static FrameOutput Fit(int width, int height, Vector2 canvas);
    // Makes the view black.
    void Clear() const;

    // Null while nobody looks: then there is nothing to draw.
    static const FrameOutput* Current();
    // Stays until it is replaced; null ends drawing.
    static void SetCurrent(std::shared_ptr<const FrameOutput> output);
};

}
