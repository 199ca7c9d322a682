#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/text.h"
#include "framework/ads_service.h"
#include "model/collectable.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct ICollectablesService;
struct ITabsService;
}

namespace Tavren::Ui {

// Something is missing that the shop has, and that also comes by itself: an advertisement brings one of it at once.
class NotEnoughSupplyOverlay : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Stream<Engine::Unit>& UseAdsListener() { return _onUseAdsSubject; }  // the one is there
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) final;

protected:
    // The texts are those of "not_enough.KEY".
    NotEnoughSupplyOverlay(std::string key, Models::CollectableType type, Lumo::AdPlacementPtr placement);

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();
    Engine::Task<> OnAdClick();
    Engine::Task<> ApplyAdReward();

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(ContextButtonBehaviour, _shopButton);
    FIELD(ContextButtonBehaviour, _adsButton);
    FIELD(Engine::SceneObject, _noAdsHintLayout);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::ICollectablesService, _collectablesService);

    const std::string _key;
    const Models::CollectableType _type;
    const Lumo::AdPlacementPtr _adPlacement;
    Engine::Latch _busy;
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onUseAdsSubject;
};

}
