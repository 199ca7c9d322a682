/*
 * Draws a canvas picture into the 3D scene: the stage holds this behaviour while it is enabled,
 * and DrawInWorld updates the picture, collects its lists and renders them through the given
 * matrix.
 */
#include "engine/ui/world_canvas.h"

#include "engine/draw/device.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_picture.h"

namespace Engine {

BEHAVIOUR(WorldCanvas)

WorldCanvas::WorldCanvas() : _picture(std::make_unique<CanvasPicture>(*this, true)) {}
WorldCanvas::~WorldCanvas() = default;

void WorldCanvas::OnEnable() {
    Stage::Add(*this);
}
void WorldCanvas::OnDisable() {
    Stage::Remove(*this);
}

void WorldCanvas::DrawInWorld(const Matrix4& worldToClip) {
    _picture->Update();
    std::vector<PlacedList> lists;
    _picture->Append(lists);
    if (lists.empty()) return;
    const Matrix4 toClip = worldToClip * Object().ToWorld();
    // Text is drawn as sharp as it is seen.
    const float width = (toClip.Project({1.0f, 0.0f, 0.0f}) - toClip.Project({})).Length();
    // Clip space is 2 wide, hence the half: a unit that spans 0.002 of it on a screen 1920 wide
    // gets 1.92 pixels.
    const float pixelsPerUnit = Clamp(width * 0.5f * Screen::Width(), 0.25f, 4.0f);
    if (!_renderer) _renderer = std::make_unique<Renderer2D>();
    _renderer->DrawInWorld(lists, toClip, {Blend::Over, _hidesBehindThings ? Compare::LessOrEqual : Compare::Always},
                           pixelsPerUnit);
}

}
