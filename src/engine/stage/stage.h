#pragma once

#include "engine/scene/object.h"

// Where the 3D world meets the screens.
namespace Engine {

struct ForeignPlace;

// Something else that stands in the 3D world and that cameras draw, such as a canvas. Drawn after everything solid, the
// farthest first.
class IWorldDrawing {
public:
    virtual ~IWorldDrawing() = default;
    virtual SceneObject& DrawnObject() = 0;
    virtual void DrawInWorld(const Matrix4& worldToClip) = 0;
};

namespace Stage {

// How large a model unit is inside a screen.
inline constexpr float CanvasUnitsPerModelUnit = 152.25f;

// Draws the models, trails and effects below an element of a screen over what is there, seen straight from the front
// and enlarged around the element's pivot. So what stands below the element has the sizes and places of models: a car
// needs no scale of its own. Call it from DrawList::AddForeign.
void DrawInScreen(SceneObject& element, const ForeignPlace& place, float zoom = 1.0f);

// The ray through a point of the screen, as whoever draws this object sees it: the screen around it, or a camera. It
// meets the object's colliders where the player sees the object.
Ray RayToward(const SceneObject& drawn, Vector2 screenPoint);
// Where a point of such an object shows on the screen.
Vector2 ToScreen(const SceneObject& drawn, Vector3 worldPoint);

// From enable to disable.
void Add(IWorldDrawing& drawing);
void Remove(IWorldDrawing& drawing);

}

}
