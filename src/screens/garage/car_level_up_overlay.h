#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/collectable.h"
#include "model/screens.h"
#include "screens/garage/car_info_view.h"
#include "screens/garage/car_view_behaviour.h"
#include "screens/rewards/level_up_car_info_view.h"

namespace Tavren::Services {
struct IEventsService;
struct IOffersService;
struct IProgressService;
struct IStoreApplyService;
}

namespace Tavren::Ui {

// A car, what its next level adds and what that costs.
class CarLevelUpOverlay final : public Services::BaseOverlay<Models::CarLevelUpContext>,
                                public Services::ICollectablesNeeds {
public:
    CarLevelUpOverlay();
    ~CarLevelUpOverlay() override;

    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Stream<Engine::Unit>& GoToEventsListener() { return _onGoToEventsSubject; }
    Engine::Stream<Engine::Unit>& LevelUpListener() { return _onLevelUpSubject; }
    Engine::Stream<Engine::Unit>& LevelUpClosedListener() { return _onLevelUpClosedSubject; }  // its result
    Engine::Button& LevelUpButton() const { return _levelUpButton->ActionButton(); }
    Engine::Button& EventButton() const { return *_eventButton; }
    Engine::Task<> RenderAsync(Models::Shared<Models::CarLevelUpContext> args) override;

    std::vector<Models::CollectableType> NeededCollectables() const override { return {Models::CollectableType::Soft}; }
    // Also while a race is being prepared.
    bool NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>& others) const override;

private:
    using CarLevelPtr = Models::Shared<Models::CarLevel>;

    void OnInjectComplete() override;
    Engine::Task<> RenderEvent(Models::Shared<Models::EventSocket> socket);
    Engine::Task<> RenderLocked();
    Engine::Task<> RenderOffer();
    Engine::Task<> ApplyPurchase(Models::Shared<Models::Product> product);
    void RenderNotEnoughCards(const Models::CarLevel& next);
    Engine::Task<> RenderUpgrade(CarLevelPtr next);
    Engine::Task<> OnLevelUpClick();
    Engine::Task<> LevelUpAndClose();
    Engine::Task<> LevelUpCar();
    Engine::Task<> OpenNoMoneyOverlay();
    Engine::Task<> OnNotEnoughCardsClick();
    Engine::Task<> CloseAndTell(Engine::Subject<Engine::Unit>& subject);

    FIELD(Engine::Text, _titleText);
    FIELD(CarViewBehaviour, _carViewBehaviour);
    FIELD(CarInfoView, _carInfo);
    FIELD(LevelUpCarInfoView, _levelUpInfo);

    FIELD(Engine::SceneObject, _formsLayout);  // one of the following, or none
    FIELD(Engine::SceneObject, _upgradeLayout);
    FIELD(ContextButtonBehaviour, _levelUpButton);
    FIELD(Engine::Text, _levelUpButtonText);  // the price
    FIELD(Engine::Image, _levelUpPrice);      // its ground
    VALUE(Engine::Color, _enoughGround);
    VALUE(Engine::Color, _missingGround);

    FIELD(Engine::SceneObject, _notEnoughCardsLayout);
    FIELD(Engine::Button, _notEnoughCardsButton);
    FIELD(Engine::Text, _notEnoughCardsCurrencyText);
    FIELD(Engine::SceneObject, _notEnoughCardsHintLayout);

    FIELD(Engine::SceneObject, _lockedLayout);
    FIELD(Engine::Button, _lockedActionButton);  // to the shop

    FIELD(Engine::SceneObject, _offerLayoutParent);  // higher than the others

    FIELD(Engine::SceneObject, _eventLayout);
    FIELD(Engine::Text, _eventNotesText);
    FIELD(Engine::Button, _eventButton);

    INJECT(Services::ICarService, _carService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IStoreApplyService, _applyService);

    Models::Shared<Models::CarLevelUpContext> _lastRenderArgs;
    Engine::Once _levelingUp;
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onGoToEventsSubject;
    Engine::Subject<Engine::Unit> _onLevelUpSubject;
    Engine::Subject<Engine::Unit> _onLevelUpClosedSubject;
};

}
