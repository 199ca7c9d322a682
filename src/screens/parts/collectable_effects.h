#pragma once

#include "base/audio_track_service.h"
#include "engine/motion/curve.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
}

// What flies to and from the counters of the currency bar. Each goes by itself when it has arrived.
namespace Tavren::Ui {

// One of the icons that a gain flies in with.
class AppendCollectableView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float FlyDuration = 0.5f;

    Engine::Stream<Engine::Unit>& CompleteListener() { return _onCompleteSubject; }
    void Initialize(Models::CollectableType type) { Start(InitializeAsync(type)); }
    void Render(Engine::Vector3 target, float delay);

private:
    Engine::Task<> InitializeAsync(Models::CollectableType type);

    FIELD(Engine::Image, _icon);
    INJECT(Services::IAssetsService, _assetsService);
    Engine::Subject<Engine::Unit> _onCompleteSubject;
};

// What was spent sinks into the counter.
class SpendCollectableView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float ScaleDuration = 0.15f;
    static constexpr float FlyDuration = 0.5f;
    static constexpr float FlyDelay = 0.2f;
    static constexpr float FadeDuration = 0.1f;
    static constexpr float FadeDelay = 0.4f;  // after the flight began

    void Initialize(Models::CollectableType type, int value) { Start(InitializeAsync(type, value)); }
    void Render(Engine::Vector3 target);

private:
    Engine::Task<> InitializeAsync(Models::CollectableType type, int value);

    FIELD(Engine::Image, _icon);
    FIELD(Engine::Text, _valueText);
    FIELD(Engine::CanvasGroup, _group);
    INJECT(Services::IAssetsService, _assetsService);
};

// A key on its way to what it opens.
class SpendKeyView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float Duration = 0.35f;
    static constexpr float ScaleMultiply = 1.25f;
    static constexpr float CompleteDelay = 0.15f;
    static constexpr float DestroyDelay = 0.5f;

    Engine::Task<> RenderAsync(Engine::Vector3 from, Engine::Vector3 to);
    void SetAvailable(bool isAvailable);
    void Destroy();

private:
    FIELD(Engine::SceneObject, _iconLayout);
    FIELD(Engine::SceneObject, _completeLayout);
    VALUE(Engine::Curve, _xCurve, Engine::Curve::Linear());
    VALUE(Engine::Curve, _yCurve, Engine::Curve::Linear());
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
