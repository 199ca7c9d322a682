/*
 * A button for one box: a click plays a sound and emits the id that Initialize stored. When the
 * box is opened, RenderCompleteAsync shakes it, swaps the content for the explosion and waits a
 * moment before it returns. Initialize undoes the scale and tilt of that animation but not the
 * swap, which is for SetAvailable.
 */
#include "hunts/screens/hunt_socket_view.h"

#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/audio_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntSocketView)

using Engine::Task;
using Engine::Tween;
using Services::AudioTrackType;

HuntSocketView::HuntSocketView() = default;
HuntSocketView::~HuntSocketView() = default;

void HuntSocketView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    // Not waited for: the subscription below is made while the clips still load.
    Engine::Start(LoadClipsAsync());
    ContextButtonBehaviour::ClickListener().Subscribe(*this, [this] {
        Context().Audio().Play(_huntBoxTap, 1.0f);
        _onClickSubject.Emit(_id);
    });
}

Task<> HuntSocketView::LoadClipsAsync() {
    if (!_huntBoxTap) _huntBoxTap = co_await _audioTrackService->LoadClipAsync(AudioTrackType::HuntBoxTap);
    if (!_huntBoxShake) _huntBoxShake = co_await _audioTrackService->LoadClipAsync(AudioTrackType::HuntBoxShake);
    if (!_huntBoxExplode) _huntBoxExplode = co_await _audioTrackService->LoadClipAsync(AudioTrackType::HuntBoxExplode);
}

void HuntSocketView::Initialize(std::string id) {
    _id = std::move(id);
    _rootLayout->SetLocalScale({1.0f, 1.0f, 1.0f});
    _rootLayout->SetLocalRotation({});
}

void HuntSocketView::SetAvailable(bool isAvailable) {
    _contentLayout->SetActive(isAvailable);
    _explosionLayout->SetActive(!isAvailable);
}

Task<> HuntSocketView::RenderCompleteAsync() {
    Lumo::IAudioService& audio = Context().Audio();
    audio.Loop(_huntBoxShake, 0.7f);
    {
        // Stops the loop however the block is left, and holds its own copy of the clip to do so.
        const Engine::ScopeGuard stopped([&audio, shake = _huntBoxShake] { audio.Stop(shake); });
        Engine::Sequence shaking(*this);
        // The second scaling starts late enough to end together with the shake: with a shake of 2
        // s and a scaling of 0.5 s it would start at 1.5 s.
        shaking.Append(Tween::ShakeRotation(_rootLayout, {_shakeForce, ShakeVibrato}, ShakeDuration))
            .Join(Tween::Scale(_rootLayout, StartSize, ScaleDuration))
            .Join(Tween::Scale(_rootLayout, EndSize, ScaleDuration).Delay(ShakeDuration - ScaleDuration));
        co_await shaking.Finished();
    }
    audio.Play(_huntBoxExplode, 2.0f);
    SetAvailable(false);
    co_await Engine::GameDelay(CompleteDelay);
}

}
