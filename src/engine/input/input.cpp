/*
 * Turns the events fed since the last frame into state that game code can poll. Feed queues them;
 * Input empties the queue once a frame, and Take updates buttons, keys and fingers before it hands
 * each event to the receiver. An edge is kept twice, as a flag for code that runs per frame and as
 * a time for code in a physics step: Input clears the flags and PhysicsStep the times. The static
 * calls of the class Input go to the system of the current world and raise an error when there is
 * none.
 */
#include "engine/input/input.h"

#include "engine/input/input_system.h"

namespace Engine {

namespace {
// An edge that no physics step has seen by then is forgotten: a click on a paused game must not act when it goes on.
constexpr double LatchSeconds = 0.1;

InputSystem* current = nullptr;
// Numbers begin at 1, so that 0 in a guard fits no world.
int worlds = 0;
}

WORLD_SYSTEM(InputSystem, -1000)

InputSystem::InputSystem(World&) : _number(++worlds) {
    current = this;
}
InputSystem::~InputSystem() {
    // An older world that goes after a newer one was made must not take the newer one's input
    // away.
    if (current == this) current = nullptr;
}
InputSystem* InputSystem::Find() {
    return current;
}
InputSystem& InputSystem::Current() {
    if (!current) throw InvalidOperationException("There is no input without a world.");
    return *current;
}

void InputSystem::Edge::Set() {
    IsInFrame = true;
    Latched = Time::Real();
}

// Within a step the flag of the frame is no use, since a frame may hold several steps or none. An
// edge at 10.00 s is seen by a step at 10.05 s, but not by one at 10.15 s.
bool InputSystem::Edge::IsSeen() const {
    if (!Time::IsInPhysicsStep()) return IsInFrame;
    return Latched >= 0.0 && Time::Real() - Latched <= LatchSeconds;
}

void InputSystem::Input() {
    for (Button& button : _buttons)
        button.Down.IsInFrame = button.Up.IsInFrame = false;
    for (Button& key : _keys)
        key.Down.IsInFrame = key.Up.IsInFrame = false;
    for (Finger& finger : _fingers) {
        // A tap within one frame ends in the next one for whoever looks once a frame.
        finger.Ended.IsInFrame = finger.Began.IsInFrame && !finger.IsHeld;
        // The line above needs this flag as the frame before left it, so it is cleared only now.
        finger.Began.IsInFrame = false;
        finger.FramePosition = finger.Position;
    }
    // A lifted finger stays until a frame was told of its end, and a step has seen it or 0.1 s
    // have passed.
    std::erase_if(_fingers, [](const Finger& finger) {
        const bool isLatched = finger.Ended.Latched >= 0.0 && Time::Real() - finger.Ended.Latched <= LatchSeconds;
        return !finger.IsHeld && !finger.Ended.IsInFrame && !isLatched;
    });

    // The queue is emptied first: what a receiver or listener feeds meanwhile waits for the next
    // frame and can't disturb the loop.
    const std::vector<InputEvent> events = std::exchange(_fed, {});
    for (const InputEvent& event : events)
        Take(event);
}

void InputSystem::Take(const InputEvent& event) {
    switch (event.Type) {
        case InputEventType::PointerMove:
        case InputEventType::PointerDown:
        case InputEventType::PointerUp: {
            if (event.Pointer == 0) _position = event.Position;
            if (event.Pointer == 0 && event.Type != InputEventType::PointerMove && event.Button >= 0 &&
                event.Button < int(_buttons.size())) {
                Button& button = _buttons[std::size_t(event.Button)];
                button.IsHeld = event.Type == InputEventType::PointerDown;
                (button.IsHeld ? button.Down : button.Up).Set();
            }
            // A move has button 0 unless told otherwise, so it passes here too; the other mouse
            // buttons make no touch.
            if (event.Button == 0 && (event.Pointer > 0 || _isMouseTouch)) TakeTouch(event);
            break;
        }
        case InputEventType::KeyDown:
        case InputEventType::KeyUp: {
            Button& key = _keys[std::size_t(event.Key)];
            if (event.Type == InputEventType::KeyUp) {
                key.IsHeld = false;
                key.Up.Set();
            } else if (!event.IsRepeat) {
                key.IsHeld = true;
                key.Down.Set();
            }
            break;
        }
        case InputEventType::Wheel:
        case InputEventType::Text:
            break;
    }

    // The state is already up to date here, so the receiver may poll it. A key that it takes, or
    // that comes while input isn't live, doesn't reach the listeners.
    const bool isTaken = _receiver && _receiver->Receive(event);
    if (event.Type == InputEventType::KeyDown && !event.IsRepeat && !isTaken && Engine::Input::IsLive())
        _keySubject.Emit(event.Key);
}

void InputSystem::TakeTouch(const InputEvent& event) {
    // Only a held finger fits: a pointer that comes down again while its last tap is still listed
    // gets a new entry.
    auto finger = std::ranges::find_if(
        _fingers, [&event](const Finger& one) { return one.Pointer == event.Pointer && one.IsHeld; });
    if (event.Type == InputEventType::PointerDown && finger == _fingers.end()) {
        _fingers.push_back({event.Pointer, event.Position, event.Position});
        _fingers.back().Began.Set();
    } else if (finger != _fingers.end()) {
        finger->Position = event.Position;
        if (event.Type != InputEventType::PointerUp) return;
        finger->IsHeld = false;
        finger->Ended.Set();
    }
}

// Code that asks within a step has to do so before this runs, since the times are gone afterwards.
void InputSystem::PhysicsStep(float) {
    for (Button& button : _buttons)
        button.Down.Latched = button.Up.Latched = -1.0;
    for (Button& key : _keys)
        key.Down.Latched = key.Up.Latched = -1.0;
    // A tap that began and ended between two steps is seen in two of them.
    for (Finger& finger : _fingers) {
        if (finger.Began.Latched >= 0.0)
            finger.Began.Latched = -1.0;
        else
            finger.Ended.Latched = -1.0;
    }
}

std::vector<Touch> InputSystem::Touches() const {
    std::vector<Touch> touches;
    // The start is told before the end when both are due. A lifted finger that only waits for a
    // physics step is left out for code that asks per frame.
    for (const Finger& finger : _fingers) {
        Touch touch{finger.Pointer, finger.Position, finger.Position - finger.FramePosition};
        if (finger.Began.IsSeen())
            touch.Phase = TouchPhase::Began;
        else if (finger.Ended.IsSeen())
            touch.Phase = TouchPhase::Ended;
        else if (!finger.IsHeld)
            continue;
        else
            touch.Phase = touch.Delta == Vector2{} ? TouchPhase::Stationary : TouchPhase::Moved;
        touches.push_back(touch);
    }
    return touches;
}

InputGuard::InputGuard() : _world(InputSystem::Current()._number) {
    ++InputSystem::Current()._guards;
}

InputGuard& InputGuard::operator=(InputGuard&& other) noexcept {
    if (this != &other) {
        Release();
        _world = std::exchange(other._world, 0);
    }
    return *this;
}

void InputGuard::Release() {
    // A guard may outlive its world and must not lower the count of the next one, hence the
    // number. A second release finds 0 and does nothing.
    if (InputSystem* system = InputSystem::Find(); system && system->_number == _world) --system->_guards;
    _world = 0;
}

void Input::Feed(InputEvent event) {
    InputSystem::Current().Feed(std::move(event));
}

Vector2 Input::PointerPosition() {
    return InputSystem::Current()._position;
}
bool Input::PointerWentDown(int button) {
    return InputSystem::Current()._buttons.at(std::size_t(button)).Down.IsSeen();
}
bool Input::PointerIsHeld(int button) {
    return InputSystem::Current()._buttons.at(std::size_t(button)).IsHeld;
}
bool Input::PointerWentUp(int button) {
    return InputSystem::Current()._buttons.at(std::size_t(button)).Up.IsSeen();
}

int Input::TouchCount() {
    return int(InputSystem::Current().Touches().size());
}
Touch Input::TouchAt(int index) {
    // The list is made anew for each call, so an index holds only within the same frame or step.
    const std::vector<Touch> touches = InputSystem::Current().Touches();
    if (index < 0 || index >= int(touches.size())) throw ArgumentOutOfRangeException("index");
    return touches[std::size_t(index)];
}
void Input::PresentMouseAsTouch(bool isTouch) {
    InputSystem::Current()._isMouseTouch = isTouch;
}

bool Input::KeyWentDown(Key key) {
    return InputSystem::Current()._keys.at(std::size_t(key)).Down.IsSeen();
}
bool Input::KeyIsHeld(Key key) {
    return InputSystem::Current()._keys.at(std::size_t(key)).IsHeld;
}
bool Input::AnyKeyWentDown() {
    const InputSystem& system = InputSystem::Current();
    const auto wentDown = [](const InputSystem::Button& one) { return one.Down.IsSeen(); };
    return std::ranges::any_of(system._buttons, wentDown) || std::ranges::any_of(system._keys, wentDown);
}
Stream<Key>& Input::KeyListener() {
    return InputSystem::Current()._keySubject;
}

bool Input::IsSwitchedOn() {
    return InputSystem::Current()._isSwitchedOn;
}
void Input::SetSwitchedOn(bool isOn) {
    InputSystem::Current()._isSwitchedOn = isOn;
}
// Guards are counted, so input stays off until the last one is released. Polled keys and buttons
// don't ask for this.
bool Input::IsLive() {
    const InputSystem& system = InputSystem::Current();
    return system._isSwitchedOn && system._guards == 0;
}
bool Input::IsPointerOverUi() {
    const InputSystem& system = InputSystem::Current();
    return !IsLive() || (system._receiver && system._receiver->CatchesTapsAt(system._position));
}

}
