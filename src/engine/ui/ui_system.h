#pragma once

#include <vector>

#include "engine/draw/renderer_2d.h"
#include "engine/input/input_system.h"
#include "engine/scene/world.h"
#include "engine/ui/pointer.h"
#include "engine/ui/tap_aim.h"
#include "engine/ui/value_controls.h"

namespace Engine {

class Canvas;

// Draws all canvases and brings the player's input to their widgets.
class UiSystem final : public WorldSystem, public InputReceiver {
public:
    explicit UiSystem(World& world);
    ~UiSystem() override;
    static UiSystem* Find();  // null without a world

    void Add(Canvas& canvas);
    void Remove(Canvas& canvas);
    void OrderChanged() { _isSorted = false; }
    // Calls the control every frame until it says that it has come to rest.
    void Animate(Control& control);
    TextField* Focused() const { return _focused.Get(); }
    void SetFocused(TextField* field);
    // The topmost element that catches taps there. Only those that the player could use now, unless all are asked for.
    SceneObject* Hit(Vector2 point, bool alsoSwitchedOff = false);
    // Whether a tap on the middle of the element is for that one, or for the picture of its own that lies there.
    bool Reaches(const SceneObject& element);

    void Input() override;
    void Animate() override;
    void Draw() override;
    bool Receive(const InputEvent& event) override;
    bool CatchesTapsAt(Vector2 position) override { return Hit(position) != nullptr; }

    Subject<Unit> Taps;  // on buttons

private:
    // What one finger, or the mouse, is doing.
    struct Pointer {
        int Id = 0;
        PointerEvent Event;
        bool IsDown = false;
        bool IsTouch = false;
        std::vector<Handle<SceneObject>> Over;  // with receivers, innermost first
        Handle<SceneObject> Hit;                // what was under it when it went down
        Handle<SceneObject> Pressed;            // whose receivers heard that
        Handle<Behaviour> Dragged;
        TapAim Aim;
    };

    Pointer& PointerOf(const InputEvent& event);
    SceneObject* Under(const Pointer& pointer);
    void Hover(Pointer& pointer);
    void SetOver(Pointer& pointer, SceneObject* hit);
    void Down(Pointer& pointer);
    bool TapButtonOf(Key key);
    void Move(Pointer& pointer);
    void Up(Pointer& pointer);
    void Cancel(Pointer& pointer);
    void LetGo(Pointer& pointer);
    void TryDrag(Pointer& pointer);
    bool IsDragged(const Behaviour& behaviour) const;
    void Sort();

    std::vector<Canvas*> _canvases;
    bool _isSorted = true;
    std::vector<Handle<Control>> _animated;
    std::vector<std::unique_ptr<Pointer>> _pointers;
    Handle<TextField> _focused;
    std::unique_ptr<Renderer2D> _renderer;
    std::vector<PlacedList> _lists;
};

}
