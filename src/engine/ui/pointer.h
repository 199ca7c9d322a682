#pragma once

#include "engine/core/math.h"

namespace Engine {

// Positions are canvas units.
struct PointerEvent {
    Vector2 Position;
    Vector2 PressPosition;
    Vector2 Delta;    // since the event before
    int Pointer = 0;  // 0 is the mouse or the first finger
    int Button = 0;   // 0 primary, 1 secondary, 2 middle
};

// What a behaviour implements to hear of the pointer. An event goes to the topmost element under the pointer that
// catches taps, and from there up to the nearest object with a receiver: all receivers on that object hear it. Enter
// and exit go to every object on the way up.
//
// An element that comes to lie under a held pointer hears "enter" too, without a "down". Nothing arrives while input
// isn't live; what was pressed or dragged when that began hears its end, but no click.
class PointerReceiver {
public:
    // Whether its whole rectangle catches taps when no graphic on its object does.
    virtual bool FillsRect() const { return false; }

    // Asked of every receiver above a pressed element, innermost first, before anybody hears of the press. True keeps
    // it: a list that still rolls stops, and what lies in it isn't clicked.
    virtual bool KeepsPress(const PointerEvent& event) { return false; }

    virtual void OnPointerEnter(const PointerEvent& event) {}
    virtual void OnPointerExit(const PointerEvent& event) {}
    virtual void OnPointerDown(const PointerEvent& event) {}
    virtual void OnPointerUp(const PointerEvent& event) {}
    virtual void OnPointerClick(const PointerEvent& event) {}  // down and up on the same object, without a drag

    // Asked when a held pointer has moved far enough to be a drag. The first one up the tree that says yes gets it, and
    // the press under it ends without a click.
    virtual bool WantsDrag(Vector2 direction) const { return false; }
    virtual void OnDragBegin(const PointerEvent& event) {}
    virtual void OnDrag(const PointerEvent& event) {}
    virtual void OnDragEnd(const PointerEvent& event) {}

    // The mouse wheel, in notches. False hands it on to the next receiver up the tree.
    virtual bool OnWheel(Vector2 notches) { return false; }

protected:
    ~PointerReceiver() = default;
};

}
