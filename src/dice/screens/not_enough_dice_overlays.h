#pragma once

#include "engine/ui/text.h"
#include "framework/ads_service.h"
#include "framework/overlay.h"
#include "hub/widgets/context_button_behaviour.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct ICollectablesService;
struct ITabsService;
}

namespace Tavren::Ui {

// The player wants to throw a die and has none.
class NotEnoughSimpleDiceOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();
    Engine::Task<> OnAdClick();
    Engine::Task<> ApplyAdReward();

    FIELD(Engine::Button, _closeButton);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(ContextButtonBehaviour, _shopButton);
    FIELD(Engine::Text, _shopButtonText);
    FIELD(ContextButtonBehaviour, _adsButton);
    FIELD(Engine::Text, _adsGetText);
    FIELD(Engine::Text, _adsButtonText);
    FIELD(Engine::SceneObject, _noAdsHintLayout);
    FIELD(Engine::Text, _noAdsNoticeText);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::ICollectablesService, _collectablesService);

    Lumo::AdPlacementPtr _adPlacement;
    bool _isBusy = false;
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
};

class NotEnoughMagicDiceOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();

    FIELD(Engine::Button, _closeButton);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(ContextButtonBehaviour, _shopButton);
    FIELD(Engine::Text, _shopButtonText);
    INJECT(Services::ITabsService, _tabsService);
};

}
