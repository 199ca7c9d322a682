/*
 * Turns pointer events and switches into one state per control and shows it through animator
 * triggers or a springy squash. The pointer handlers only set flags; UpdateState derives the state
 * from them and acts when it differs from the last one. Buttons and toggles add what a click does,
 * and toggles in a group switch each other off through the group's list of handles.
 */
#include "engine/ui/control.h"

#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_picture.h"
#include "engine/ui/text.h"
#include "engine/ui/ui_system.h"

namespace Engine {

BEHAVIOUR(Button)
BEHAVIOUR(Toggle)
BEHAVIOUR(ToggleGroup)

namespace {
// How far an edge gives way under the finger, in canvas units, and the spring that brings it back with a little more.
constexpr float SquashDepth = 9.0f;
constexpr float SquashStiffness = 1400.0f;
// Less than 2 * sqrt(1400), about 75, so the spring overshoots before it settles.
constexpr float SquashDamping = 40.0f;
constexpr float KnobSeconds = 0.12f;
}

bool Control::IsUsable() const {
    if (!_isInteractable || !IsActiveAndEnabled()) return false;
    for (const SceneObject* above = &Object(); above; above = above->Parent())
        if (const auto* group = above->Get<CanvasGroup>(); group && group->Enabled() && !group->IsInteractable())
            return false;
    return true;
}

bool Control::IsTooNew() const {
    return _spends && Time::Seen() - _shownAt < (_isExpected ? ExpectedSeconds : NewSeconds);
}

void Control::SetTriggers(ControlTriggers triggers) {
    _triggers = std::move(triggers);
    _look = ControlLook::Triggers;
}

void Control::OnEnable() {
    CanvasPicture::ElementsChanged();
    _restScale = _shownScale = Object().LocalScale();
    _isShown = true;
    _shownAt = Time::Seen();
    // Set directly, because UpdateState does nothing when the state is the same as before, and the
    // animator has to be told in any case.
    _state = IsUsable() ? ControlState::Normal : ControlState::Disabled;
    // What it moved to before it was hidden is over.
    TellAnimator();
}

void Control::OnDisable() {
    CanvasPicture::ElementsChanged();
    _isShown = _isOver = _isDown = false;
    // Undone only if the scale is still the one that Animate wrote; a scale set by others stays.
    if (_squash != 0.0f && Object().LocalScale() == _shownScale) Object().SetLocalScale(_restScale);
    _squash = _squashSpeed = 0.0f;
}

void Control::OnValueChanged() {
    UpdateState();
}

void Control::OnPointerEnter(const PointerEvent&) {
    _isOver = true;
    UpdateState();
}

void Control::OnPointerExit(const PointerEvent&) {
    _isOver = false;
    UpdateState();
}

void Control::OnPointerDown(const PointerEvent& event) {
    _isDown = true;
    UpdateState();
    if (IsUsable()) _pressSubject.Emit(event);
}

void Control::OnPointerUp(const PointerEvent&) {
    _isDown = false;
    UpdateState();
}

void Control::UpdateState() {
    if (!_isShown) return;
    // A finger that slides off while down releases the look, and sliding back presses it again,
    // since _isDown stays set.
    const ControlState state = !IsUsable()          ? ControlState::Disabled
                               : _isDown && _isOver ? ControlState::Pressed
                               : _isOver            ? ControlState::Highlighted
                                                    : ControlState::Normal;
    if (state == _state) return;
    const bool wasPressed = _state == ControlState::Pressed;
    _state = state;
    // Normal and Highlighted both spring to 0, so only entering or leaving Pressed needs the
    // animation.
    if (_look == ControlLook::Squash && (wasPressed || state == ControlState::Pressed))
        if (UiSystem* system = UiSystem::Find()) system->Animate(*this);
    TellAnimator();
}

void Control::TellAnimator() {
    auto* animator = _look == ControlLook::Triggers ? Object().Get<Animator>() : nullptr;
    if (!animator) return;
    const std::string* const names[] = {&_triggers.Normal, &_triggers.Highlighted, &_triggers.Pressed,
                                        &_triggers.Selected, &_triggers.Disabled};
    // A trigger that wasn't used up would otherwise fire later, after the state has moved on. The
    // names have to stand in the order of the ControlState values, which index them below.
    for (const std::string* name : names)
        animator->ResetTrigger(*name);
    animator->SetTrigger(*names[int(_state)]);
}

bool Control::Animate(float seconds) {
    if (!_isShown) return false;
    const float target = _state == ControlState::Pressed ? 1.0f : 0.0f;
    // Small steps keep the spring calm when a frame was long.
    for (float left = std::min(seconds, 0.1f); left > 0.0f; left -= 0.004f) {
        const float step = std::min(left, 0.004f);
        // The speed is changed first and the new speed then moves the squash. Pressed from rest,
        // the first full step gives a speed of 1400 * 0.004 = 5.6 and a squash of 0.0224.
        _squashSpeed += ((target - _squash) * SquashStiffness - _squashSpeed * SquashDamping) * step;
        _squash += _squashSpeed * step;
    }
    const bool isAtRest = std::fabs(target - _squash) < 0.01f && std::fabs(_squashSpeed) < 0.1f;
    if (isAtRest) _squash = target;

    // Somebody else may scale it too: what they wrote is where it springs back to.
    const Vector3 scale = Object().LocalScale();
    if (!(scale == _shownScale)) _restScale = scale;
    const Vector2 size = Object().Size();
    // The share of the size that is lost: at 600 wide 18 / 600 = 0.03, which is 9 at each edge; at
    // 100 wide 0.18 is cut to 0.08. The 1.0 prevents a division by zero.
    const float depth = std::min(0.08f, 2.0f * SquashDepth / std::max({size.X, size.Y, 1.0f}));
    _shownScale = _squash == 0.0f ? _restScale : _restScale * (1.0f - depth * _squash);
    Object().SetLocalScale(_shownScale);
    return !isAtRest;
}

Stream<Unit>& Button::TapListener() {
    return World::Current().System<UiSystem>().Taps;
}

bool Button::IsWithinReach() const {
    UiSystem* ui = UiSystem::Find();
    return IsUsable() && ui && ui->Reaches(Object());
}

void Button::OnPointerClick(const PointerEvent&) {
    if (!IsUsable()) return;
    if (UiSystem* ui = UiSystem::Find(); ui && !_answersItself) ui->Taps.Emit();
    Click();
}

void Toggle::OnWake() {
    _isWired = true;
    if (_group) SetGroup(_group.Get());
    Show(false);
}

void Toggle::OnDestroy() {
    SetGroup(nullptr);
}

void Toggle::SetGroup(ToggleGroup* group) {
    // Leaving comes first, so joining the same group again makes no second entry.
    if (ToggleGroup* before = _joined.Get()) std::erase(before->_toggles, Handle<Toggle>(*this));
    _joined = group;
    if (!group) return;
    group->_toggles.push_back(*this);
    if (_isOn) group->SwitchOthersOff(*this, true);
}

void Toggle::SetOn(bool isOn, bool notifies) {
    if (isOn == _isOn) return;
    _isOn = isOn;
    // The others are switched off before this toggle's own change is sent out. They don't call
    // back into the group, since only switching on does.
    if (ToggleGroup* group = _joined.Get(); group && isOn) group->SwitchOthersOff(*this, notifies);
    if (notifies) _changeSubject.Emit(isOn);
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (!IsUsable()) return;
    const ToggleGroup* group = _joined.Get();
    // In a group that doesn't allow none, tapping the toggle that is on changes nothing.
    if (!_isOn || !group || group->AllowsNone()) SetOn(!_isOn);
}

void Toggle::OnValueChanged() {
    Control::OnValueChanged();
    if (_isWired && _isOn != _isShownOn) Show(true);
}

void Toggle::Show(bool isAnimated) {
    _isShownOn = _isOn;
    if (_onContent) _onContent->SetActive(_isOn);
    if (_offContent) _offContent->SetActive(!_isOn);
    if (_face)
        for (Text* text : _face->FindAll<Text>(true))
            text->SetColor(_isOn ? _onColor : _offColor);
    if (!_knob) return;
    const float way = (_knob->Parent()->Size().X - _knob->Size().X) * 0.5f;
    const float inset = (_knob->Parent()->Size().Y - _knob->Size().Y) * 0.5f;
    // Leaves the same gap at the ends as above and below. A track of 100 by 40 with a knob of 32
    // by 32 gives 34 - 4, so the knob goes to 30 or -30; one too large stays at 0.
    const float target = (_isOn ? 1.0f : -1.0f) * std::max(way - inset, 0.0f);
    if (isAnimated && IsActiveAndEnabled())
        Tween::MoveAnchored(_knob, Axis::X, target, KnobSeconds).Unscaled();
    else
        _knob->SetAnchoredPosition({target, _knob->AnchoredPosition().Y});
}

Toggle* ToggleGroup::Selected() const {
    for (const Handle<Toggle>& toggle : _toggles)
        if (toggle && toggle->IsOn()) return toggle.Get();
    return nullptr;
}

void ToggleGroup::SwitchOthersOff(const Toggle& selected, bool notifies) {
    // Goes through a copy, because listeners told by SetOn may join or leave the group meanwhile.
    for (const Handle<Toggle>& toggle : std::vector(_toggles))
        if (toggle && toggle.Get() != &selected) toggle->SetOn(false, notifies);
}

}
