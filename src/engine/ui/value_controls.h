#pragma once

#include "engine/scene/template.h"
#include "engine/ui/control.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"

// Controls that hold a value.
namespace Engine {

struct InputEvent;

// A number between two ends, which the player drags or which is only shown.
class Slider : public Control {
public:
    float Value() const { return _value; }
    void SetValue(float value) { SetValue(value, true); }
    void SetValue(float value, bool notifies);  // clamps it
    void SetRange(float low, float high);
    float Low() const { return _low; }
    float High() const { return _high; }
    Stream<float>& ChangeListener() { return _changeSubject; }

    void OnPointerDown(const PointerEvent& event) override;
    bool WantsDrag(Vector2 direction) const override;
    void OnDragBegin(const PointerEvent& event) override { Follow(event); }
    void OnDrag(const PointerEvent& event) override { Follow(event); }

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
    OPTIONAL_FIELD(SceneObject, _fill);  // reaches from the left end of its parent to the value
    OPTIONAL_FIELD(SceneObject, _knob);  // stands at the value
    bool _isWired = false;
    Subject<float> _changeSubject;
};

class Dropdown;

// The list of an open dropdown. It covers the screen, so that a tap elsewhere closes it.
class DropdownList : public Behaviour {
private:
    friend Dropdown;
    void Fill(Dropdown& source);

    FIELD(Button, _background);
    FIELD(SceneObject, _panel);  // is put below the dropdown, or above it where there is no room
    FIELD(ScrollView, _scroll);
    TEMPLATE_FIELD(Toggle, _option);  // with a text
    VALUE(float, _maxHeight, 900.0f);
    VALUE(float, _padding, 0.0f);  // what the panel is higher than all options together
};

// One of several texts, chosen from a list that opens over everything.
class Dropdown : public Control {
public:
    int Index() const;  // -1 while there are no options
    void SetIndex(int index, bool notifies = true);
    const std::vector<std::string>& Options() const { return _options; }
    // Keeps the index where it can; notifies nobody.
    void SetOptions(std::vector<std::string> options);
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
    friend class DropdownList;
    void Show();

    VALUE(std::vector<std::string>, _options);
    VALUE(int, _index, 0);
    OPTIONAL_FIELD(Text, _caption);
    TEMPLATE_FIELD(DropdownList, _list);
    Handle<DropdownList> _openList;
    bool _isWired = false;
    Subject<int> _changeSubject;
};

// One line that the player types; markup in it is shown as it stands.
class TextField : public Control {
public:
    const std::string& Content() const { return _text; }
    void SetText(std::string text, bool notifies = true);
    void SetCharacterLimit(int letters) { _characterLimit = letters; }  // 0: none
    Stream<std::string>& ChangeListener() { return _changeSubject; }
    bool HasFocus() const;
    void Focus();
    void Unfocus();

    void OnPointerDown(const PointerEvent& event) override;
    bool WantsDrag(Vector2 direction) const override;
    void OnDrag(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnDisable() override;
    void OnValueChanged() override;
    bool Animate(float seconds) override;

private:
    friend class UiSystem;
    bool Take(const InputEvent& event);
    void OnFocusChanged(bool hasFocus);
    void Replace(std::string_view typed);  // what is selected, or puts it at the cursor
    void MoveTo(int letter, bool selects);
    void SelectAll();
    int LetterAt(Vector2 screenPosition) const;
    void Show();

    VALUE(std::string, _text);
    VALUE(int, _characterLimit, 0);
    FIELD(Text, _input);  // aligned to the left, in a mask
    OPTIONAL_FIELD(Text, _placeholder);
    OPTIONAL_FIELD(SceneObject, _cursor);
    OPTIONAL_FIELD(SceneObject, _selection);
    int _caret = 0;       // in letters
    int _anchor = 0;      // the other end of the selection
    float _blink = 0.0f;  // the cursor is seen in the first half of each second
    bool _isWired = false;
    Subject<std::string> _changeSubject;
};

}
