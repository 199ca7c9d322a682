/*
 * Declares the daily section of the shop and the cell for one of its deals. The section holds the
 * cell template and the timer, while the daily UI service creates and fills the cells, knowing
 * them through IDailyView. A cell keeps its socket between renders and reports attempts to buy
 * through a stream; it doesn't carry out the purchase itself.
 */
#pragma once

#include "common/widgets/bubble_hint_view.h"
#include "screens/parts/car_level_slider_view.h"
#include "screens/parts/car_surface_view.h"
#include "screens/store/shop_section_view.h"
#include "services/store/daily_ui_service.h"

namespace Tavren::Services {
struct ICarService;
struct IDailyService;
}

namespace Tavren::Ui {

// A deal of the day.
class DailyDefaultCell final : public ContextButtonBehaviour, public Services::IDailyView {
public:
    using SocketPtr = Models::Shared<Models::DailySocket>;

    DailyDefaultCell();
    ~DailyDefaultCell() override;

    // Answers the interface with the behaviour's own object, as both bases have a member of this
    // name.
    Engine::SceneObject& Object() const override { return Behaviour::Object(); }
    // Emits the socket last rendered, and only while it isn't acquired.
    Engine::Stream<SocketPtr>& TryPurchaseListener() override { return _onTryPurchaseSubject; }
    // May be called again with another socket; each call sets the layouts anew.
    Engine::Task<> RenderAsync(SocketPtr socket) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderReward();
    Engine::Task<> RenderCar();
    // Needs no waiting, unlike the reward, whose icons are loaded.
    void RenderPrice();

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::SceneObject, _greenLayout);  // for the first one while it is free
    // For every deal that isn't the gift, so exactly one of the two is on.
    FIELD(Engine::SceneObject, _blueLayout);

    // Of the images from here to _otherLayout, at most one is active; none is for a box or a car.
    FIELD(Engine::Image, _softLayout);
    FIELD(Engine::Image, _hardLayout);
    FIELD(Engine::Image, _nitroLayout);
    FIELD(Engine::Image, _ticketLayout);
    FIELD(Engine::Image, _simpleDiceLayout);
    FIELD(Engine::Image, _magicDiceLayout);
    FIELD(Engine::Image, _keysLayout);
    FIELD(Engine::Image, _otherLayout);  // of any other kind
    // Shared by all the collectables; a car has its own amount text.
    FIELD(Engine::Text, _collectableAmountText);
    FIELD(Engine::SceneObject, _boxLayout);
    FIELD(Engine::Image, _boxImage);

    FIELD(Engine::SceneObject, _carLayout);
    FIELD(Engine::Image, _carGradeImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Text, _carAmountText);
    FIELD(Engine::SceneObject, _carNewLabel);
    // Shown only for a car the player already has, and hidden again once the deal is acquired.
    FIELD(CarLevelSliderView, _carLevelSlider);
    FIELD(CarSurfaceView, _carSurfaceView);

    // Holds the price in whatever form; hidden as a whole when the deal is acquired.
    FIELD(Engine::SceneObject, _costLayout);
    FIELD(Engine::Text, _costText);
    FIELD(Engine::SceneObject, _costAdsLayout);
    FIELD(Engine::SceneObject, _costSoftLayout);
    FIELD(Engine::SceneObject, _costHardLayout);
    FIELD(Engine::SceneObject, _discountLayout);
    FIELD(Engine::Text, _discountText);
    // Goes on and off together with _purchasedMark.
    FIELD(Engine::SceneObject, _lockLayout);
    FIELD(Engine::SceneObject, _purchasedMark);

    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);

    // Null until the first render.
    SocketPtr _socket;
    Engine::Subject<SocketPtr> _onTryPurchaseSubject;
};

// The deals of the day, and how long they stay.
class ShopDailySectionView final : public ShopSectionBase {
public:
    ShopDailySectionView();
    ~ShopDailySectionView() override;

    // Waits for the service to fill the grid, and only then starts the countdown.
    Engine::Task<> RenderAsync(Models::TagType type, Models::List<Models::Product> products,
                               std::string title) override;

private:
    // The countdown is refreshed, and an expiry noticed, about once in this time.
    static constexpr double DefaultInterval = 1.0;  // seconds

    void OnInjectComplete() override;
    void OnCloseTipHandler();
    void OnIntervalLoop();

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _timerText);
    FIELD(Engine::Text, _hintText);
    // Parent of the cells that the service makes.
    FIELD(Engine::SceneObject, _gridTransform);
    FIELD(BubbleHintView, _hintView);
    FIELD(ContextButtonBehaviour, _hintButton);
    TEMPLATE_FIELD(DailyDefaultCell, _cellTemplate);
    // The shop page listens to this service too, to hear when the player can't afford a deal.
    INJECT(Services::IDailyUiService, _dailyUiService);
    INJECT(Services::IDailyService, _dailyService);
    // The clock that the countdown goes by; NextRefreshAt is compared with its time, not with the
    // device's directly.
    INJECT(Services::IVirtualTimeService, _timeService);

    Engine::SubscriptionSlot _tipWatch;  // while the hint is shown
};

}
