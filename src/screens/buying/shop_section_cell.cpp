/*
 * Draws one shop product as a tappable cell and decides whether it can be bought now. RenderAsync
 * keeps the product, then fills texts and pictures, then labels, then the price or the lock.
 * RenderRequirements also runs apart from that, on enabling and when an awaited advertisement
 * turns up. A single interval serves both kinds of waiting, the countdown of a locked product and
 * the polling for an advertisement, and lasts no longer than the cell stays enabled. Taps and
 * expiry only emit the product; buying is up to the listeners.
 */
#include "screens/buying/shop_section_cell.h"

#include <algorithm>

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/localization_service.h"
#include "model/analytics_events.h"
#include "model/box.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/boxes_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopSectionCell)

using namespace Models;
using Lumo::ValuesExtensions::As;

namespace {
// A rate of 0.25 gives 25; the cast drops the rest of a fraction.
int PercentOf(const Feature& feature) {
    return int(As<float>(feature) * 100.0f);
}
}

void ShopSectionCell::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ClickListener().Subscribe(*this, [this] {
        // The product is read at the tap, so a cell that was rendered again sells what it shows
        // now.
        if (_product && !_isLocked) _onPurchaseSubject.Emit(_product);
    });
}

// The interval ends when the cell is disabled, so enabling starts the state over: a lock may have
// run out or an advertisement arrived meanwhile. Before the first render there is no product to
// show.
void ShopSectionCell::OnEnable() {
    if (_product) RenderRequirements();
}

Engine::Task<> ShopSectionCell::RenderAsync(ProductPtr product, bool renderTopFeature) {
    _product = std::move(product);
    co_await RenderImplAsync();
    RenderFeatures(renderTopFeature);
    RenderRequirements();
}

// ---- What it contains

Engine::Task<> ShopSectionCell::RenderImplAsync() {
    // Texts come first, because the box branch at the end replaces the title they set.
    co_await RenderTexts();

    const auto has = [this](std::initializer_list<TagType> tags) { return ProductExtensions::Has(*_product, tags); };
    const bool isSoft = has({TagType::Soft}), isHard = has({TagType::Hard}), isNitro = has({TagType::Nitro});
    const bool isTicket = has({TagType::Tickets}), isKeys = has({TagType::Keys}), isBox = has({TagType::Boxes});
    const bool isSimpleDice = has({TagType::Dice}), isMagicDice = has({TagType::Dice, TagType::Extra});
    const bool isNoAds = has({TagType::Ads}), isDoubleNoAds = has({TagType::Ads, TagType::Extra});
    _softImage->Object().SetActive(isSoft);
    _hardImage->Object().SetActive(isHard);
    _nitroImage->Object().SetActive(isNitro);
    _ticketImage->Object().SetActive(isTicket);
    _simpleDiceImage->Object().SetActive(isSimpleDice);
    _magicDiceImage->Object().SetActive(isMagicDice);
    _keysImage->Object().SetActive(isKeys);
    _boxLayout->SetActive(isBox);
    // A product tagged Ads and Extra passes both checks, so the plain layout has to exclude it.
    _noAdsSimpleLayout->SetActive(isNoAds && !isDoubleNoAds);
    _noAdsDoubleLayout->SetActive(isDoubleNoAds);

    // Each colour requires that the ones before it failed, so exactly one ground is on. Nitro
    // together with gems is blue; coins alone are green.
    const bool isBlue = isNitro || isSimpleDice, isYellow = !isBlue && (isNoAds || isBox || isTicket);
    const bool isPurple = !isBlue && !isYellow && (isHard || isKeys);
    _blueLayout->SetActive(isBlue);
    _yellowLayout->SetActive(isYellow);
    _purpleLayout->SetActive(isPurple);
    _greenLayout->SetActive(!isBlue && !isYellow && !isPurple);

    const int index = ProductExtensions::IconIndex(*_product);
    using enum CollectableType;
    if (isSoft) _softImage->SetSprite(co_await _assetsService->IndexedCollectableIconAsync(Soft, index));
    if (isHard) _hardImage->SetSprite(co_await _assetsService->IndexedCollectableIconAsync(Hard, index));
    if (isNitro) _nitroImage->SetSprite(co_await _assetsService->IndexedCollectableIconAsync(Nitro, index));
    if (isTicket) _ticketImage->SetSprite(co_await _assetsService->IndexedCollectableIconAsync(Tickets, index));
    const std::vector<std::string> boxes = ProductExtensions::AsSatchel(*_product).Boxes;
    // Only the first box gives the picture. Without one, or when it isn't found, the title from
    // RenderTexts stays.
    if (!isBox || boxes.empty()) co_return;
    const Shared<Box> box = co_await _boxesService->FindAsync(boxes.front());
    if (!box) co_return;
    _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
    // One that is sold twice is told apart by the product's own title.
    const Lumo::ILocalizationService& texts = Context().Localization();
    // The box's name is the fallback for a product without a title text; the check is for cells
    // that have no title field.
    if (_titleText)
        _titleText->SetText(
            texts.GetString(_product->ProductId + ".title", Services::LnExtensions::BoxTitle(texts, box->Type)));
}

// Lists what comes with the gems, which are left out as they are the title already. Two tickets
// and a box become "2 tickets, " and the box's title.
Engine::Task<std::string> ShopSectionCell::ExtrasAsync() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const Satchel satchel = ProductExtensions::AsSatchel(*_product);
    std::string extras;
    const auto add = [&extras](const std::string& extra) { extras += (extras.empty() ? "" : ", ") + extra; };
    for (const Collectable& one : satchel.Collectables)
        if (one.Type != CollectableType::Hard)
            add(Engine::Format("{0} {1}", one.Amount,
                               Engine::ToLower(Services::LnExtensions::CollectableTitle(texts, one.Type))));
    for (const std::string& boxId : satchel.Boxes)
        add(Services::LnExtensions::BoxTitle(texts, (co_await _boxesService->FindAsync(boxId))->Type));
    co_return extras;
}

Engine::Task<> ShopSectionCell::RenderTexts() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const CompositeCollectable contents = ProductExtensions::AsSatchel(*_product).Collectables;
    std::string title = texts.GetString(_product->ProductId + ".title", "");
    std::string notes = texts.GetString(_product->ProductId + ".notes", "");
    // Ads with Extra has to be asked before Ads alone, which would match it too. Gems go before
    // coins for a similar reason: a product with both has the gems as its title and the coins
    // among the extras.
    if (ProductExtensions::Has(*_product, {TagType::Ads, TagType::Extra})) {
        title = texts.GetString("shop_noAds.double");
        _noAdsAmountText->SetText(std::to_string(contents.Safe(CollectableType::Soft)));
    } else if (ProductExtensions::Has(*_product, {TagType::Ads})) {
        title = texts.GetString("shop_noAds.title");
        notes = texts.GetString("shop_noAds.notes");
    } else if (ProductExtensions::Has(*_product, {TagType::Hard})) {
        title = std::to_string(contents.Safe(CollectableType::Hard));
        notes = co_await ExtrasAsync();
    } else if (ProductExtensions::Has(*_product, {TagType::Soft})) {
        title = std::to_string(contents.Safe(CollectableType::Soft));
    } else if (!contents.Empty()) {
        // Whatever is left shows the amount of its first kind, so five tickets read "x5"; with no
        // collectables the product's own title stands.
        title = Engine::Format("x{0}", contents.begin()->Amount);
    }
    if (_titleText) _titleText->SetText(title);
    if (_notesText) _notesText->SetText(notes);
    if (_notesLayout) _notesLayout->SetActive(!notes.empty());
}

// ---- Its labels

void ShopSectionCell::RenderFeatures(bool renderTopFeature) {
    // Switched off first, since the cell may still carry labels from an earlier product.
    _topLabelLayout->SetActive(false);
    _bottomLabelLayout->SetActive(false);
    // A product with a rollback time gets no labels at all.
    if (Lumo::ProductExtensions::Rollback(*_product) != Engine::Duration()) return;
    const Lumo::ILocalizationService& texts = Context().Localization();
    const auto showTop = [&](const char* key) {
        // The flag silences the top label only; the bottom one is shown either way.
        if (!renderTopFeature) return;
        _topLabelLayout->SetActive(true);
        _topLabelText->SetText(Engine::ToUpper(texts.GetString(key)));
    };
    const auto showBottom = [&](const char* form, const Feature& feature, const char* suffix) {
        _bottomLabelLayout->SetActive(true);
        _bottomLabelText->SetText(Engine::Format(form, PercentOf(feature), texts.GetString(suffix)));
    };
    // Features are taken in order, so of two for the same label the later one stays.
    for (const Feature& feature : _product->Features) {
        switch (feature.Type) {
            case FeatureType::MostPopular:
                showTop("shop_most_popular");
                break;
            case FeatureType::BestOffer:
                showTop("shop_best_value");
                break;
            case FeatureType::LimitedOffer:
                showTop("shop_limited_offer");
                break;
            case FeatureType::ProfitRate:
                showBottom("+{0}% {1}", feature, "stop_profit_suffix");
                break;
            case FeatureType::DiscountRate:
                showBottom("-{0}% {1}", feature, "stop_discount_suffix");
                break;
            case FeatureType::CustomValue:
                break;
        }
    }
}

// ---- Its price, or why it can't be bought now

void ShopSectionCell::RenderRequirements() {
    // Everything is reset before the checks, because this runs again on a cell that may be locked
    // or show another price.
    _isLocked = false;
    _lockLayout->SetActive(false);
    _costLayout->SetActive(true);
    _costText->SetText("");
    _softCostLayout->SetActive(false);
    _hardCostLayout->SetActive(false);
    _adsCostLayout->SetActive(false);
    if (_product->Requirements.empty()) return;
    const Engine::Duration locked =
        ProductExtensions::NextAvailableIn(*_product, PlayerOf(Context().User())->Purchases);
    // Waiting outweighs the price: a locked product shows the time left and none of its costs.
    if (locked != Engine::Duration()) {
        Lock(true);
        _timerText->SetText(_timeService->ExtendedFormat(locked));
        _interval = Engine::Every(DefaultInterval, [this] { OnIntervalLoop(); }).Until(EnabledLife());
        return;
    }
    for (const Requirement& requirement : _product->Requirements) {
        switch (requirement.Type) {
            case RequirementType::HardValue:
                _costText->SetText(requirement.Value);
                _hardCostLayout->SetActive(true);
                break;
            case RequirementType::SoftValue:
                _costText->SetText(requirement.Value);
                _softCostLayout->SetActive(true);
                break;
            case RequirementType::Consumable:
            case RequirementType::NonConsumable:
                _costText->SetText(Lumo::ProductExtensions::NativePriceText(*_product));
                break;
            case RequirementType::Ads:
                RenderAdvertisement();
                break;
            case RequirementType::Free:
                _costText->SetText(Context().Localization().GetString("free"));
                break;
            default:
                break;
        }
    }
}

// The product must have an Ads requirement, as the search's result is dereferenced. Its value
// names the placement; an empty one falls back to "ad_rewarded_default".
Services::DefaultReward ShopSectionCell::Placement() const {
    const std::string& name = Lumo::ProductExtensions::FindRequirement(*_product, RequirementType::Ads)->Value;
    return Services::DefaultReward(name.empty() ? "ad_rewarded_default" : name);
}

void ShopSectionCell::RenderAdvertisement() {
    _costText->SetText(Context().Localization().GetString("get"));
    _adsCostLayout->SetActive(true);
    if (Context().Ads().Available(Placement())) {
        Context().Analytics().Event(Services::RewardedOffer(Placement()));
    } else {
        // Locked without a timer, since there is no time to count down to; the interval asks until
        // an advertisement is available.
        Lock(false);
        _interval = Engine::Every(DefaultInterval, [this] { AwaitAdvertisement(); }).Until(EnabledLife());
    }
}

void ShopSectionCell::AwaitAdvertisement() {
    if (!Context().Ads().Available(Placement())) return;
    // Cleared before rendering, which may set an interval of its own that must not be stopped
    // here.
    _interval.Clear();
    RenderRequirements();
}

void ShopSectionCell::Lock(bool hasTimer) {
    _isLocked = true;
    _costLayout->SetActive(false);
    _lockLayout->SetActive(true);
    _timerLayout->SetActive(hasTimer);
}

void ShopSectionCell::OnIntervalLoop() {
    const Engine::Duration left = ProductExtensions::NextAvailableIn(*_product, PlayerOf(Context().User())->Purchases);
    _timerText->SetText(_timeService->ExtendedFormat(left));
    if (left != Engine::Duration()) return;
    _interval.Clear();
    // The cell stays locked after this until it is rendered or enabled again.
    _onExpireSubject.Emit(_product);
}

}
