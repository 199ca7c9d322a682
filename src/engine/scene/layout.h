#pragma once

#include <vector>

#include "engine/scene/object.h"

namespace Engine {

// A behaviour that places the elements below its own, or fits its own element to what is in it. It is asked when
// something it reads has changed (SceneObject::MarkLayoutDirty, a size, a child that comes, goes, hides or shows) and
// somebody reads a size or a place, at the latest before the frame is drawn. Parents are asked before children, each
// once. A disabled one is left out.
class ILayout {
public:
    virtual ~ILayout() = default;
    // Sets the size of its own element from what is in it.
    virtual void Fit() {}
    // Places the children; the size of its own element is settled by then.
    virtual void Arrange() {}
};

// The children that count in a layout, in their order: elements that are shown and not about to be destroyed.
std::vector<SceneObject*> LayoutChildren(const SceneObject& object);

}
