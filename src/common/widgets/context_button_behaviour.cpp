#include "common/widgets/context_button_behaviour.h"

#include "framework/haptic_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ContextButtonBehaviour)

void ContextButtonBehaviour::OnInjectComplete() {
    if (!_button) _button.Set(Object().Get<Engine::Button>());
    if (!_button) throw Engine::InvalidOperationException("There is no button on " + Object().Name() + ".");
    _button->AnswersItself();
    _button->ClickListener().Subscribe(*this, [this] { return OnButtonClick(); });
    if (!_controller.Get()) return;

    auto* animator = _button->Object().Get<Engine::Animator>();
    if (!animator) animator = &_button->Object().Add<Engine::Animator>();
    animator->SetController(_controller);
    ShowIdle(*animator);
}

void ContextButtonBehaviour::ShowIdle(Engine::Animator& animator) {
    const char* idle = _idleBouncing ? "Bouncing" : _idleUpDown ? "UpDown" : nullptr;
    _button->SetTriggers({.Normal = idle ? idle : "Normal", .Selected = idle ? idle : "Selected"});
    if (idle) animator.SetTrigger(idle);
}

void ContextButtonBehaviour::SetBounce(bool isBouncing) {
    if (_idleBouncing == isBouncing) return;
    _idleBouncing = isBouncing;
    if (!_button || !_controller.Get()) return;
    auto* animator = _button->Object().Get<Engine::Animator>();
    if (!animator) return;  // it hasn't woken
    ShowIdle(*animator);
    if (!isBouncing && !_idleUpDown) animator->SetTrigger("Normal");
}

// It is pressed, whether or not the player can feel and hear it.
Engine::Task<> ContextButtonBehaviour::OnButtonClick() {
    std::exception_ptr failure;
    try {
        Context().Haptic().Accumulate(Lumo::DefaultTapClip());
        _audioTrackService->Play(_audioTrackType);
    } catch (...) {
        failure = std::current_exception();
    }
    _onClickSubject.Emit({});
    if (failure) std::rethrow_exception(failure);
    return {};
}

}
