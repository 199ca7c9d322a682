#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/motion/tween.h"
#include "engine/ui/control.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "model/screens.h"
#include "screens/events/wheel_reward_view.h"
#include "screens/parts/race_reward_places_behaviour.h"
#include "screens/parts/race_rewards_overlay.h"

namespace Tavren::Services {
struct IBoxesUiService;
struct IWheelService;
}

namespace Tavren::Ui {

// The wheel after special races, and the end of such a race: a strip of rewards that is spun once for free, once for an
// advertisement and once for gems. Who missed the place that the race asked for never sees it.
class FortuneWheelOverlay final : public Services::BaseOverlay<Models::RaceRewardsContext>, public IRaceRewardsOverlay {
public:
    FortuneWheelOverlay();
    ~FortuneWheelOverlay() override;

    Engine::Stream<RaceContinue>& ContinueListener() override { return _onContinueSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::RaceRewardsContext> args) override;

private:
    // What the player can do next.
    enum class Choice { None, Spin, Ad, Purchase, Leave };

    void OnInjectComplete() override;
    void Offer(Choice choice);
    int Price() const;
    void RenderPrice();
    Engine::Task<> RenderWheelAsync();

    Engine::Task<> OnSpinClick();
    Engine::Task<> OnAdClick();
    Engine::Task<> OnPurchaseClick();
    Engine::Task<> OnCloseClick() override;
    Engine::Task<> OpenGemsOfferAsync(int missing);
    Engine::Ready<> PayFirstSpinAsync();

    Engine::Task<> SpinAsync(bool isNewCar);
    Engine::Task<> SpinWheelAsync();
    Engine::Task<> MoveAsync(float x, float seconds, const Engine::Curve* ease);
    float PlaceOf(const Engine::SceneObject& object) const;
    void TickArrow();
    void AnimateArrow(float tiltSeconds);
    bool IsNewCar() const;
    Engine::Task<> ShowRewardAsync(bool isNewCar);

    FIELD(Engine::ScrollView, _scrollRect);
    FIELD(Engine::SceneObject, _arrowObject);
    FIELD(Engine::SceneObject, _rewardFx);
    FIELD(RaceRewardPlacesBehaviour, _placesView);
    TEMPLATE_FIELD(WheelRewardView, _rewardTemplate);
    FIELD(Engine::SceneObject, _rewardsParent);
    FIELD(Engine::Button, _spinButton);
    FIELD(Engine::Button, _adButton);
    FIELD(Engine::Button, _purchaseButton);
    FIELD(Engine::Text, _purchaseButtonText);  // the price
    VALUE(Engine::Curve, _moveEase, Engine::Curve::Linear());
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::IWheelService, _wheelService);
    INJECT(Services::IAudioTrackService, _audioTrackService);

    Models::Shared<Models::EventSocket> _event;  // as it is after the race; or null
    std::vector<Engine::Ref<WheelRewardView>> _rewardViews;
    int _rewardIndex = 0;  // of the winner
    Models::Shared<Models::EventReward> _selectedReward;
    Engine::Latch _busy;
    double _spinStartAt = 0.0;
    float _spinDuration = 0.0f;
    int _lastTriggerIndex = 0;
    double _lastAnimate = 0.0;
    Engine::Tween _arrowSequence;
    Engine::ReplaySubject<RaceContinue> _onContinueSubject;
};

}
