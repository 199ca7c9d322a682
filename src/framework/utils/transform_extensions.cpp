/*
 * Clears, lists and relayers the children of scene objects, and finds where an object stands on
 * the reference screen.
 */
#include "framework/utils/transform_extensions.h"

#include "engine/ui/canvas.h"
#include "engine/ui/world_canvas.h"

namespace Tavren::Utils {

using namespace Engine;

SceneObject* TransformExtensions::Clear(SceneObject* transform, bool immediate) {
    // Walks a copy of the list, so that destroying a child can't disturb the loop.
    for (SceneObject* child : GetChildren(transform)) {
        if (immediate)
            child->DestroyNow();
        else
            child->Destroy();
    }
    return transform;
}

std::vector<SceneObject*> TransformExtensions::GetChildren(const SceneObject* transform) {
    if (!transform) return {};
    return {transform->Children().begin(), transform->Children().end()};
}

void TransformExtensions::SetLayerAllChildren(SceneObject& root, Layer layer) {
    root.SetLayerOfTree(layer);
}

bool TransformExtensions::TryGetCameraPosition(const SceneObject* target, Vector3& position) {
    position = target ? target->Position() : Vector3::Zero();
    if (!target || !target->FindAbove<Canvas>() || target->FindAbove<WorldCanvas>()) return false;
    const float scale = ScreenHeight / Screen::Height();
    // Both axes use the ratio of the heights: on a screen 1218 high the scale is 2, and (100, 200)
    // becomes (200, 400).
    position = {position.X * scale, position.Y * scale, 0.0f};
    return true;
}

}
