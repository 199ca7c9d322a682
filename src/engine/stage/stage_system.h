#pragma once

#include <vector>

#include "engine/scene/world.h"
#include "engine/stage/camera.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/particles.h"
#include "engine/stage/stage.h"
#include "engine/stage/stage_painter.h"
#include "engine/stage/trail.h"

namespace Engine {

// What is enabled of one kind, in the order in which that happened.
template <class T>
class Enabled {
public:
    void Add(T& one) { _all.push_back(&one); }
    void Remove(T& one) {
        // Whole scenes go at once, and then what was added last mostly goes first or last.
        if (!_all.empty() && _all.front() == &one)
            _all.erase(_all.begin());
        else
            _all.erase(std::find(_all.rbegin(), _all.rend(), &one).base() - 1);
    }
    T* Last() const { return _all.empty() ? nullptr : _all.back(); }
    auto begin() const { return _all.begin(); }
    auto end() const { return _all.end(); }
    std::size_t size() const { return _all.size(); }

private:
    std::vector<T*> _all;
};

// Knows everything of the 3D world that is enabled, moves its effects and draws it for each camera.
class StageSystem final : public WorldSystem {
public:
    explicit StageSystem(World& world) {}
    static StageSystem& Current() { return World::Current().System<StageSystem>(); }

    void Animate() override;
    void Draw() override;

    void DrawInScreen(SceneObject& element, const ForeignPlace& place, float zoom);
    // The element of a screen that the object stands in, or null in the 3D world.
    static const SceneObject* ScreenOf(const SceneObject& object);
    // How the element enlarges what stands below it.
    float ZoomOf(const SceneObject& element) const;
    // The camera that draws the object into the window, on top of the others.
    const Camera* CameraOf(const SceneObject& object) const;

    Enabled<MeshRenderer> Meshes;
    Enabled<Trail> Trails;
    Enabled<Particles> Effects;
    Enabled<Camera> Cameras;
    Enabled<DirectionalLight> Suns;
    Enabled<Ambient> Ambients;
    Enabled<Sky> Skies;
    Enabled<Fog> Fogs;
    Enabled<IWorldDrawing> Drawings;

private:
    struct Zoom {
        Handle<SceneObject> Element;
        float Factor;
    };
    // What it sees between 0, 0 and 1, 1 is its picture; the rest of that rectangle goes on around it, from the same
    // eye.
    static StageView ViewOf(const Camera& camera, Rect seen);
    StageLight Light() const;
    void DrawCamera(const Camera& camera, const StageLight& light, const RenderTarget& target, PixelRect area);
    // Everything on these layers, in the 3D world or below an element.
    void Gather(LayerMask layers, const SceneObject* element, Vector3 eye, const Quaternion& rotation);
    PixelRect AreaInScreen(const SceneObject& element, const ForeignPlace& place, const Bounds& box,
                           float factor) const;
    void Paste(const RenderTarget& canvas, PixelRect area, const ForeignPlace& place);
    // A picture of at least that size, with smooth edges where they can be had quickly. What is in it lasts until the
    // next one is asked for.
    const RenderTarget& Canvas(int width, int height);

    StagePainter _painter;
    std::unique_ptr<RenderTarget> _canvas;
    std::unique_ptr<RenderTarget> _joined;
    std::shared_ptr<ShaderProgram> _pasteProgram;
    std::vector<Zoom> _zooms;
};

}
