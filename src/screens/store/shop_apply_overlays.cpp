/*
 * Renders the dialogs that confirm a purchase and reports the player's answer as events. Each
 * RenderAsync stores its arguments first, which tells listeners that the needed currencies may
 * have changed, then fills the widgets and calls Bind last. Bind compares the price with the
 * player's balance and makes the button either announce the purchase and close, or announce how
 * much is missing. The queries for needed currencies read the stored arguments, so they answer
 * correctly while pictures are still loading.
 */
#include "screens/store/shop_apply_overlays.h"

#include "common/amount_color.h"
#include "common/assets_service.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/garage/car_level_up_overlay.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopApplyBoxOverlay)
BEHAVIOUR(ShopApplyCarOverlay)
BEHAVIOUR(ShopApplyPurchaseOverlay)

using namespace Models;
using Engine::Task;

// ---- In common

template <class TArgs>
void ShopApplyOverlay<TArgs>::ShowOver() {
    // Changes the title and blocks the button, but does not close the dialog.
    _titleText->SetText(this->Context().Localization().GetString("shop_confirm_over"));
    _applyButton->SetInteractable(false);
}

template <class TArgs>
void ShopApplyOverlay<TArgs>::KeepArgs(Shared<TArgs> args) {
    // Stored before the event, because listeners who then ask for the needed currencies are
    // answered from these arguments.
    _lastRenderArgs = std::move(args);
    _onRenderSubject.Emit({});
}

template <class TArgs>
void ShopApplyOverlay<TArgs>::Bind(Models::Collectable price, Engine::Text& priceText, ProductPtr product) {
    // With a price of 100 and 70 in hand, 30 are missing; with 120 in hand the result is -20,
    // which counts as enough.
    const int missing = price.Amount - PlayerOf(this->Context().User())->Collectables.Safe(price.Type);
    if (price.Amount > 0 && missing > 0) {
        priceText.SetColor(AmountColor(false));
        _missingLayout->SetActive(true);
        // The amount is captured by value, so each tap reports the shortage found at binding, even
        // if the balance has changed since. The dialog stays open.
        _applyButton->ClickListener().Subscribe(
            *this, [this, missing] { _onNotEnoughSubject.Emit(Share(NotEnoughContext{missing})); });
    } else {
        _applyButton->ClickListener().Subscribe(*this, [this, product]() -> Task<> {
            // Only the first tap gets through, so another one while the dialog is closing does not
            // emit a second purchase.
            if (!_confirmed.Begin()) co_return;
            // Emitted before the close is awaited, so the seller need not wait for the dialog to
            // go.
            _onPurchaseSubject.Emit(product);
            co_await this->CloseAsync();
        });
    }
    _applyButton->SetInteractable(true);
}

// Whoever sells deals tells their dialogs.
template class ShopApplyOverlay<ShopApplyBoxContext>;
// The members are defined in this source, so a dialog with a new context type needs an
// instantiation here as well, or it will not link.
template class ShopApplyOverlay<ShopApplyCarContext>;
template class ShopApplyOverlay<ShopApplyPurchaseContext>;

// ---- A box

CollectableType ShopApplyBoxOverlay::Collectable() const {
    return _lastRenderArgs ? _lastRenderArgs->Collectable.Type : CollectableType::None;
}

Task<> ShopApplyBoxOverlay::RenderAsync(Shared<ShopApplyBoxContext> args) {
    KeepArgs(args);
    co_await _titleView->RenderAsync(args->Box);
    _rewardView->Render(args->Box);
    _priceText->SetText(std::to_string(args->Collectable.Amount));
    _collectableIcon->SetSprite(co_await _assetsService->CollectableIconAsync(args->Collectable.Type));
    Bind(args->Collectable, *_priceText, args->Product);
}

// ---- Cards of a car

CollectableType ShopApplyCarOverlay::Collectable() const {
    return _lastRenderArgs ? _lastRenderArgs->Collectable.Type : CollectableType::None;
}

void ShopApplyCarOverlay::OnInjectComplete() {
    _infoButton->ClickListener().Subscribe(*this, &ShopApplyCarOverlay::OpenLockedLevelUpOverlay);
}

Task<> ShopApplyCarOverlay::RenderAsync(Shared<ShopApplyCarContext> args) {
    KeepArgs(args);
    const Shared<Car> car = args->Car;
    _priceLabel->SetText(std::to_string(args->Collectable.Amount));
    // Any type other than these two leaves both icons hidden.
    _currencyCashIcon->SetActive(args->Collectable.Type == CollectableType::Soft);
    _currencyGemsIcon->SetActive(args->Collectable.Type == CollectableType::Hard);
    // The label for a new car and the level slider exclude each other, and the slider is rendered
    // only for a car that is owned.
    _carNewLabel->SetActive(!args->Exists);
    _carLevelSlider->Object().SetActive(args->Exists);
    if (args->Exists) _carLevelSlider->Render(car, {.WithFullProgress = true});
    _carSurfaceView->Render(car);
    _carAmountText->SetText(Engine::Format("x{0}", args->Amount));
    _carTitleText->SetText(co_await _carService->TitleAsync(car));
    _carGradeImage->SetSprite(co_await _assetsService->GradeCardShineAsync(co_await _carService->GradeAsync(car)));
    _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
    // The context of a car has no product, so the purchase event carries null.
    Bind(args->Collectable, *_priceLabel, nullptr);
}

Task<> ShopApplyCarOverlay::OpenLockedLevelUpOverlay() {
    // Before the first render there is no car to open the overlay for.
    if (!_lastRenderArgs) co_return;
    // The second value is the reverse of Exists: true for a car that the player does not own yet.
    co_await Context().Ui().OpenOverlayAsync<CarLevelUpOverlay>(
        Share(CarLevelUpContext{_lastRenderArgs->Car, !_lastRenderArgs->Exists, true}));
}

// ---- Anything else

std::vector<CollectableType> ShopApplyPurchaseOverlay::GetCollectables() const {
    if (!_lastRenderArgs) return {CollectableType::None};
    // Only Soft is told apart here; a socket with any other price type answers Hard.
    if (const Shared<DailySocket>& socket = _lastRenderArgs->Socket)
        return {socket->PriceType == PriceType::Soft ? CollectableType::Soft : CollectableType::Hard};
    std::vector<CollectableType> types;
    if (_lastRenderArgs->Product)
        for (const Requirement& requirement : _lastRenderArgs->Product->Requirements) {
            if (requirement.Type == RequirementType::HardValue) types.push_back(CollectableType::Hard);
            if (requirement.Type == RequirementType::SoftValue) types.push_back(CollectableType::Soft);
        }
    // Follows the order of the requirements and keeps repeats. A product that asks for neither
    // currency gives an empty list, unlike the None before the first render.
    return types;
}

Task<> ShopApplyPurchaseOverlay::RenderAsync(Shared<ShopApplyPurchaseContext> args) {
    KeepArgs(args);
    Models::Collectable preview, price;
    bool isForAd = false;
    if (const ProductPtr& product = args->Product) {
        const CompositeCollectable contents = ProductExtensions::AsSatchel(*product).Collectables;
        // Only the first collectable is previewed, and a product without any keeps the default
        // preview.
        if (!contents.Empty()) preview = *contents.begin();
        price = SubtractExtensions::AsPrimary(ProductExtensions::AsSubtract(*product));
        // One requirement for ads is enough to turn the whole dialog into its ad form: button
        // title, price text and icon.
        isForAd = Lumo::ProductExtensions::FindRequirement(*product, RequirementType::Ads) != nullptr;
    } else if (args->Socket) {
        // A reward without a collectable, or a socket without a price, falls back to a default
        // value instead of reading an empty optional.
        preview = args->Socket->Reward->Collectable.value_or(Models::Collectable());
        price = DailyExtensions::AsPriceCollectableOrDefault(*args->Socket).value_or(Models::Collectable());
    }
    const Lumo::ILocalizationService& texts = Context().Localization();
    if (isForAd) _purchaseButtonTitle->SetText(texts.GetString("shop_confirm_button_ads"));
    // An ad offer shows a word in place of the amount.
    _priceLabel->SetText(isForAd ? texts.GetString("ad") : std::to_string(price.Amount));
    _amountText->SetText(Engine::Format("x{0}", preview.Amount));

    using enum CollectableType;
    // Sets each picture on or off rather than only turning one on, so a second render leaves no
    // old picture behind. The types below all differ, so at most one is shown.
    const auto show = [&](Engine::SceneObject& picture, CollectableType type) {
        picture.SetActive(preview.Type == type);
    };
    show(_previewCash->Object(), Soft);
    show(_previewGems->Object(), Hard);
    show(_previewTickets->Object(), Tickets);
    show(_previewNitro->Object(), Nitro);
    show(*_previewSimpleDice, SimpleDice);
    show(*_previewMagicDice, MagicDice);
    show(*_previewSimpleDumbbell, SimpleDumbbell);
    show(*_previewGoldenDumbbell, GoldenDumbbell);
    show(*_previewKeys, Keys);
    show(*_previewFlags, Flags);
    // A socket has no product to take an icon index from, so its pictures keep the sprites they
    // have.
    if (args->Product) {
        // The picture of its card in the shop.
        const auto pack = co_await _assetsService->IndexedCollectableIconAsync(
            preview.Type, ProductExtensions::IconIndex(*args->Product));
        // All four get the same sprite, though at most one of them is visible, which saves
        // choosing by type again. The other previews are plain scene objects and take no sprite.
        for (Engine::Image* picture : {&*_previewCash, &*_previewGems, &*_previewTickets, &*_previewNitro})
            picture->SetSprite(pack);
    }
    _currencyCashIcon->SetActive(price.Type == Soft);
    _currencyGemsIcon->SetActive(price.Type == Hard);
    _adIcon->SetActive(isForAd);
    // Comes after the awaited sprite, so the button is armed only once the dialog is filled. For a
    // socket the product is null.
    Bind(price, *_priceLabel, args->Product);
}

}
