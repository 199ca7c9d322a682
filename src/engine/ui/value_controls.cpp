#include "engine/ui/value_controls.h"

#include "engine/core/text.h"
#include "engine/draw/window.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_system.h"

namespace Engine {

BEHAVIOUR(Slider)
BEHAVIOUR(Dropdown)
BEHAVIOUR(DropdownList)
BEHAVIOUR(TextField)

void Slider::OnWake() {
    Show();
}

void Slider::SetRange(float low, float high) {
    _low = low;
    _high = std::max(low, high);
    SetValue(_value);
}

void Slider::SetValue(float value, bool notifies) {
    if (_isWhole) value = std::round(value);
    value = Clamp(value, _low, _high);
    if (value == _value.Get()) return;
    _value = value;
    if (notifies) _changeSubject.Emit(value);
}

void Slider::OnValueChanged() {
    Control::OnValueChanged();
    if (_isWired) Show();
}

// The bar and the knob are laid with anchors, so they follow when the slider changes its size.
void Slider::Show() {
    _isWired = true;
    const float part = _high > _low ? Clamp01((_value - _low) / (_high - _low)) : 0.0f;
    if (_fill) {
        RectPlace place = _fill->Rect();
        place.AnchorMin.X = 0.0f;
        place.AnchorMax.X = part;
        _fill->SetRect(place);
    }
    if (_knob) {
        RectPlace place = _knob->Rect();
        place.AnchorMin.X = place.AnchorMax.X = part;
        _knob->SetRect(place);
    }
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    Follow(event);
}

bool Slider::WantsDrag(Vector2 direction) const {
    return IsUsable() && std::fabs(direction.X) >= std::fabs(direction.Y);
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsUsable()) return;
    const SceneObject& track = _knob ? *_knob->Parent() : _fill ? *_fill->Parent() : Object();
    const Engine::Rect rect = track.LocalRect();
    const float x = track.PointToLocal(event.Position).X - rect.X;
    if (rect.Width > 0.0f) SetValue(_low + (_high - _low) * Clamp01(x / rect.Width));
}

void Dropdown::OnWake() {
    Show();
}

void Dropdown::Show() {
    _isWired = true;
    if (_caption) _caption->SetText(Index() >= 0 ? _options.Get()[std::size_t(Index())] : "");
}

int Dropdown::Index() const {
    return std::min(_index.Get(), int(_options->size()) - 1);
}

void Dropdown::SetIndex(int index, bool notifies) {
    index = std::clamp(index, std::min(0, int(_options->size()) - 1), int(_options->size()) - 1);
    if (index == Index()) return;
    _index = index;
    if (notifies) _changeSubject.Emit(index);
}

void Dropdown::SetOptions(std::vector<std::string> options) {
    Close();
    const int index = std::max(Index(), 0);
    _options = std::move(options);
    _index = std::min(index, int(_options->size()) - 1);
}

void Dropdown::OnValueChanged() {
    Control::OnValueChanged();
    if (_isWired) Show();
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    if (IsUsable()) Open();
}

void Dropdown::Open() {
    if (IsOpen() || !_list || _options->empty()) return;
    // Over everything of the canvas that draws this element.
    SceneObject* top = Object().Parent();
    while (top && !(top->Get<Canvas>() && top->Get<Canvas>()->IsDrawnByItself()))
        top = top->Parent();
    if (!top) return;
    const Ref<DropdownList> list = _list.Copy(top);
    _openList = list;
    list->Fill(*this);
}

void Dropdown::Close() {
    if (DropdownList* list = _openList.Get()) list->Object().Destroy();
    _openList = nullptr;
}

void Dropdown::OnDisable() {
    Control::OnDisable();
    Close();
}

void DropdownList::Fill(Dropdown& source) {
    _background->ClickListener().Subscribe(source, &Dropdown::Close).Until(*this);
    float height = 0.0f;
    for (int i = 0; i < int(source.Options().size()); ++i) {
        const Ref<Toggle> option = _option.Copy(&_scroll->Content());
        if (Text* text = option->Object().Find<Text>(true)) {
            text->SetLiteral(true);
            text->SetText(source.Options()[std::size_t(i)]);
        }
        option->SetOn(i == source.Index(), false);
        option->ChangeListener().Subscribe(source, [&source, i] {
            source.SetIndex(i);
            source.Close();
        });
        height += option->Object().Size().Y;
    }

    // Below the dropdown where there is room, else above it.
    SceneObject& panel = *_panel;
    const Engine::Rect field = source.Object().WorldRect();
    const float above = Screen::Height() - field.Y - field.Height;
    const bool isBelow = field.Y >= std::min(height, _maxHeight.Get()) || field.Y >= above;
    const float room = (isBelow ? field.Y : above) - 24.0f;
    panel.SetPivot({0.5f, isBelow ? 1.0f : 0.0f});
    panel.SetSize({field.Width, std::min({height + _padding, _maxHeight.Get(), room})});
    panel.SetPosition({field.X + field.Width * 0.5f, isBelow ? field.Y - 8.0f : field.Y + field.Height + 8.0f, 0.0f});
}

void TextField::OnWake() {
    _input->SetLiteral(true);
    _isWired = true;
    Show();
}

void TextField::SetText(std::string text, bool notifies) {
    std::erase_if(text, [](char letter) { return letter == '\n' || letter == '\r'; });
    if (_characterLimit > 0) text = FirstLetters(text, std::size_t(_characterLimit.Get()));
    const int letters = int(DecodeUtf8(text).size());
    _caret = std::min(_caret, letters);
    _anchor = std::min(_anchor, letters);
    if (text == _text.Get()) return;
    _text = text;
    if (notifies) _changeSubject.Emit(text);
}

void TextField::OnValueChanged() {
    Control::OnValueChanged();
    if (_isWired) Show();
}

void TextField::OnDisable() {
    Unfocus();
    Control::OnDisable();
}

bool TextField::HasFocus() const {
    const UiSystem* system = UiSystem::Find();
    return system && system->Focused() == this;
}

void TextField::Focus() {
    UiSystem* system = UiSystem::Find();
    if (!system || !IsUsable() || HasFocus()) return;
    system->SetFocused(this);
    // Who gets to a name and types wants another one; the next tap goes into it.
    SelectAll();
}

void TextField::Unfocus() {
    if (HasFocus()) UiSystem::Find()->SetFocused(nullptr);
}

void TextField::OnFocusChanged(bool hasFocus) {
    if (hasFocus) UiSystem::Find()->Animate(*this);
    _blink = 0.0f;
    Show();
}

bool TextField::Animate(float seconds) {
    const bool isSquashed = Control::Animate(seconds);
    if (!HasFocus()) return isSquashed;
    const bool wasSeen = _blink < 0.5f;
    _blink = std::fmod(_blink + seconds, 1.0f);
    if (wasSeen != (_blink < 0.5f)) Show();
    return true;
}

void TextField::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    if (!IsUsable()) return;
    if (HasFocus())
        MoveTo(LetterAt(event.Position), false);
    else
        Focus();
}

bool TextField::WantsDrag(Vector2 direction) const {
    return HasFocus() && std::fabs(direction.X) >= std::fabs(direction.Y);
}

void TextField::OnDrag(const PointerEvent& event) {
    MoveTo(LetterAt(event.Position), true);
}

int TextField::LetterAt(Vector2 screenPosition) const {
    const Engine::Rect rect = _input->Object().LocalRect();
    return _input->Layout()->LetterAt(_input->Object().PointToLocal(screenPosition).XY() - rect.Min());
}

void TextField::MoveTo(int letter, bool selects) {
    _caret = std::clamp(letter, 0, int(DecodeUtf8(_text.Get()).size()));
    if (!selects) _anchor = _caret;
    _blink = 0.0f;
    Show();
}

void TextField::SelectAll() {
    MoveTo(0, false);
    MoveTo(int(DecodeUtf8(_text.Get()).size()), true);
}

void TextField::Replace(std::string_view typed) {
    std::u32string letters = DecodeUtf8(_text.Get());
    std::u32string added = DecodeUtf8(typed);
    std::erase_if(added, [](char32_t letter) { return letter < U' ' || letter == 0x7F; });
    const int first = std::min(_caret, _anchor);
    const int length = std::abs(_caret - _anchor);
    if (_characterLimit > 0)
        added = added.substr(0, std::size_t(std::max(0, _characterLimit - int(letters.size()) + length)));
    letters.replace(std::size_t(first), std::size_t(length), added);
    _caret = _anchor = first + int(added.size());
    _blink = 0.0f;
    SetText(EncodeUtf8(letters));
    Show();
}

bool TextField::Take(const InputEvent& event) {
    if (event.Type == InputEventType::Text) {
        Replace(event.Text);
        return true;
    }
    const std::u32string letters = DecodeUtf8(_text.Get());
    const bool selects = Input::KeyIsHeld(Key::Shift);
    const bool isCommand = Input::KeyIsHeld(Key::Control);
    const auto selected = [&] {
        return EncodeUtf8(
            letters.substr(std::size_t(std::min(_caret, _anchor)), std::size_t(std::abs(_caret - _anchor))));
    };
    // A word on: past its end, or back to its start.
    const auto step = [&](int direction) {
        if (!selects && _caret != _anchor && !isCommand)
            return direction < 0 ? std::min(_caret, _anchor) : std::max(_caret, _anchor);
        int letter = _caret + direction;
        const auto isBlank = [&](int at) {
            return at < 0 || at >= int(letters.size()) || letters[std::size_t(at)] == U' ';
        };
        while (isCommand && letter > 0 && letter < int(letters.size()) && (isBlank(letter) || !isBlank(letter - 1)))
            letter += direction;
        return letter;
    };
    switch (event.Key) {
        case Key::Left:
            MoveTo(step(-1), selects);
            return true;
        case Key::Right:
            MoveTo(step(1), selects);
            return true;
        case Key::Home:
        case Key::Up:
            MoveTo(0, selects);
            return true;
        case Key::End:
        case Key::Down:
            MoveTo(int(letters.size()), selects);
            return true;
        case Key::Backspace:
        case Key::Delete:
            if (_caret == _anchor) MoveTo(_caret + (event.Key == Key::Backspace ? -1 : 1), true);
            Replace("");
            return true;
        case Key::Enter:
            Unfocus();
            return false;  // there may be a button for what was written
        case Key::Escape:
            Unfocus();
            return true;
        default:
            break;
    }
    if (!isCommand) return event.Key != Key::F1 && event.Key != Key::F12;
    if (event.Key == Key::A) {
        SelectAll();
    } else if (event.Key == Key::V) {
        Replace(Clipboard::Text());
    } else if ((event.Key == Key::C || event.Key == Key::X) && _caret != _anchor) {
        Clipboard::SetText(selected());
        if (event.Key == Key::X) Replace("");
    }
    return true;
}

void TextField::Show() {
    const bool hasFocus = HasFocus();
    _input->SetText(_text);
    if (_placeholder) _placeholder->Object().SetActive(_text->empty() && !hasFocus);
    if (_cursor) _cursor->SetActive(hasFocus && _blink < 0.5f);
    if (_selection) _selection->SetActive(hasFocus && _caret != _anchor);
    if (!hasFocus) return;

    // The text slides so that the cursor stays inside the element that holds it.
    SceneObject& line = _input->Object();
    const TextLayoutPtr layout = _input->Layout();
    const Engine::Rect caret = layout->CaretAt(_caret);
    if (line.Parent() && line.Parent()->HasRect()) {
        const float room = line.Parent()->Size().X - 8.0f;
        const float at = caret.X + line.AnchoredPosition().X;
        const float shift = at < 0.0f ? -at : at > room ? room - at : 0.0f;
        if (shift != 0.0f) line.SetAnchoredPosition(line.AnchoredPosition() + Vector2{shift, 0.0f});
    }
    const Engine::Rect rect = line.LocalRect();
    const auto place = [&](SceneObject& bar, Engine::Rect where) {
        bar.SetSize(where.Size());
        bar.SetPosition(line.PointToWorld(rect.Min() + where.Center()));
    };
    if (_cursor) place(*_cursor, {caret.X - 2.5f, caret.Y, 5.0f, caret.Height});
    if (_selection && _caret != _anchor) {
        const Engine::Rect other = layout->CaretAt(_anchor);
        place(*_selection, {std::min(caret.X, other.X), caret.Y, std::fabs(caret.X - other.X), caret.Height});
    }
}

}
