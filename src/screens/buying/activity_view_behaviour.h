#pragma once

#include <optional>

#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/ads.h"
#include "model/collectable.h"

namespace Tavren::Services {
class IActivityService;
struct IProgressService;
struct IVirtualAdsService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

enum class ActivityViewState { Unknown, ReadyToStart, InProgress, InProgressNoAds, ReadyToComplete, NotEnoughCurrency };
ENUM_NAMES(ActivityViewState, Unknown, ReadyToStart, InProgress, InProgressNoAds, ReadyToComplete, NotEnoughCurrency)

struct ActivityViewContext {
    Models::Shared<Models::IActivity> Activity;  // null before it exists
    Models::CompositeCollectable Value;          // what starting it costs
};

// What the player asked for.
struct ActivityViewResult {
    ActivityViewState State = ActivityViewState::Unknown;
    Models::Shared<Models::IActivity> Activity;
    std::shared_ptr<const Lumo::IAdPlacement> Placement;  // the advertisement that would speed it up
    std::optional<Models::Collectable> SpeedUpValue;      // hard currency that was taken to finish it now
};

// One part of what starting costs.
class ActivityButtonCollectableBehaviour final : public Engine::Behaviour {
public:
    void SetValue(Models::CollectableType type, int value, bool isEnough);
    void SetActive(bool isActive) { Object().SetActive(isActive); }

private:
    FIELD(Engine::Text, _currencyText);
    FIELD(Engine::SceneObject, _softIcon);
    FIELD(Engine::SceneObject, _hardIcon);
};

// The buttons of a timer: start it, speed it up for an advertisement, finish it now for hard currency, claim it. It
// never does any of that itself, but it takes the hard currency, and notes the advertisement.
class ActivityViewBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double DefaultInterval = 1.0;  // seconds between two looks at the time
    static constexpr double NoAdsHintTime = 2.0;

    // Finishing is paid once for each activity; what was paid is told again when the player has to press again.
    Engine::Stream<ActivityViewResult>& ClickListener() { return _onClickSubject; }
    // The present one at once, then every change.
    Engine::Stream<ActivityViewState>& LatestStateListener() { return _latestStateProperty; }
    void Render(ActivityViewContext args);
    void SetInteractable(bool isInteractable);

private:
    void OnInjectComplete() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFocus(bool hasFocus) override;

    Engine::Task<> RenderAsync(ActivityViewContext args);
    void RenderAgain();
    bool RenderCost(const Models::CompositeCollectable& cost);
    Engine::Task<> RenderActiveAsync(int render);
    void SetState(ActivityViewState state);
    void SetBouncing(bool isBouncing);
    void OnIntervalLoop();
    void ShowTimeLeft();
    void SetHardPrice(int value);
    int HardPrice() const;
    float AdsLeft(const Models::List<Models::AdsIndex>& watched) const;
    bool HasAdAgain() const;

    Engine::Task<> OnActionButtonClick();
    Engine::Task<> OnForceFinishButtonClick();
    Engine::Ready<> PayFinishAsync(std::string activityId, Models::Collectable price);
    void OnActivityComplete(const Models::Shared<Models::IActivity>& activity);
    Engine::Task<> OpenNoMoneyOverlay();
    void ShowNoAdsHint();
    void HideNoAdsHint();

    FIELD(Engine::Image, _buttonBackgroundImage);
    FIELD(ContextButtonBehaviour, _mainButton);
    FIELD(ContextButtonBehaviour, _forceFinishButton);
    FIELD(Engine::SceneObject, _adsIcon);
    FIELD(Engine::SceneObject, _hardIcon);
    FIELD(Engine::SceneObject, _adsCounter);
    FIELD(Engine::SceneObject, _adsBonus);
    FIELD(Engine::SceneObject, _adsLayout);
    FIELD(Engine::SceneObject, _noAdsHintLayout);
    FIELD(Engine::Animator, _contentAnimator);  // its switch "Bounces" calls for attention
    FIELD(Engine::Text, _adsBonusText);
    FIELD(Engine::Text, _adsCounterText);
    FIELD(Engine::Text, _hardValueText);
    FIELD(Engine::Text, _buttonText);
    FIELD(Engine::SceneObject, _collectableLayout);
    LIST_FIELD(ActivityButtonCollectableBehaviour, _collectableBehaviours);
    FIELD(Engine::SceneObject, _timerLayout);
    FIELD(Engine::Text, _timerText);
    VALUE(bool, _contentBounceAnimation, true);
    // For what can be done now, for an advertisement, and while there is none.
    VALUE(std::vector<std::string>, _backgroundSprites);
    INJECT(Services::IActivityService, _activityService);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IVirtualAdsService, _virtualAdsService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::IProgressService, _progressService);

    std::optional<ActivityViewContext> _latestRenderContext;
    std::shared_ptr<const Lumo::IAdPlacement> _lastRequestedPlacement;
    std::optional<std::pair<std::string, Models::Collectable>> _paid;  // for which activity
    int _rendersCount = 0;
    Engine::Latch _busy;
    Engine::SubscriptionSlot _noAdsHintTimer;
    Engine::Subject<ActivityViewResult> _onClickSubject;
    Engine::Property<ActivityViewState> _latestStateProperty{ActivityViewState::Unknown};
};

}
