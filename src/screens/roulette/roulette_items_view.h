#pragma once

#include "base/audio_track_service.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Lumo {
class IHapticService;
}

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// One place of the ring: a surface, and how many points of skill it gives.
class RouletteItemView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float FadeDelay = 0.05f;  // seconds
    static constexpr float FadeDuration1 = 0.2f;
    static constexpr float FadeDuration2 = 0.4f;
    static constexpr float ScaleSize1 = 1.15f;
    static constexpr float ScaleSize2 = 1.25f;

    Engine::Task<> RenderAsync(Models::Shared<Models::RouletteItemContext> item);
    // One step of the light that runs around the ring. A place that it has chosen keeps shining, and takes no time when
    // the light comes by again.
    Engine::Task<> RenderGlowEffectAsync(bool isSelected, bool isLast, float duration);
    Engine::Task<> RenderSparkleEffectAsync();  // of a chosen place
    void Refresh();

    const Engine::SpritePtr& Icon() const { return _iconImage->Sprite(); }

private:
    void SetColors(bool isSelected);

    FIELD(Engine::Text, _valueText);
    FIELD(Engine::Image, _shieldImage);
    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Image, _bgImage);
    FIELD(Engine::Image, _glowImage);
    INJECT(Services::IAssetsService, _assetsService);

    bool _isSelected = false;
    Engine::Tween _sequence;
};

// The ring, and the light that runs around it until it has found what the pilot gets.
class RouletteItemsView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr int LapsCount = 3;  // for each result
    static constexpr double ResultDelay = 0.25;

    Engine::Task<> RenderAsync(Models::Shared<Models::RouletteContext> context);
    Engine::Task<> PlayAsync(Models::List<Models::RouletteItemContext> results);
    void Refresh();
    // Null where there is none.
    RouletteItemView* ItemAt(int index) const;

private:
    void Sound(Services::AudioTrackType track, float volume);

    VALUE(Engine::Curve, _curve, Engine::Curve::Linear(0.0f, 0.05f, 1.0f, 0.3f));  // seconds of a step, by progress
    LIST_FIELD(RouletteItemView, _views);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Lumo::IHapticService, _hapticService);
};

}
