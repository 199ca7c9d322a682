/*
 * Decides which store offers a player sees, and creates their views. FetchOffersAsync is the
 * common filter: the render methods, the search for a car's offer and the entry offers all take
 * their products from it. The entry offers are queued by PresentAsync and opened one after
 * another. Offers for viewed cars are kept in the player's OffersIndex with an expiry time,
 * written by UpdateDynamicsAsync and matched to products by car grade. Both features save to that
 * same index, so each carries over the other's part when it writes.
 */
#include "screens/store/default_offers_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/scene/template.h"
#include "framework/ads_service.h"
#include "framework/localization_service.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/store_service.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/store/default_offer_overlay.h"
#include "screens/store/offers_ui_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/store/store_extensions.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// A player without a saved index is treated as having an empty one, so callers need no null check.
OffersIndex IndexOf(const Properties& player) {
    return player.OffersIndex ? *player.OffersIndex : OffersIndex();
}

// Builds the key in lower case: a type printed as "Foo" with the part "title" looks up
// "offers_foo_title".
std::string TextOf(const Lumo::ILocalizationService& texts, OfferType type, const char* part) {
    const std::string key = Engine::Format("offers_{0}_{1}", type, part);
    return texts.GetString(Engine::ToLower(key));
}

}

DefaultOffersService::DefaultOffersService(Lumo::IStoreService& storeService, IOffersUiService& offersUiService,
                                           Lumo::ILocalizationService& localizationService,
                                           Lumo::IAdsService& adsService, Lumo::IUiService& uiService,
                                           Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                           IVirtualTimeService& timeService, Lumo::ILoggerService& loggerService,
                                           Lumo::ISerializeService& serializeService)
    : _storeService(storeService),
      _offersUiService(offersUiService),
      _localizationService(localizationService),
      _adsService(adsService),
      _uiService(uiService),
      _userService(userService),
      _paramsService(paramsService),
      _timeService(timeService),
      _loggerService(loggerService),
      _serializeService(serializeService) {}

// ---- Which offers there are

bool DefaultOffersService::IsEarly() const {
    // Uses the highest cups reached, so losing cups later does not take the offers away.
    return PlayerOf(_userService)->MaxCups < ParamsOf(_paramsService)->Values->Default->AfterRaceAdsCupsValue;
}

// A car without any level in the params counts as Epic.
GradeType DefaultOffersService::AsGrade(std::string_view carId) const {
    const Shared<CarLevel> level = CarExtensions::FindAnyLevel(ParamsOf(_paramsService)->Cars->Levels, carId);
    return level ? level->GradeType : GradeType::Epic;
}

// Works on a copy and saves nothing; expired entries leave the player's data at the next
// UpdateDynamicsAsync. A car whose expiry equals the current time is already gone.
List<DynamicCar> DefaultOffersService::LiveDynamics() const {
    List<DynamicCar> dynamics = IndexOf(*PlayerOf(_userService)).Dynamics;
    std::erase_if(dynamics, [now = _timeService.Current()](const auto& car) { return car->ExpiresAt <= now; });
    return dynamics;
}

// Returns the products in the store's order, filtered and then cut to the number of places. An
// early player gets an empty list before the store is asked, which silences each feature built on
// this method.
Engine::Task<std::vector<IOffersService::ProductPtr>> DefaultOffersService::FetchOffersAsync(DisplayType type) {
    std::vector<ProductPtr> offers;
    if (IsEarly()) co_return offers;
    const std::vector<ProductPtr> products =
        co_await StoreExtensions::ListAsync(_storeService, {TagType::Offer, DisplayTypeExtensions::AsTagType(type)});
    const bool withAds = co_await _adsService.ImplicitEnabledAsync();
    const List<DynamicCar> dynamics = LiveDynamics();
    for (const ProductPtr& product : products) {
        // Products with the Ads tag never appear in the shop, and elsewhere only while implicit
        // ads are enabled.
        if (ProductExtensions::Has(*product, {TagType::Ads}) && (!withAds || type == DisplayType::Shop)) continue;
        if (!ProductExtensions::Has(*product, {TagType::Dynamic})) {
            offers.push_back(product);
            continue;
        }
        // A dynamic product is a pattern for a grade: it is filled with the first live car of that
        // grade and dropped if there is none.
        const auto car = std::ranges::find_if(dynamics, [&](const Shared<DynamicCar>& one) {
            return AsGrade(one->Id) == ProductExtensions::AsGradeType(*product);
        });
        if (car != dynamics.end()) offers.push_back(ProductExtensions::ApplyDynamics(*product, (*car)->Id));
    }
    // Cut after filtering, so a dropped product does not use up a place: of five Left products
    // with one dropped, the first two of the remaining four are kept. Types without a limit of
    // their own keep everything.
    const std::size_t limit = type == DisplayType::Right   ? RightButtonsCount
                              : type == DisplayType::Left  ? LeftButtonsCount
                              : type == DisplayType::Hints ? HintsCount
                                                           : offers.size();
    if (offers.size() > limit) offers.resize(limit);
    co_return offers;
}

// ---- Showing them

Engine::Task<Engine::Ref<IOffersView>> DefaultOffersService::CreateViewAsync(ProductPtr product, DisplayType type,
                                                                             Engine::Ref<Engine::SceneObject> parent) {
    // Left and Right places use the button look, the others the cell look. A missing template
    // throws here, naming the offer type, before anything is copied.
    const OfferType look = ProductExtensions::OfferType(*product);
    const bool isButton = type == DisplayType::Right || type == DisplayType::Left;
    const Engine::Template* source =
        isButton ? co_await _offersUiService.ButtonAsync(look) : co_await _offersUiService.CellAsync(look);
    if (!source) throw Engine::InvalidOperationException("Offers have no look for " + Engine::EnumText(look) + ".");
    const Engine::Ref<IOffersView> view = Engine::Copy<IOffersView>(source, parent.Pointer());
    // Awaited before returning, so callers receive a view that is already filled.
    co_await view->RenderAsync(product, type);
    co_return view;
}

// Creates the views one at a time, which keeps them in the order of the offers under the parent.
// The parent is not cleared first; that is left to the caller.
Engine::Task<std::vector<Engine::Ref<IOffersView>>> DefaultOffersService::RenderAsync(
    Engine::Ref<Engine::SceneObject> parent, DisplayType type) {
    std::vector<Engine::Ref<IOffersView>> views;
    for (const ProductPtr& product : co_await FetchOffersAsync(type))
        views.push_back(co_await CreateViewAsync(product, type, parent));
    co_return views;
}

// Returns a view of the first offer that contains the given car, or an empty reference if there is
// none. The view is created without a parent, so the caller has to place it.
Engine::Task<Engine::Ref<IOffersView>> DefaultOffersService::FetchDynamicAsync(Shared<Car> displayedCar) {
    for (const ProductPtr& product : co_await FetchOffersAsync(DisplayType::Dynamic)) {
        const std::vector<std::string> cars = ProductExtensions::AsSatchel(*product).Cars;
        if (std::ranges::find(cars, displayedCar->Id) != cars.end())
            co_return co_await CreateViewAsync(product, DisplayType::Dynamic, {});
    }
    co_return Engine::Ref<IOffersView>();
}

// Needs no waiting; it is a coroutine to fit the interface, as is NotesAsync.
Engine::Ready<std::string> DefaultOffersService::TitleAsync(OfferType type) {
    co_return TextOf(_localizationService, type, "title");
}

Engine::Ready<std::string> DefaultOffersService::NotesAsync(OfferType type) {
    co_return TextOf(_localizationService, type, "notes");
}

// ---- The offers that greet the player in the hub

Engine::Task<> DefaultOffersService::PresentAsync(DisplayType type, std::function<void(ProductPtr)> onPurchase) {
    if (type != DisplayType::Entry) co_return;
    // A player whose entry offers are still locked gets none while implicit ads are enabled.
    // Without such ads the lock does not matter.
    if (!PlayerOf(_userService)->EntryOffersUnlocked && co_await _adsService.ImplicitEnabledAsync()) co_return;
    std::vector<ProductPtr> offers = co_await FetchOffersAsync(type);
    // Cut before the shuffle, so the store's order decides which three are shown and chance
    // decides only their sequence.
    if (offers.size() > MaxEntryOffers) offers.resize(MaxEntryOffers);

    // Read after the waits above, so the update starts from the player's current properties.
    const Shared<Properties> player = PlayerOf(_userService);
    OffersIndex index = IndexOf(*player);
    const Engine::DateTime now = _timeService.Current();
    const auto pause = Engine::Duration::FromHours(ParamsOf(_paramsService)->Values->Default->EntryOffersDelayHours);
    // With a delay of 24 hours, exactly 24 hours since the last time is still too soon. An empty
    // list also returns here, before the time is saved, so it does not use up the pause.
    if (offers.empty() || now - index.LastEntryAt <= pause) co_return;
    // Saved before the first overlay opens, so the pause counts from this moment even if the
    // player leaves at once.
    index.LastEntryAt = now;
    co_await _userService.UpdateAsync(Properties::Builder(player).OffersIndex(Share(index)).Build());
    const std::vector<ProductPtr> shuffled = Utils::EnumerableExtensions::Shuffle(offers).ToList();
    // Replaces whatever an earlier round left in the queue.
    _entryQueue.assign(shuffled.begin(), shuffled.end());
    Engine::Start(TryPresentNextEntry(std::move(onPurchase)));
}

// Opens the front offer and subscribes itself to that overlay's closing, which forms a chain that
// ends when the queue is empty. The product is taken off the queue before the wait, so it cannot
// be presented twice.
Engine::Task<> DefaultOffersService::TryPresentNextEntry(std::function<void(ProductPtr)> onPurchase) {
    if (_entryQueue.empty()) co_return;
    const ProductPtr product = _entryQueue.front();
    _entryQueue.pop_front();
    const auto overlay = co_await _uiService.OpenOverlayAsync<Ui::DefaultOfferOverlay>(
        Share(DefaultOfferContext{product, DisplayType::Entry}));
    overlay->PurchaseListener().Subscribe([this, onPurchase](const ProductPtr& bought) {
        _entryQueue.clear();
        // The callback may be empty, and is therefore tested.
        if (onPurchase) onPurchase(bought);
    });
    overlay->CloseListener().Subscribe([this, onPurchase] { return TryPresentNextEntry(onPurchase); });
}

// With tryForceUnlock the params have to allow it; without it the unlock is unconditional. A
// player already unlocked causes no write.
Engine::Ready<> DefaultOffersService::UnlockEntryOffersAsync(bool tryForceUnlock) {
    const Shared<Properties> player = PlayerOf(_userService);
    if (player->EntryOffersUnlocked) co_return;
    if (tryForceUnlock && !ParamsOf(_paramsService)->Values->Default->EntryOffersForceUnlock) co_return;
    co_await _userService.UpdateAsync(Properties::Builder(player).EntryOffersUnlocked(true).Build());
}

// ---- Offers for cars that the player has looked at

Engine::Task<> DefaultOffersService::UpdateDynamicsAsync(Shared<Car> viewedCar) {
    if (IsEarly()) co_return;
    const GradeType grade = AsGrade(viewedCar->Id);
    // A grade other than Epic or Legendary gets limit 0: the store is not asked, the product list
    // stays empty and no car is added.
    const int limit = grade == GradeType::Epic        ? MaxEpicDynamics
                      : grade == GradeType::Legendary ? MaxLegendaryDynamics
                                                      : 0;
    List<ProductPtr::element_type> products;
    if (limit > 0) products = co_await StoreExtensions::ListAsync(_storeService, {TagType::Offer, TagType::Dynamic});

    List<DynamicCar> dynamics = LiveDynamics();
    _loggerService.Info("[Offers]: Current dynamics: " + _serializeService.AsStringUnsafe(dynamics));
    const auto product = std::ranges::find_if(
        products, [&](const ProductPtr& one) { return ProductExtensions::AsGradeType(*one) == grade; });
    // Counts live cars of the same grade only. With one already live, a Legendary car still fits
    // (1 < 2) and an Epic one does not (1 < 1).
    const auto present =
        std::ranges::count_if(dynamics, [&](const Shared<DynamicCar>& car) { return AsGrade(car->Id) == grade; });
    if (product != products.end() && present < limit)
        dynamics.push_back(Share(
            DynamicCar{viewedCar->Id, _timeService.Current() + ProductExtensions::TimeLeft(**product, _userService)}));

    // Takes LastEntryAt from the current index, since the update replaces the whole index and
    // would otherwise reset the pause of the entry offers.
    const Shared<Properties> player = PlayerOf(_userService);
    co_await _userService.UpdateAsync(
        Properties::Builder(player).OffersIndex(Share(OffersIndex{IndexOf(*player).LastEntryAt, dynamics})).Build());
    _loggerService.Info("[Offers]: Updated dynamics: " + _serializeService.AsStringUnsafe(dynamics));
}

}
