#pragma once

#include <memory>

#include "engine/scene/behaviour.h"
#include "engine/stage/stage.h"

namespace Engine {

class CanvasPicture;
class Renderer2D;

// A canvas that stands in the 3D world, seen by its cameras: one canvas unit is one metre, so give it a small scale. It
// is read from the side that its forward axis points away from, and takes no taps.
class WorldCanvas : public Behaviour, public IWorldDrawing {
public:
    WorldCanvas();
    ~WorldCanvas() override;

    SceneObject& DrawnObject() override { return Object(); }
    void DrawInWorld(const Matrix4& worldToClip) override;

protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;

private:
    VALUE(bool, _hidesBehindThings, true);  // false draws it over everything
    std::unique_ptr<CanvasPicture> _picture;
    std::unique_ptr<Renderer2D> _renderer;
};

}
