#include "engine/ui/ui_system.h"

#include "engine/draw/frame_output.h"
#include "engine/scene/access.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_picture.h"
#include "engine/ui/control.h"

namespace Engine {

namespace {

UiSystem* current = nullptr;

// A held pointer that has moved so far drags; less is an unsteady finger. Canvas units.
constexpr float DragDistance = 24.0f;

std::vector<PointerReceiver*> ReceiversOn(const SceneObject& object) {
    std::vector<PointerReceiver*> receivers;
    for (Behaviour* behaviour : object.Behaviours())
        if (behaviour->IsActiveAndEnabled())
            if (auto* receiver = dynamic_cast<PointerReceiver*>(behaviour)) receivers.push_back(receiver);
    return receivers;
}

SceneObject* NearestWithReceivers(SceneObject* object) {
    while (object && ReceiversOn(*object).empty())
        object = object->Parent();
    return object;
}

// Whether the player can reach it now, as far as the switch and the guards go.
bool IsLive(const SceneObject& object) {
    if (Engine::Input::IsLive()) return true;
    for (const SceneObject* above = &object; above; above = above->Parent())
        if (const Canvas* canvas = above->Get<Canvas>(); canvas && canvas->IsAlwaysLive()) return true;
    return false;
}

// A failure is reported, and everything else goes on.
template <class Call>
void Tell(Behaviour* behaviour, Call call) {
    auto* receiver = dynamic_cast<PointerReceiver*>(behaviour);
    if (!receiver || !behaviour->IsAlive() || !behaviour->Enabled()) return;
    try {
        call(*receiver);
    } catch (...) {
        ReportUnhandled(std::current_exception());
    }
}

// Every receiver on the object.
template <class Call>
void Tell(SceneObject* object, Call call) {
    if (!object) return;
    for (Behaviour* behaviour : std::vector<Behaviour*>(object->Behaviours().begin(), object->Behaviours().end()))
        Tell(behaviour, call);
}

}

WORLD_SYSTEM(UiSystem, 1000)

UiSystem::UiSystem(World& world) {
    current = this;
    InputSystem::Current().SetReceiver(this);
}
UiSystem::~UiSystem() {
    if (current == this) current = nullptr;
    if (InputSystem* input = InputSystem::Find()) input->SetReceiver(nullptr);
}
UiSystem* UiSystem::Find() {
    return current;
}

void UiSystem::Add(Canvas& canvas) {
    _canvases.push_back(&canvas);
    _isSorted = false;
}

void UiSystem::Remove(Canvas& canvas) {
    std::erase(_canvases, &canvas);
}

void UiSystem::Sort() {
    if (_isSorted) return;
    _isSorted = true;
    std::ranges::sort(_canvases, [](const Canvas* a, const Canvas* b) {
        if (a->Order() != b->Order()) return a->Order() < b->Order();
        return BehaviourAccess::Order(*a) < BehaviourAccess::Order(*b);
    });
}

void UiSystem::Animate(Control& control) {
    if (std::ranges::find(_animated, Handle<Control>(control)) == _animated.end()) _animated.push_back(control);
}

void UiSystem::Animate() {
    const float seconds = Time::UnscaledDelta();
    for (const Handle<Control>& control : std::exchange(_animated, {}))
        if (control && control->Animate(seconds)) _animated.push_back(control);
}

void UiSystem::Draw() {
    const FrameOutput* output = FrameOutput::Current();
    if (!output) return;
    Sort();
    _lists.clear();
    for (Canvas* canvas : _canvases) {
        if (!canvas->IsDrawnByItself()) continue;
        canvas->Picture().Update();
        canvas->Picture().Append(_lists);
    }
    if (!_renderer) _renderer = std::make_unique<Renderer2D>();
    _renderer->Draw(*output, _lists);
}

SceneObject* UiSystem::Hit(Vector2 point, bool alsoSwitchedOff) {
    Sort();
    const bool isLive = alsoSwitchedOff || Engine::Input::IsLive();
    for (std::size_t i = _canvases.size(); i-- > 0;) {
        Canvas& canvas = *_canvases[i];
        if (!canvas.IsDrawnByItself() || (!isLive && !canvas.IsAlwaysLive())) continue;
        canvas.Picture().Update();
        if (SceneObject* hit = canvas.Picture().Hit(point)) return hit;
    }
    return nullptr;
}

bool UiSystem::Reaches(const SceneObject& element) {
    return NearestWithReceivers(Hit(Screen::PositionOf(element))) == &element;
}

// The topmost one that the player could tap now. What covers it, a lesson for example, keeps the key away, too.
bool UiSystem::TapButtonOf(Key key) {
    Button* topmost = nullptr;
    for (Button* button : FindEverywhere<Button>())
        if (button->_key == key && button->IsWithinReach()) topmost = button;
    if (!topmost) return false;
    Tell(&topmost->Object(), [](PointerReceiver& receiver) { receiver.OnPointerClick({}); });
    return true;
}

void UiSystem::Input() {
    // Screens move and change under a pointer that stands still.
    for (std::size_t i = 0; i < _pointers.size(); ++i) {
        Pointer& pointer = *_pointers[i];
        LetGo(pointer);
        if (!pointer.Dragged) Hover(pointer);
    }
}

UiSystem::Pointer& UiSystem::PointerOf(const InputEvent& event) {
    for (const auto& pointer : _pointers)
        if (pointer->Id == event.Pointer) return *pointer;
    _pointers.push_back(std::make_unique<Pointer>());
    _pointers.back()->Id = event.Pointer;
    _pointers.back()->Event.Pointer = event.Pointer;
    _pointers.back()->Event.Position = event.Position;
    return *_pointers.back();
}

bool UiSystem::Receive(const InputEvent& event) {
    switch (event.Type) {
        case InputEventType::PointerMove:
        case InputEventType::PointerDown:
        case InputEventType::PointerUp: {
            Pointer& pointer = PointerOf(event);
            pointer.Event.Delta = event.Position - pointer.Event.Position;
            pointer.Event.Position = event.Position;
            pointer.IsTouch = event.IsTouch;
            if (event.Type == InputEventType::PointerMove)
                Move(pointer);
            else if (event.Button == 0 && event.Type == InputEventType::PointerDown)
                Down(pointer);
            else if (event.Button == 0)
                Up(pointer);
            return false;
        }
        case InputEventType::Wheel: {
            bool isTaken = false;
            for (SceneObject* object = Hit(event.Position); object && !isTaken; object = object->Parent())
                Tell(object, [&](PointerReceiver& receiver) { isTaken = isTaken || receiver.OnWheel(event.Wheel); });
            return isTaken;
        }
        case InputEventType::KeyDown:
        case InputEventType::Text: {
            TextField* field = _focused.Get();
            if (field && IsLive(field->Object()) && field->Take(event)) return true;
            return event.Type == InputEventType::KeyDown && !event.IsRepeat && TapButtonOf(event.Key);
        }
        case InputEventType::KeyUp:
            return false;
    }
    return false;
}

// What a pressed button gives way under a finger on its rim is still that button's, unless another one lies there.
SceneObject* UiSystem::Under(const Pointer& pointer) {
    const Vector2 position = pointer.Event.Position;
    SceneObject* hit = NearestWithReceivers(Hit(position));
    SceneObject* pressed = pointer.Pressed.Get();
    if (!pressed || hit == pressed || (hit && hit->Get<Control>() && !pressed->IsUnder(*hit))) return hit;
    const Vector2 toMiddle = Screen::PositionOf(*pressed) - position;
    const Vector2 nearer = position + toMiddle * std::min(DragDistance / std::max(toMiddle.Length(), 1.0f), 1.0f);
    return NearestWithReceivers(Hit(nearer)) == pressed ? pressed : hit;
}

void UiSystem::Hover(Pointer& pointer) {
    // A finger that is lifted is over nothing.
    const bool isThere = pointer.IsDown || (pointer.Id == 0 && !pointer.IsTouch);
    SetOver(pointer, isThere ? Under(pointer) : nullptr);
}

void UiSystem::SetOver(Pointer& pointer, SceneObject* hit) {
    if (pointer.Over.empty() ? !hit : pointer.Over.front().Get() == hit) return;
    std::vector<Handle<SceneObject>> now;
    for (SceneObject* object = hit; object; object = NearestWithReceivers(object->Parent()))
        now.push_back(object);
    const std::vector<Handle<SceneObject>> before = std::exchange(pointer.Over, now);
    const PointerEvent event = pointer.Event;
    for (const auto& object : before)
        if (std::ranges::find(now, object) == now.end())
            Tell(object.Get(), [&event](PointerReceiver& receiver) { receiver.OnPointerExit(event); });
    for (std::size_t i = now.size(); i-- > 0;)
        if (std::ranges::find(before, now[i]) == before.end())
            Tell(now[i].Get(), [&event](PointerReceiver& receiver) { receiver.OnPointerEnter(event); });
}

void UiSystem::Down(Pointer& pointer) {
    if (pointer.IsDown) Cancel(pointer);  // the mouse while the first finger is down, for instance
    pointer.IsDown = true;
    pointer.Event.PressPosition = pointer.Event.Position;
    Hover(pointer);
    SceneObject* hit = Hit(pointer.Event.Position);
    pointer.Hit = hit;
    SceneObject* pressed = NearestWithReceivers(hit);
    const PointerEvent event = pointer.Event;
    bool isKept = false;
    for (SceneObject* object = hit; object && !isKept; object = object->Parent())
        Tell(object, [&](PointerReceiver& receiver) { isKept = isKept || receiver.KeepsPress(event); });
    // What is switched off is seen, too, and tapped again when it isn't any more.
    SceneObject* seen = hit ? pressed : NearestWithReceivers(Hit(event.Position, true));
    if (!pointer.Aim.Press(event.Position, seen) || isKept) pressed = nullptr;
    pointer.Pressed = pressed;
    if (TextField* focused = _focused.Get(); focused && &focused->Object() != pressed) focused->Unfocus();
    Tell(pressed, [&event](PointerReceiver& receiver) { receiver.OnPointerDown(event); });
}

// Of what was switched off meanwhile, or can't be reached any more.
void UiSystem::LetGo(Pointer& pointer) {
    const Behaviour* dragged = pointer.Dragged.Get();
    if (const SceneObject* pressed = pointer.Pressed.Get(); pressed && !pressed->IsActive()) pointer.Pressed = nullptr;
    const SceneObject* held = dragged ? &dragged->Object() : pointer.Pressed.Get();
    if (held && (!IsLive(*held) || (dragged && !dragged->IsActiveAndEnabled()))) Cancel(pointer);
}

void UiSystem::Move(Pointer& pointer) {
    LetGo(pointer);
    if (pointer.IsDown && !pointer.Dragged) TryDrag(pointer);
    if (Behaviour* dragged = pointer.Dragged.Get()) {
        const PointerEvent event = pointer.Event;
        Tell(dragged, [&event](PointerReceiver& receiver) { receiver.OnDrag(event); });
        return;
    }
    Hover(pointer);
}

void UiSystem::TryDrag(Pointer& pointer) {
    const Vector2 way = pointer.Event.Position - pointer.Event.PressPosition;
    SceneObject* hit = pointer.Hit.Get();
    if (way.Length() < DragDistance || !hit || !IsLive(*hit)) return;
    const PointerEvent event = pointer.Event;
    for (SceneObject* object = hit; object; object = object->Parent()) {
        for (Behaviour* behaviour : object->Behaviours()) {
            auto* receiver = dynamic_cast<PointerReceiver*>(behaviour);
            if (!receiver || !behaviour->IsActiveAndEnabled() || !receiver->WantsDrag(way)) continue;
            // Between two fingers it would jump to and fro.
            if (IsDragged(*behaviour)) return Cancel(pointer);
            pointer.Dragged = behaviour;
            if (SceneObject* pressed = pointer.Pressed.Get(); pressed != object) {
                pointer.Pressed = nullptr;
                Tell(pressed, [&event](PointerReceiver& other) { other.OnPointerUp(event); });
            }
            Tell(behaviour, [&event](PointerReceiver& dragged) { dragged.OnDragBegin(event); });
            return;
        }
    }
}

bool UiSystem::IsDragged(const Behaviour& behaviour) const {
    return std::ranges::any_of(_pointers, [&](const auto& pointer) { return pointer->Dragged.Get() == &behaviour; });
}

void UiSystem::Up(Pointer& pointer) {
    pointer.IsDown = false;
    LetGo(pointer);
    SceneObject* pressed = pointer.Pressed.Get();
    const bool isClick = pressed && !pointer.Dragged && Under(pointer) == pressed;
    const PointerEvent event = pointer.Event;
    pointer.Aim.Lift(event.Position, isClick ? pressed : nullptr);
    pointer.Pressed = nullptr;
    Tell(std::exchange(pointer.Dragged, nullptr).Get(),
         [&event](PointerReceiver& receiver) { receiver.OnDragEnd(event); });
    Tell(pressed, [&event](PointerReceiver& receiver) { receiver.OnPointerUp(event); });
    if (isClick && pressed->IsActive())
        Tell(pressed, [&event](PointerReceiver& receiver) { receiver.OnPointerClick(event); });
    Hover(pointer);
}

void UiSystem::Cancel(Pointer& pointer) {
    const PointerEvent event = pointer.Event;
    // The finger is still down, and must not begin another drag.
    pointer.Hit = nullptr;
    Tell(std::exchange(pointer.Dragged, nullptr).Get(),
         [&event](PointerReceiver& receiver) { receiver.OnDragEnd(event); });
    Tell(std::exchange(pointer.Pressed, nullptr).Get(),
         [&event](PointerReceiver& receiver) { receiver.OnPointerUp(event); });
    Hover(pointer);
}

void UiSystem::SetFocused(TextField* field) {
    TextField* before = _focused.Get();
    if (before == field) return;
    _focused = field;
    if (before) before->OnFocusChanged(false);
    if (field) field->OnFocusChanged(true);
}

}
