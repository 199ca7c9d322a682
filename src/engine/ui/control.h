#pragma once

#include "engine/core/stream.h"
#include "engine/input/input_event.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/pointer.h"

namespace Engine {

enum class ControlState { Normal, Highlighted, Pressed, Selected, Disabled };
ENUM_NAMES(ControlState, Normal, Highlighted, Pressed, Selected, Disabled)

// How a control answers to the player.
enum class ControlLook {
    None,
    Squash,    // gives way under the finger and springs back
    Triggers,  // fires triggers of the animator on its object
};
ENUM_NAMES(ControlLook, None, Squash, Triggers)

// The animator trigger of each state.
struct ControlTriggers {
    std::string Normal = "Normal";
    std::string Highlighted = "Highlighted";
    std::string Pressed = "Pressed";
    std::string Selected = "Selected";
    std::string Disabled = "Disabled";
};

// Something that the player can operate. It catches taps in its whole rectangle, unless there is a picture on its own
// object: then that one decides.
class Control : public Behaviour, public PointerReceiver {
public:
    static constexpr double NewSeconds = 0.6;       // before one that spends hears a press
    static constexpr double ExpectedSeconds = 0.2;  // before one does that is expected

    bool Interactable() const { return _isInteractable; }  // its own flag
    void SetInteractable(bool isInteractable) { _isInteractable = isInteractable; }
    // With all groups above it.
    bool IsUsable() const;
    ControlState State() const { return _state; }
    bool GraysOut() const { return _graysOut; }
    void SetLook(ControlLook look) { _look = look; }
    void SetTriggers(ControlTriggers triggers);  // and the look that uses them
    // A tap on it takes something from the player: spends="true" in its template. One that has just come up hears no
    // press yet, since whoever taps fast means what lay there before (TapAim). Where a tap always leads to it,
    // isExpected="true" says so: players who know the way are there sooner.
    bool Spends() const { return _spends; }
    bool IsExpected() const { return _isExpected; }
    bool IsTooNew() const;
    double ShownAt() const { return _shownAt; }  // in seen time
    // The pointer went down on it; nobody knows yet whether that becomes a click. Only while it is usable.
    Stream<PointerEvent>& PressListener() { return _pressSubject; }

    bool FillsRect() const override { return true; }
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;

protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;
    // Every frame after it asked for that (UiSystem::Animate), until it says false.
    virtual bool Animate(float seconds);

private:
    friend class CanvasGroup;
    friend class UiSystem;
    void UpdateState();
    void TellAnimator();

    VALUE(bool, _isInteractable, true);
    VALUE(bool, _graysOut, false);  // loses its colours while it isn't interactable
    VALUE(bool, _spends, false);
    VALUE(bool, _isExpected, false);
    VALUE(ControlLook, _look, ControlLook::Squash);
    Subject<PointerEvent> _pressSubject;
    ControlTriggers _triggers;
    ControlState _state = ControlState::Normal;
    bool _isShown = false;  // between enable and disable
    double _shownAt = 0.0;
    bool _isOver = false;
    bool _isDown = false;
    float _squash = 0.0f;  // 0 at rest, 1 pressed down
    float _squashSpeed = 0.0f;
    Vector3 _restScale;
    Vector3 _shownScale;
};

class Button : public Control {
public:
    // The player has tapped a button, any one but those that answer taps in a way of their own.
    static Stream<Unit>& TapListener();
    void AnswersItself() { _answersItself = true; }
    // A click by the player, or by code.
    Stream<Unit>& ClickListener() { return _clickSubject; }
    // Runs what a click runs, whether or not the player could click.
    void Click() { _clickSubject.Emit(); }
    // Whether a tap on its middle would click it now.
    bool IsWithinReach() const;

    void OnPointerClick(const PointerEvent& event) override;

private:
    friend class UiSystem;
    VALUE(Key, _key, Key::None);  // does what a tap would do
    Subject<Unit> _clickSubject;
    bool _answersItself = false;
};

class ToggleGroup;

class Toggle : public Control {
public:
    bool IsOn() const { return _isOn; }
    void SetOn(bool isOn, bool notifies = true);
    Stream<bool>& ChangeListener() { return _changeSubject; }
    ToggleGroup* Group() const { return _joined.Get(); }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnDestroy() override;
    void OnValueChanged() override;

private:
    friend ToggleGroup;
    void Show(bool isAnimated);

    VALUE(bool, _isOn, false);
    VALUE(Color, _onColor);  // of the texts in its face
    VALUE(Color, _offColor);
    OPTIONAL_FIELD(ToggleGroup, _group);
    OPTIONAL_FIELD(SceneObject, _onContent);   // seen while it is on
    OPTIONAL_FIELD(SceneObject, _offContent);  // seen while it is off
    OPTIONAL_FIELD(SceneObject, _knob);        // goes from the left end of its parent to the right one
    OPTIONAL_FIELD(SceneObject, _face);        // whose texts change their colour
    Handle<ToggleGroup> _joined;
    bool _isWired = false;
    bool _isShownOn = false;
    Subject<bool> _changeSubject;
};

// At most one of the toggles that name it is on: group="#tabs", or SetGroup for copies.
class ToggleGroup : public Behaviour {
public:
    Toggle* Selected() const;  // or null
    bool AllowsNone() const { return _allowsNone; }

private:
    friend Toggle;
    void SwitchOthersOff(const Toggle& selected, bool notifies);

    VALUE(bool, _allowsNone, false);  // the player may switch the last one off
    std::vector<Handle<Toggle>> _toggles;
};

}
