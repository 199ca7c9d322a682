#pragma once

#include <array>
#include <vector>

#include "engine/input/input.h"
#include "engine/scene/world.h"

namespace Engine {

// Who hears every event, in order: the screens.
class InputReceiver {
public:
    // True when it was a key or a text and somebody took it.
    virtual bool Receive(const InputEvent& event) = 0;
    virtual bool CatchesTapsAt(Vector2 position) = 0;

protected:
    ~InputReceiver() = default;
};

// Keeps what Input tells. It comes first in every frame.
class InputSystem final : public WorldSystem {
public:
    explicit InputSystem(World& world);
    ~InputSystem() override;
    static InputSystem* Find();  // null without a world
    static InputSystem& Current();

    void Feed(InputEvent event) { _fed.push_back(std::move(event)); }
    void SetReceiver(InputReceiver* receiver) { _receiver = receiver; }

    void Input() override;
    void PhysicsStep(float seconds) override;

private:
    friend class Engine::Input;
    friend class InputGuard;

    // Seen for one frame, and by the first physics step that comes soon enough.
    struct Edge {
        bool IsInFrame = false;
        double Latched = -1.0;  // when it happened, until a step has seen it; negative: nothing is latched

        void Set();
        bool IsSeen() const;
    };
    struct Button {
        bool IsHeld = false;
        Edge Down;
        Edge Up;
    };
    struct Finger {
        int Pointer = 0;
        Vector2 Position;
        Vector2 FramePosition;  // at the end of the frame before
        bool IsHeld = true;
        Edge Began;
        Edge Ended;
    };

    void Take(const InputEvent& event);
    void TakeTouch(const InputEvent& event);
    std::vector<Touch> Touches() const;

    int _number;
    std::vector<InputEvent> _fed;
    InputReceiver* _receiver = nullptr;
    Vector2 _position{-1.0f, -1.0f};
    std::array<Button, 3> _buttons;
    std::array<Button, KeyCount> _keys;
    std::vector<Finger> _fingers;
    bool _isMouseTouch = false;
    bool _isSwitchedOn = true;
    int _guards = 0;
    Subject<Key> _keySubject;
};

}
