#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/box.h"
#include "model/daily.h"
#include "model/offers.h"
#include "screens/parts/box_reward_view.h"
#include "screens/parts/box_title_view.h"
#include "screens/parts/car_level_slider_view.h"
#include "screens/parts/car_surface_view.h"

// What the player confirms before coins or gems are spent. These screens buy nothing: whoever opened them does.
namespace Tavren::Models {

struct ShopApplyBoxContext {
    Models::Collectable Collectable;  // the price
    Shared<Models::Box> Box;
    Shared<Models::Product> Product;  // null: a deal of the day
};

struct ShopApplyCarContext {
    Models::Collectable Collectable;  // the price
    Shared<Models::Car> Car;
    bool Exists = false;  // the player owns it
    int Amount = 0;       // cards
};

// One of the two.
struct ShopApplyPurchaseContext {
    Shared<Models::Product> Product;
    Shared<DailySocket> Socket;
};

}

namespace Tavren::Ui {

// What they have in common: a price, and a button that tells of a purchase or of what is missing.
template <class TArgs>
class ShopApplyOverlay : public Services::BaseOverlay<TArgs>, public Services::ICollectablesNeeds {
public:
    using ProductPtr = Models::Shared<Models::Product>;

    Engine::Stream<Models::Shared<Models::NotEnoughContext>>& NotEnoughListener() { return _onNotEnoughSubject; }
    Engine::Stream<ProductPtr>& PurchaseListener() { return _onPurchaseSubject; }  // null: a deal of the day
    Engine::Stream<Engine::Unit>& RenderListener() { return _onRenderSubject; }
    Engine::Stream<Engine::Unit>* NeedsChangedListener() override { return &_onRenderSubject; }
    void ShowOver();  // too late for this deal

protected:
    void KeepArgs(Models::Shared<TArgs> args);
    // From now on it can be bought. The template has the button off: it would repeat earlier taps to who listens now.
    void Bind(Models::Collectable price, Engine::Text& priceText, ProductPtr product);

    FIELD(Engine::Text, _titleText);
    FIELD(ContextButtonBehaviour, _applyButton);
    FIELD(Engine::SceneObject, _missingLayout);  // light behind a red price

    Models::Shared<TArgs> _lastRenderArgs;

private:
    Engine::Once _confirmed;
    Engine::Subject<Models::Shared<Models::NotEnoughContext>> _onNotEnoughSubject;
    Engine::Subject<ProductPtr> _onPurchaseSubject;
    Engine::Subject<Engine::Unit> _onRenderSubject;
};

class ShopApplyBoxOverlay final : public ShopApplyOverlay<Models::ShopApplyBoxContext> {
public:
    Models::CollectableType Collectable() const;  // none before the first render
    std::vector<Models::CollectableType> NeededCollectables() const override { return {Collectable()}; }
    Engine::Task<> RenderAsync(Models::Shared<Models::ShopApplyBoxContext> args) override;

private:
    FIELD(BoxTitleView, _titleView);
    FIELD(BoxRewardView, _rewardView);
    FIELD(Engine::Text, _priceText);
    FIELD(Engine::Image, _collectableIcon);
    INJECT(Services::IAssetsService, _assetsService);
};

class ShopApplyCarOverlay final : public ShopApplyOverlay<Models::ShopApplyCarContext> {
public:
    Models::CollectableType Collectable() const;
    std::vector<Models::CollectableType> NeededCollectables() const override { return {Collectable()}; }
    Engine::Task<> RenderAsync(Models::Shared<Models::ShopApplyCarContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OpenLockedLevelUpOverlay();

    FIELD(Engine::Text, _carTitleText);
    FIELD(Engine::Text, _priceLabel);
    FIELD(Engine::SceneObject, _currencyCashIcon);
    FIELD(Engine::SceneObject, _currencyGemsIcon);
    FIELD(Engine::SceneObject, _carNewLabel);
    FIELD(CarLevelSliderView, _carLevelSlider);
    FIELD(CarSurfaceView, _carSurfaceView);
    FIELD(Engine::Image, _carGradeImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Text, _carAmountText);
    FIELD(ContextButtonBehaviour, _infoButton);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);
};

class ShopApplyPurchaseOverlay final : public ShopApplyOverlay<Models::ShopApplyPurchaseContext> {
public:
    std::vector<Models::CollectableType> GetCollectables() const;
    std::vector<Models::CollectableType> NeededCollectables() const override { return GetCollectables(); }
    Engine::Task<> RenderAsync(Models::Shared<Models::ShopApplyPurchaseContext> args) override;

private:
    FIELD(Engine::Text, _priceLabel);
    FIELD(Engine::Text, _purchaseButtonTitle);
    FIELD(Engine::Text, _amountText);
    FIELD(Engine::Image, _previewCash);
    FIELD(Engine::Image, _previewGems);
    FIELD(Engine::Image, _previewTickets);
    FIELD(Engine::Image, _previewNitro);
    FIELD(Engine::SceneObject, _previewSimpleDice);
    FIELD(Engine::SceneObject, _previewMagicDice);
    FIELD(Engine::SceneObject, _previewSimpleDumbbell);
    FIELD(Engine::SceneObject, _previewGoldenDumbbell);
    FIELD(Engine::SceneObject, _previewKeys);
    FIELD(Engine::SceneObject, _previewFlags);
    FIELD(Engine::SceneObject, _currencyCashIcon);
    FIELD(Engine::SceneObject, _currencyGemsIcon);
    FIELD(Engine::SceneObject, _adIcon);
    INJECT(Services::IAssetsService, _assetsService);
};

}
