#pragma once

#include "engine/core/stream.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"

namespace Engine {

struct InputEvent;
class Text;

enum class ControlState { Normal, Highlighted, Pressed, Selected, Disabled };
ENUM_NAMES(ControlState, Normal, Highlighted, Pressed, Selected, Disabled)

// How a control shows its state.
enum class ControlLook {
    None,
    Squash,    // gives way under the finger and springs back; grey while disabled
    Triggers,  // fires triggers of the animator on its object
};
ENUM_NAMES(ControlLook, None, Squash, Triggers)

// The animator triggers of each state.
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
    bool Interactable() const { return _isInteractable; }  // its own flag
    void SetInteractable(bool isInteractable) { _isInteractable = isInteractable; }
    // With all groups above it, and input being live.
    bool IsUsable() const;
    ControlState State() const { return _state; }
    void SetLook(ControlLook look) { _look = look; }
    void SetTriggers(ControlTriggers triggers);  // also sets the look
    // Down on this control, before anybody knows whether it becomes a click.
    Stream<PointerEvent>& PressListener() { return _pressSubject; }

    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnStep() override;
    void OnValueChanged() override;

private:
    void ShowState();

    VALUE(bool, _isInteractable, true);
    VALUE(ControlLook, _look, ControlLook::Squash);
    Subject<PointerEvent> _pressSubject;
    ControlTriggers _triggers;
    ControlState _state = ControlState::Normal;
    bool _isOver = false;
    bool _isDown = false;
    float _squash = 0.0f;
    float _squashSpeed = 0.0f;
    Vector3 _restScale;
    Vector3 _shownScale;
};

class Button : public Control {
public:
    // A click by the player: only while it is usable.
    Stream<Unit>& ClickListener() { return _clickSubject; }
    // Runs what a click runs, whether or not the player could click.
    void Click() { _clickSubject.Emit(); }

    void OnPointerClick(const PointerEvent& event) override;

private:
    Subject<Unit> _clickSubject;
};

class ToggleGroup;

class Toggle : public Control {
public:
    bool IsOn() const { return _isOn; }
    void SetOn(bool isOn, bool notifies = true);
    Stream<bool>& ChangeListener() { return _changeSubject; }
    ToggleGroup* Group() const { return _groupHandle.Get(); }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    void Show();

    VALUE(bool, _isOn, false);
    OPTIONAL_FIELD(ToggleGroup, _group);
    OPTIONAL_FIELD(SceneObject, _onContent);   // seen while on
    OPTIONAL_FIELD(SceneObject, _offContent);  // seen while off
    OPTIONAL_FIELD(SceneObject, _knob);        // slides between the two ends of its parent
    Handle<ToggleGroup> _groupHandle;
    Subject<bool> _changeSubject;
};

// At most one of its toggles is on. One that the player switches off stays on, unless all may be off.
class ToggleGroup : public Behaviour {
public:
    const std::vector<Handle<Toggle>>& Toggles() const { return _toggles; }
    Toggle* Selected() const;
    bool AllowsNone() const { return _allowsNone; }

private:
    friend Toggle;
    VALUE(bool, _allowsNone, false);
    std::vector<Handle<Toggle>> _toggles;
};

// A value between two ends, which the player drags or which is only shown.
class Slider : public Control {
public:
    float Value() const { return _value; }
    void SetValue(float value, bool notifies = true);  // clamps it
    void SetRange(float low, float high);
    float Low() const { return _low; }
    float High() const { return _high; }
    Stream<float>& ChangeListener() { return _changeSubject; }

    void OnPointerDown(const PointerEvent& event) override;
    bool WantsDrag(Vector2 direction) const override;
    void OnDrag(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnValueChanged() override;

private:
    void Follow(const PointerEvent& event);
    void Show();

    VALUE(float, _value, 0.0f);
    VALUE(float, _low, 0.0f);
    VALUE(float, _high, 1.0f);
    VALUE(bool, _isWhole, false);        // only whole numbers
    OPTIONAL_FIELD(SceneObject, _fill);  // its right edge stands at the value
    OPTIONAL_FIELD(SceneObject, _knob);  // its centre stands at the value
    Subject<float> _changeSubject;
};

// One of a list of texts, chosen from a list that opens below it.
class Dropdown : public Control {
public:
    int Index() const { return _index; }  // -1 while there are no options
    void SetIndex(int index, bool notifies = true);
    const std::vector<std::string>& Options() const { return _options; }
    void SetOptions(std::vector<std::string> options);  // keeps the index where it can, without notifying
    Stream<int>& ChangeListener() { return _changeSubject; }
    bool IsOpen() const { return bool(_openList); }
    void Open();
    void Close();

    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    void Show();

    VALUE(std::vector<std::string>, _options);
    VALUE(int, _index, -1);
    OPTIONAL_FIELD(Text, _caption);
    TEMPLATE_FIELD(SceneObject, _list);  // holds a scroll view
    TEMPLATE_FIELD(Button, _option);     // with a Text inside
    Ref<SceneObject> _openList;
    Subject<int> _changeSubject;
};

// One line of text that the player types. Never reads markup.
class TextField : public Control {
public:
    const std::string& Content() const { return _text; }
    void SetText(std::string text, bool notifies = true);
    void SetPlaceholder(std::string text);
    void SetCharacterLimit(int letters) { _characterLimit = letters; }  // 0: none
    Stream<std::string>& ChangeListener() { return _changeSubject; }
    Stream<std::string>& SubmitListener() { return _submitSubject; }  // Enter, or the focus went elsewhere
    bool HasFocus() const;
    void Focus();
    void Unfocus();

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    bool WantsDrag(Vector2 direction) const override;
    void OnDrag(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnStep() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    friend class UiSystem;
    void OnInput(const InputEvent& event);
    void Insert(std::string_view typed);
    void Show();
    int LetterAt(Vector2 position) const;

    VALUE(std::string, _text);
    VALUE(int, _characterLimit, 0);
    FIELD(Text, _input);
    OPTIONAL_FIELD(Text, _placeholder);
    int _cursor = 0;  // in letters
    int _anchor = 0;  // the other end of the selection
    float _blink = 0.0f;
    Subject<std::string> _changeSubject;
    Subject<std::string> _submitSubject;
};

}
