/*
 * Runs one box of the hunt: it reports taps with its id and plays the shake and burst. Initialize
 * sets the id and undoes the pose that RenderCompleteAsync leaves behind, but which layout is
 * visible is up to SetAvailable.
 */
#include "screens/hunts/hunt_socket_view.h"

#include "base/audio_track_service.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntSocketView)

using Engine::Task;
using Engine::Tween;
using Services::AudioTrackType;

HuntSocketView::HuntSocketView() = default;
HuntSocketView::~HuntSocketView() = default;

void HuntSocketView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    // The base is named because this class hides ClickListener with a stream of its own. The id is
    // read at the tap, so a later Initialize needs no new subscription.
    ContextButtonBehaviour::ClickListener().Subscribe(*this, [this] {
        _audioTrackService->Play(AudioTrackType::HuntBoxTap);
        _onClickSubject.Emit(_id);
    });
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
    Services::IAudioTrackService& audio = *_audioTrackService;
    audio.Loop(AudioTrackType::HuntBoxShake, 0.7f);
    {
        // Ends the looping sound even if an exception breaks off the shaking. The block makes it
        // stop before the burst sounds.
        const Engine::ScopeGuard stopped([&audio] { audio.Stop(AudioTrackType::HuntBoxShake); });
        Engine::Sequence shaking(*this);
        // The shake runs from 0 to 0.9 s. The box shrinks to 0.9 in the first 0.1 s and swells to
        // 1.15 from 0.8 s on, since 0.9 - 0.1 = 0.8.
        shaking.Append(Tween::ShakeRotation(_rootLayout, {_shakeForce, ShakeVibrato}, ShakeDuration))
            .Join(Tween::Scale(_rootLayout, StartSize, ScaleDuration))
            .Join(Tween::Scale(_rootLayout, EndSize, ScaleDuration).Delay(ShakeDuration - ScaleDuration));
        co_await shaking.Finished();
    }
    audio.Play(AudioTrackType::HuntBoxExplode, 2.0f);
    SetAvailable(false);
    co_await Engine::GameDelay(CompleteDelay);
}

}
