#pragma once

#include "engine/core/math.h"
#include "engine/scene/ref.h"

namespace Engine {

class SceneObject;

// Knows what a finger means. Whoever taps fast means what he saw there, not what has come to lie under his finger
// since, and least of all a price: a control that spends something.
//
// A price hears whoever has come for it: his first tap there, after a pause or from elsewhere, was on it, or it was
// there and is expected. While he taps on at that place, no other price hears him, whether it was opened there,
// uncovered or moved there.
class TapAim {
public:
    // The finger goes down on this element, or on none: whether it means it.
    bool Press(Vector2 position, SceneObject* element);
    // It is lifted, and has clicked this element, or none.
    void Lift(Vector2 position, SceneObject* clicked);

private:
    // Times are seen ones.
    Vector2 _position;             // where it came down or was lifted last
    double _tappedAt = -1.0;       // there; negative after a drag
    double _since = -1.0;          // it taps on there
    Handle<SceneObject> _price;    // that it has come for last
    Handle<SceneObject> _clicked;  // last
    double _clickedAt = -1.0;      // negative once it has paused or gone elsewhere
};

}
