/*
 * Gives overlays their shared behaviour: the close button asks the parent service to close them,
 * waiters learn of it through _closeSubject, and the content pops when rendered.
 */
#include "base/overlay.h"

namespace Tavren::Services {

void OverlayBehaviour::LinkParentService(Lumo::IUiService& service) {
    _parentServiceRef = &service;
    if (_closeButton) _closeButton->ClickListener().Subscribe(*this, [this] { return OnCloseClick(); });
}

Engine::Task<> OverlayBehaviour::ClosedAsync() {
    const Engine::Completion<> closed;
    // The completion is captured by copy, as the local one is gone when the subject fires.
    _closeSubject.Subscribe([closed] { closed.Succeed(); });
    return closed.Task();
}

Engine::Task<> OverlayBehaviour::CloseAsync() {
    if (_parentServiceRef) co_await _parentServiceRef->CloseAsync(this);
}

void OverlayBehaviour::AnimateRender() {
    if (!_content || !_content->IsActive()) return;
    // Stops a running pop, so two tweens don't scale the same content.
    _pop.Kill();
    _pop = Engine::Tween::Scale(_content, ScaleOffset, RenderDuration).Unscaled().OnComplete(*this, [this] {
        // Back from 1.1 to 1.0; both halves take 0.15 seconds together.
        _pop = Engine::Tween::Scale(_content, 1.0f, RenderDuration).Ease(Engine::Ease::InOutSine).Unscaled();
    });
}

void OverlayBehaviour::OnDisable() {
    _pop.Kill();
}

}
