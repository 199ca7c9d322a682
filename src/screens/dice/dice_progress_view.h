#pragma once

#include "base/audio_track_service.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "framework/inject_context_behaviour.h"
#include "model/dice.h"
#include "screens/parts/collectable_effects.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
}

namespace Tavren::Ui {

// What a number of flags brings, with the way there from the one before.
class DiceProgressRewardView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float FillDuration = 0.3f;

    bool Completed() const { return _isCompleted; }
    int Flags() const { return _step->Flags; }
    Engine::Task<> RenderAsync(Models::Shared<Models::DiceProgressReward> step, float sliderProgress);
    Engine::Task<> UpdateProgress(float newProgress);

private:
    void OnInjectComplete() override;
    Engine::Task<> OnRewardClick();
    void SetCompleted(bool isCompleted);

    FIELD(Engine::Button, _rewardButton);
    FIELD(Engine::Image, _rewardIcon);
    FIELD(Engine::Slider, _progressSlider);
    FIELD(Engine::Text, _rewardText);
    FIELD(Engine::Text, _flagsAmountText);
    FIELD(Engine::SceneObject, _completedLayout);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IBoxesService, _boxesService);

    Models::Shared<Models::DiceProgressReward> _step;
    bool _isCompleted = false;
};

// The flags collected so far, and all that they bring. It pays nothing.
class DiceProgressView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float FlyDelayPerStart = 0.15f;
    static constexpr float FlyDelayStep = 0.025f;
    static constexpr float AppendAxisOffset = 100.0f;  // icons appear so far around where they come from
    static constexpr float FlagPulseScale = 1.3f;
    static constexpr float FlagPulseDuration = 0.3f;
    static constexpr float ProgressScrollDuration = 0.3f;
    static constexpr float ProgressItemWidth = 290.0f;
    static constexpr float ProgressItemOffset = 10.0f;

    Engine::Task<> RenderAsync();
    // So many flags fly in from there; finished when all have landed and the bars are full.
    Engine::Task<> AddFlagRewardsAsync(int count, Engine::Vector3 from);

private:
    Engine::Task<> PlayAudioWithDelay();
    Engine::Task<> UpdateViewsProgress();
    void UpdateScrollPosition(float duration);
    void DoPulseAnim();

    TEMPLATE_FIELD(DiceProgressRewardView, _rewardView);
    FIELD(Engine::SceneObject, _rewardsParent);
    FIELD(Engine::SceneObject, _totalFlagsLayout);
    FIELD(Engine::Text, _flagsValueText);
    TEMPLATE_FIELD(AppendCollectableView, _appendView);
    FIELD(Engine::SceneObject, _effectRoot);
    INJECT(Services::IAudioTrackService, _audioTrackService);

    std::vector<Engine::Handle<DiceProgressRewardView>> _rewardViews;  // by their flags
    int _lastFlagsValue = 0;                                           // the total shown
};

}
