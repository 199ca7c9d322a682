#pragma once

#include "engine/scene/object.h"

// Where the 3D world meets the screens.
namespace Engine {

namespace Stage {

// How large a model unit is inside a screen. A ModelView scales what stands below it by this.
inline constexpr float CanvasUnitsPerModelUnit = 152.25f;

// Draws the models, trails and effects below an object of a screen, over what is there, as seen straight from the
// front. The matrix takes canvas units to the clip space of what is being drawn to, whose viewport and clipping stay.
// Needs a depth buffer there and leaves it empty.
void DrawInScreen(SceneObject& root, const Matrix4& canvasToClip);

// The ray through a point of the screen, as whoever draws this object sees it: the screen around it, or a camera.
Ray RayToward(const SceneObject& drawn, Vector2 screenPoint);

}

// Something else that stands in the 3D world and that cameras draw, such as a canvas. Drawn after everything solid, the
// farthest first.
class IWorldDrawing {
public:
    virtual ~IWorldDrawing() = default;
    virtual SceneObject& DrawnObject() = 0;
    virtual void DrawInWorld(const Matrix4& worldToClip) = 0;
};

namespace Stage {
// From enable to disable.
void Add(IWorldDrawing& drawing);
void Remove(IWorldDrawing& drawing);
}

}
