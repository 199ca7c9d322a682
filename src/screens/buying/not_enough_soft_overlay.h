/*
 * Shows what a lack of coins can be settled with and lets others follow how it ended, through one
 * stream for the gem trade and one for the advertisement. RenderAsync fills the amounts and the
 * placement, and the private handlers use them after a tap. A single latch covers both buttons.
 */
#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/ads_service.h"
#include "model/collectable.h"
#include "model/offers.h"

namespace Tavren::Services {
struct ICollectablesService;
}

namespace Tavren::Ui {

// Coins are missing: for gems, or some for an advertisement.
class NotEnoughSoftOverlay final : public Services::BaseOverlay<Models::NotEnoughContext>,
                                   public Services::ICollectablesNeeds {
public:
    Engine::Stream<Engine::Unit>& ActionClickListener() { return _onActionClickSubject; }  // the missing ones are there
    // Emits once the reward is stored and before the overlay closes; an advertisement without a
    // reward emits nothing.
    Engine::Stream<Engine::Unit>& AdRewardReceivedListener() { return _onAdRewardReceivedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

    // Both sides of the trade: coins come in and gems go out.
    std::vector<Models::CollectableType> NeededCollectables() const override {
        return {Models::CollectableType::Soft, Models::CollectableType::Hard};
    }
    bool NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>&) const override { return true; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionClick();
    Engine::Task<> OnAdClick();
    Engine::Task<> ApplyAdReward();

    FIELD(Engine::Text, _needText);
    FIELD(ContextButtonBehaviour, _buyButton);
    FIELD(Engine::Text, _buyButtonText);  // the price
    FIELD(Engine::Image, _buyPrice);      // its ground
    VALUE(Engine::Color, _enoughGround);
    VALUE(Engine::Color, _missingGround);
    FIELD(ContextButtonBehaviour, _adsButton);
    FIELD(Engine::Text, _adsValueText);
    FIELD(Engine::SceneObject, _noAdsHintLayout);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::IAudioTrackService, _audioTrackService);

    Models::Shared<Models::NotEnoughContext> _lastRenderArgs;
    // Null until the first render; OnAdClick does nothing before that.
    Lumo::AdPlacementPtr _adPlacement;
    // Coins for an advertisement, fixed at render so that the sum shown is the sum paid.
    int _adSoftReward = 0;
    int _requiredHard = 0;
    Engine::Latch _busy;
    Engine::Subject<Engine::Unit> _onActionClickSubject;
    Engine::Subject<Engine::Unit> _onAdRewardReceivedSubject;
};

}
