#pragma once

#include "common/widgets/context_button_behaviour.h"

namespace Tavren::Ui {

// One box of the wall. It shakes and bursts when it has been paid.
class HuntSocketView final : public ContextButtonBehaviour {
public:
    static constexpr float StartSize = 0.9f;  // it crouches,
    static constexpr float EndSize = 1.15f;   // and swells before it bursts
    static constexpr float ScaleDuration = 0.1f;
    static constexpr float ShakeDuration = 0.9f;
    static constexpr float ShakeVibrato = 50.0f;
    static constexpr float CompleteDelay = 0.5f;  // after the burst

    HuntSocketView();
    ~HuntSocketView() override;

    Engine::Stream<std::string>& ClickListener() { return _onClickSubject; }  // the id
    Engine::Vector3 KeyTarget() const { return _keyTarget->Position(); }
    const std::string& Id() const { return _id; }  // of the box in the hunt; empty: it shows none
    void Initialize(std::string id);
    void SetAvailable(bool isAvailable);
    Engine::Task<> RenderCompleteAsync();

private:
    void OnInjectComplete() override;

    VALUE(Engine::Vector3, _shakeForce, {0.0f, 0.0f, 5.0f});
    FIELD(Engine::SceneObject, _keyTarget);
    FIELD(Engine::SceneObject, _rootLayout);
    FIELD(Engine::SceneObject, _contentLayout);
    FIELD(Engine::SceneObject, _explosionLayout);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    std::string _id;
    Engine::Subject<std::string> _onClickSubject;
};

}
