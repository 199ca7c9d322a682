/*
 * Plays on a game's screen by feeding pointer and key events to Input and running frames of the
 * test world. A target becomes an object by walking the scene tree for its name, and a point by
 * that object's place on the screen. Before a press or a turn of the wheel it is checked for being
 * reachable, and a refusal is thrown. A gesture needs Down first, since that sets the finger's
 * place, which MoveTo shifts and Up lifts from.
 */
#include "support/player.h"

#include "engine/core/text.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/ui_system.h"

using namespace Engine;

namespace {

std::string PathOf(const SceneObject& object) {
    return object.Parent() ? PathOf(*object.Parent()) + "/" + object.Name() : object.Name();
}

// "SettingsOverlay/_closeButton" is a _closeButton anywhere below a SettingsOverlay.
bool Matches(const SceneObject& object, const std::vector<std::string>& names) {
    if (object.Name() != names.back()) return false;
    std::size_t left = names.size() - 1;
    // Climbs from the parent and ticks the names off from last to first, passing over strangers.
    // For "A/B" on a B inside X inside A, left starts at 1, X leaves it so, and A brings it to 0.
    for (const SceneObject* above = object.Parent(); above && left > 0; above = above->Parent())
        if (above->Name() == names[left - 1]) --left;
    return left == 0;
}

// Finds the nearest object, itself included, that receives pointer events, so that a plain label
// and the button around it count as one.
const SceneObject* Operated(const SceneObject* object) {
    for (; object; object = object->Parent())
        for (Behaviour* behaviour : object->Behaviours())
            if (dynamic_cast<PointerReceiver*>(behaviour)) return object;
    return nullptr;
}

// Whatever stands in the world, in a scene or kept beside them.
template <class Visit>
void VisitElements(Visit visit) {
    std::vector<SceneObject*> tops;
    World::Current().VisitAll(true, [&tops](Behaviour* behaviour) {
        SceneObject* top = &behaviour->Object();
        while (top->Parent())
            top = top->Parent();
        if (std::ranges::find(tops, top) == tops.end()) tops.push_back(top);
    });
    const auto walk = [&](const auto& self, SceneObject& object) -> void {
        visit(object);
        for (SceneObject* child : object.Children())
            self(self, *child);
    };
    for (SceneObject* top : tops)
        walk(walk, *top);
}

}

SceneObject& Player::Find(std::string_view name) const {
    const std::vector<std::string> names = Split(name, '/');
    SceneObject* found = nullptr;
    SceneObject* inactive = nullptr;
    // A found object is replaced only while it can't be tapped: the first reachable match stays,
    // and with none reachable the last active one is taken. WhyNot is given the object, not the
    // name, and so doesn't come back to Find.
    VisitElements([&](SceneObject& object) {
        if (!Matches(object, names)) return;
        if (!object.IsActive())
            inactive = &object;
        else if (!found || !WhyNot(*found).empty())
            found = &object;
    });
    if (found) return *found;
    if (inactive) throw InvalidOperationException(PathOf(*inactive) + " is switched off.");
    throw InvalidOperationException("There is no " + std::string(name) + " on the screen.");
}

Vector2 Player::PointOf(const Target& target) const {
    if (!target._name.empty()) return Screen::PositionOf(Find(target._name));
    return target._object ? Screen::PositionOf(*target._object) : target._point;
}

std::string Player::WhyNot(const Target& target) const {
    const SceneObject* object = target._name.empty() ? target._object : &Find(target._name);
    const Vector2 point = PointOf(target);
    if (object) {
        for (const SceneObject* above = object; above; above = above->Parent())
            if (!above->ActiveSelf()) return above->Name() + " is switched off";
        if (!object->IsActive()) return "it is no part of a running scene";
        if (object->Size().X <= 0.0f || object->Size().Y <= 0.0f) return "it has no size";
        const Rect seen = object->WorldRect();
        if (seen.Width < 1.0f || seen.Height < 1.0f) return "it is scaled to nothing";
        if (!object->FindAbove<Canvas>()) return "it stands in no canvas";
    }
    if (!object) return {};  // also beside the canvas, where wide windows go on
    if (!Rect{0.0f, 0.0f, Screen::Width(), Screen::Height()}.Contains(point)) return "it is off the screen";

    UiSystem& screens = World::Current().System<UiSystem>();
    const SceneObject* hit = screens.Hit(point);
    if (!hit && screens.Hit(point, true)) return "input is switched off";
    if (!hit) return "nothing there catches taps";
    const SceneObject* operated = Operated(hit);
    // What is hit may be a part of the target or share its receiver, as when a button's label is
    // meant and its background is hit.
    if (!hit->IsUnder(*object) && operated != Operated(object)) return "it is covered by " + PathOf(*hit);
    if (const Control* control = operated ? operated->Get<Control>() : nullptr; control && !control->IsUsable())
        return PathOf(*operated) + " can't be used now";
    return {};
}

Vector2 Player::Reach(const Target& target) const {
    if (const std::string reason = WhyNot(target); !reason.empty()) {
        const std::string what = target._object          ? PathOf(*target._object)
                                 : !target._name.empty() ? target._name
                                                         : "that point";
        throw InvalidOperationException("The player can't reach " + what + ": " + reason + ".");
    }
    return PointOf(target);
}

void Player::Feed(InputEvent event) {
    Input::Feed(std::move(event));
    _world.Frames();
}

void Player::LookAt(const Target& target) {
    SceneObject* object = target._name.empty() ? target._object : &Find(target._name);
    const SceneObject* operated = Operated(object);
    const Handle<Control> seen = operated ? operated->Get<Control>() : nullptr;
    if (!seen || !seen->Spends()) return;
    // Two waits in one: the control itself must be old enough, and unless it is the one pressed
    // last, NewSeconds must have passed since the finger was lifted. The handle is asked again on
    // each round, as the frames in between may remove the control.
    while (seen && (seen->IsTooNew() || (operated != _tapped && Time::Seen() - _tappedAt < Control::NewSeconds)))
        _world.Frames();
}

void Player::Down(const Target& target) {
    // Looking comes first because it can run frames, in which the target may move; only then is
    // its point taken.
    LookAt(target);
    _finger = Reach(target);
    Input::Feed(InputEvent::Move(_finger));
    _tapped = Operated(World::Current().System<UiSystem>().Hit(_finger));
    Feed(InputEvent::Down(_finger));
}

void Player::MoveTo(Vector2 point, double seconds) {
    const Vector2 start = _finger;
    // Steps at 60 frames a second, but at least one: 0.4 seconds give 24 steps, 0.12 give 7, and 0
    // jumps there in one.
    const int frames = std::max(1, int(std::lround(seconds * 60.0)));
    for (int frame = 1; frame <= frames; ++frame) {
        _finger = start + (point - start) * (float(frame) / float(frames));
        Feed(InputEvent::Move(_finger));
    }
}

void Player::Up() {
    // Read before Feed runs frames, so that LookAt counts from the lift itself.
    _tappedAt = Time::Seen();
    Feed(InputEvent::Up(_finger));
}

void Player::Tap(const Target& target) {
    Hold(target, 0.05);
}

void Player::Hold(const Target& target, double seconds) {
    Down(target);
    _world.Seconds(seconds);
    Up();
}

void Player::Drag(const Target& from, const Target& to, double seconds) {
    // Taken before the press, whose frames might shift the end point. Unlike the start, the end
    // isn't checked for being reachable.
    const Vector2 end = PointOf(to);
    Down(from);
    MoveTo(end, seconds);
    _world.Seconds(0.5);
    Up();
}

void Player::DragBy(const Target& from, Vector2 way, double seconds) {
    Drag(from, PointOf(from) + way, seconds);
}

void Player::Swipe(const Target& from, Vector2 way, double seconds) {
    Down(from);
    MoveTo(_finger + way, seconds);
    Up();
}

void Player::Wheel(const Target& over, float notches) {
    Feed(InputEvent::Scroll(Reach(over), {0.0f, notches}));
}

void Player::Type(std::string_view text) {
    // Goes by code points, not bytes, so a letter of two bytes arrives as one event.
    for (const char32_t letter : DecodeUtf8(text))
        Feed(InputEvent::Typed(EncodeUtf8(std::u32string(1, letter))));
}

void Player::Press(Key key) {
    Feed(InputEvent::Press(key));
    Feed(InputEvent::Release(key));
}
