#pragma once

#include <memory>
#include <span>

#include "engine/draw/draw_list.h"

namespace Engine {

struct DrawState;

// One list in a frame. Moving or fading it costs less than filling it anew.
struct PlacedList {
    const DrawList* List = nullptr;
    Transform2D Place = {};
    float Alpha = 1.0f;
};

// Draws lists and remembers them: what didn't change since the last time is not sent to the card again. Keep one for
// each set of lists that is drawn together.
class Renderer2D {
public:
    Renderer2D();
    ~Renderer2D();
    Renderer2D(const Renderer2D&) = delete;
    Renderer2D& operator=(const Renderer2D&) = delete;

    // In order, onto the canvas of the output.
    void Draw(const FrameOutput& output, std::span<const PlacedList> lists);
    // Into a 3D picture: from canvas units to clip space by the matrix. The state's depth test and stencil hold; masks
    // and foreign drawings are left out. About so many pixels will show one canvas unit.
    void DrawInWorld(std::span<const PlacedList> lists, const Matrix4& toClip, const DrawState& state,
                     float pixelsPerUnit = 1.0f);

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

}
