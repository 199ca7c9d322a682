#include "engine/draw/frame_output.h"

#include <algorithm>

namespace Engine {

static std::shared_ptr<const FrameOutput>& Held() {
    static std::shared_ptr<const FrameOutput> output;
    return output;
}

Rect FrameOutput::ViewInCanvas() const {
    const float width = float(std::max(Canvas.Width, 1));
    const float height = float(std::max(Canvas.Height, 1));
    return {float(View.X - Canvas.X) / width, float(View.Y - Canvas.Y) / height, float(View.Width) / width,
            float(View.Height) / height};
}

FrameOutput FrameOutput::Fit(int width, int height, Vector2 canvas) {
    FrameOutput output;
    const float scale = std::min(float(width) / canvas.X, float(height) / canvas.Y);
    output.Canvas.Width = std::clamp(int(std::lround(canvas.X * scale)), 1, std::max(width, 1));
    output.Canvas.Height = std::clamp(int(std::lround(canvas.Y * scale)), 1, std::max(height, 1));
    output.Canvas.X = (width - output.Canvas.Width) / 2;
    output.Canvas.Y = (height - output.Canvas.Height) / 2;
    output.View = {0, 0, width, height};
    output.PixelsPerUnit = std::max(scale, 0.001f);
    return output;
}

void FrameOutput::Clear() const {
    Device::SetTarget(*Target, View);
    Device::Clear(Color::Black());
}

const FrameOutput* FrameOutput::Current() {
    return Held().get();
}

void FrameOutput::SetCurrent(std::shared_ptr<const FrameOutput> output) {
    Held() = std::move(output);
}

}
