#include "engine/ui/tap_aim.h"

#include "engine/scene/world.h"
#include "engine/ui/control.h"

namespace Engine {

namespace {
constexpr double DoubleTapSeconds = 0.2;  // between both halves
// At one place, in canvas units: a finger that comes down again slips.
constexpr float SlipDistance = 80.0f;
}

bool TapAim::Press(Vector2 position, SceneObject* element) {
    const Control* control = element ? element->Get<Control>() : nullptr;
    const bool spends = control && control->Spends();
    const double now = Time::Seen();
    const bool tapsOn = now - _tappedAt < Control::NewSeconds && (position - _position).Length() < SlipDistance;
    _position = position;
    if (!tapsOn) {
        _since = now;
        _clickedAt = -1.0;
        if (spends) _price = element;
    }
    if (spends && control->IsTooNew()) return false;
    if (element == _clicked.Get()) return true;
    if (!spends) return now - _clickedAt >= DoubleTapSeconds;
    const bool hasComeForIt = element == _price.Get() || control->IsExpected();
    // It may have been covered meanwhile, by a reward for instance, but must not have come up.
    return hasComeForIt && control->ShownAt() < _since && now - _clickedAt >= Control::NewSeconds;
}

void TapAim::Lift(Vector2 position, SceneObject* clicked) {
    // Whoever has gone further has dragged something, or changed his mind.
    const bool isTap = clicked || (position - _position).Length() < SlipDistance;
    _position = position;
    _tappedAt = isTap ? Time::Seen() : -1.0;
    if (!clicked) return;
    _clicked = clicked;
    _clickedAt = _tappedAt;
}

}
