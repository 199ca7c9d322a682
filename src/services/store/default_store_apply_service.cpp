/*
 * Turns purchases recorded as owed into goods. ApplyAsync serves a waiting buyer: it claims the
 * owed entry, has an advertisement watched if that is the price, lets GrantAsync change the player
 * and ShowAsync present the result. OnUnclaimed grants without these screens, and OnStoreAvailable
 * passes it the owed entries that have a receipt and drops the others. Both ways meet in
 * GrantAsync, which clears the owed mark in the same update that gives the goods and takes the
 * price, so a second attempt finds nothing to grant. A purchase is confirmed only after the
 * player's data was persisted.
 */
#include "services/store/default_store_apply_service.h"

#include <algorithm>

#include "base/buffered_storage_service.h"
#include "common/collectables_service.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/logger_service.h"
#include "framework/store_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/find_by.h"
#include "model/offers.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/store/filters.h"
#include "services/store/paid_purchases.h"
#include "services/store/store_ui_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// An offer for a car is for the one that was shown with it. When that isn't known any more, because the game has ended
// since, it is another one of the same grade, rather one that the player has.
Shared<Product> WithCar(Shared<Product> product, const Properties& player, const ParamsWrapper& params) {
    const std::vector<SpecialType> specials = ProductExtensions::AsSatchel(*product).Specials;
    if (std::ranges::find(specials, SpecialType::DynamicCar) == specials.end()) return product;
    // The order is the preference: cars on offer, then owned ones, then all in the table of
    // levels. The first one of the right grade wins.
    std::vector<std::string> candidates;
    const auto add = [&](const auto& list) {
        std::ranges::transform(list, std::back_inserter(candidates), [](const auto& one) { return one->Id; });
    };
    if (player.OffersIndex) add(player.OffersIndex->Dynamics);
    add(player.Cars);
    add(params.Cars->Levels);
    const GradeType grade = ProductExtensions::AsGradeType(*product);
    for (const std::string& carId : candidates) {
        // A candidate without any entry in the table has no known grade and is passed over.
        const Shared<CarLevel> level = CarExtensions::FindAnyLevel(params.Cars->Levels, carId);
        if (level && level->GradeType == grade) return ProductExtensions::ApplyDynamics(*product, carId);
    }
    throw Engine::InvalidOperationException("There is no car for " + product->ProductId + ".");
}

// Its record may have been replaced since: a clock that is put right mends the date in it.
bool IsSame(const Purchase& one, const Purchase& other) {
    const auto transaction = [](const Purchase& purchase) {
        return purchase.Receipt ? purchase.Receipt->TransactionId : std::string();
    };
    // The owed mark is a part of the comparison: once an entry is granted, the owed purchase that
    // someone still holds matches it no more.
    return one.ProductId == other.ProductId && one.IsOwed == other.IsOwed && transaction(one) == transaction(other);
}

// Gives an iterator into the caller's own list, or its end, so the list must stay in place while
// the result is used.
auto FindSame(auto& purchases, const Purchase& purchase) {
    return std::ranges::find_if(purchases, [&](const auto& one) { return IsSame(*one, purchase); });
}

}

// What one grant gave and took. GrantAsync fills it while it changes the player, and its callers
// use it to show or settle the result.
struct DefaultStoreApplyService::Grant {
    CompositeCollectable Gain;
    CompositeCollectable Price;
    List<CarRewardResult> Cars;
    std::vector<std::string> Boxes;
};

DefaultStoreApplyService::DefaultStoreApplyService(Lumo::IUserService& userService, Lumo::IStoreService& storeService,
                                                   Lumo::IAnalyticsService& analyticsService,
                                                   ICollectablesService& collectablesService,
                                                   IBoxesService& boxesService, Lumo::IAdsService& adsService,
                                                   IBoxesUiService& boxesUiService,
                                                   IBufferedStorageService& bufferedStorageService,
                                                   Lumo::IParamsService& paramsService, IStoreUiService& storeUiService,
                                                   IPaidPurchases& paidPurchases, Lumo::ILoggerService& loggerService)
    : _userService(userService),
      _storeService(storeService),
      _analyticsService(analyticsService),
      _collectablesService(collectablesService),
      _boxesService(boxesService),
      _adsService(adsService),
      _boxesUiService(boxesUiService),
      _bufferedStorageService(bufferedStorageService),
      _paramsService(paramsService),
      _storeUiService(storeUiService),
      _paidPurchases(paidPurchases),
      _loggerService(loggerService) {
    // The handlers run on this object, so every subscription is limited by _life.
    _storeService.CompleteListener().Subscribe(*this, &DefaultStoreApplyService::OnPurchaseComplete).Until(_life);
    _storeService.ExceptionListener().Subscribe(*this, &DefaultStoreApplyService::OnPurchaseFailed).Until(_life);
    _storeService.AvailableListener().Subscribe(*this, &DefaultStoreApplyService::OnStoreAvailable).Until(_life);
    _paidPurchases.UnclaimedListener().Subscribe(*this, &DefaultStoreApplyService::OnUnclaimed).Until(_life);
}

// ---- A buyer's grant

Engine::Task<bool> DefaultStoreApplyService::ApplyAsync(Shared<Product> product) {
    // Nothing is awaited between this search and the claim below, so two calls can't pick the same
    // entry.
    const PurchasePtr purchase = FindOwed(product->ProductId);
    if (!purchase) {
        _loggerService.Warning("[Store]: " + product->ProductId + " isn't paid, or was granted already.");
        // Counts as success, since an entry that is no longer owed may have been granted by
        // OnUnclaimed in the meantime.
        co_return true;
    }
    // Keeps the entry from other calls of ApplyAsync while the advertisement runs. The guard
    // releases it on every way out, exceptions included.
    _claimed.push_back(purchase);
    const Engine::ScopeGuard release([this, purchase] { std::erase(_claimed, purchase); });
    Shared<Grant> grant;
    // The exception is kept for later because C++ allows no co_await inside a catch block, and
    // ForgetAsync has to be awaited.
    std::exception_ptr failure;
    try {
        if (co_await WatchAsync(product)) grant = co_await GrantAsync(product, purchase);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!grant) {
        // Nothing was paid, so nothing may count as bought. Real money stays owed until it is granted.
        if (!purchase->Receipt) co_await ForgetAsync(purchase);
        // Thrown on only after the entry was dealt with. Without an exception, the advertisement
        // was broken off or the entry has disappeared, and the buyer gets false.
        if (failure) std::rethrow_exception(failure);
        co_return false;
    }
    // Outside the try block on purpose: the goods are stored by now, so a screen that fails must
    // not make the purchase be forgotten.
    co_await ShowAsync(grant);
    // GrantAsync has persisted the grant already; this takes in whatever changed while the screens
    // were shown.
    _bufferedStorageService.Persist();
    co_return true;
}

// Whether the advertisement that the product costs was watched to its end; true for all that cost none.
Engine::Task<bool> DefaultStoreApplyService::WatchAsync(Shared<Product> product) {
    // Points into the product, which the coroutine holds as its own parameter, so it stays valid
    // across the await below.
    const Lumo::Requirement* price = Lumo::ProductExtensions::FindRequirement(*product, Lumo::RequirementType::Ads);
    if (!price) co_return true;
    // A requirement that names no placement uses the default one.
    const auto placement =
        std::make_shared<const DefaultReward>(price->Value.empty() ? "ad_rewarded_default" : price->Value);
    if (!_adsService.Available(*placement))
        throw Engine::InvalidOperationException(placement->Name() + " is not currently available.");
    co_return co_await _adsService.RewardedAsync(placement);
}

Engine::Ready<Shared<DefaultStoreApplyService::Grant>> DefaultStoreApplyService::GrantAsync(Shared<Product> product,
                                                                                            PurchasePtr purchase) {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    // The car is settled before anything is given, so a product for which no car can be found
    // fails with the player unchanged.
    const Satchel satchel = ProductExtensions::AsSatchel(*WithCar(product, *PlayerOf(_userService), *params));
    for (const std::string& boxId : satchel.Boxes)
        co_await _boxesService.FindAsync(boxId);  // an unknown one fails here, before anything is given

    // Read after the boxes were awaited. From here to the update nothing is awaited, so the check
    // of the balance and all changes belong to the same record.
    const Shared<Properties> player = PlayerOf(_userService);
    List<Purchase> purchases = player->Purchases;
    const auto entry = FindSame(purchases, *purchase);
    // The entry is gone or was granted by the other way; null tells the caller that nothing was
    // given now.
    if (entry == purchases.end()) co_return nullptr;
    // Records are shared, so a changed copy takes the place of the entry in the list.
    Purchase granted = **entry;
    granted.IsOwed = false;
    *entry = Share(std::move(granted));

    auto grant = std::make_shared<Grant>();
    grant->Gain = satchel.Collectables;
    grant->Price = ProductExtensions::AsSubtract(*product).Collectables;
    grant->Boxes = satchel.Boxes;
    // Another purchase may have taken it since this one was begun.
    if (!player->Collectables.Enough(grant->Price))
        throw Engine::InvalidOperationException("The player can't pay for " + product->ProductId + ".");
    Properties::Builder changed(player);
    changed.Purchases(std::move(purchases));
    // The balance was checked without the gain, so goods can't pay for themselves.
    changed.Collectables(player->Collectables.Increase(grant->Gain).Decrease(grant->Price));
    for (const std::string& boxId : grant->Boxes)
        changed.OwedBox(Share(OwedBox{boxId, BoxSourceType::Store}));
    OffersIndex offers = player->OffersIndex ? *player->OffersIndex : OffersIndex();
    for (const Pocket& pocket : ProductExtensions::AsPockets(satchel)) {
        // Currencies and boxes were taken from the satchel above; handling their pockets too would
        // give them twice.
        if (pocket.Type != PocketType::Car) continue;
        const auto [car, isNew] =
            CarExtensions::AddCopies(player->Cars, params->Cars->Levels, *pocket.CarId, pocket.Value);
        // A new car gets the common skin, while an owned one keeps what it wears.
        const Shared<Car> owned =
            isNew ? Car::Builder(car).SkinId(CarExtensions::CommonSkin(params->Cars->Skins)).Build() : car;
        changed.Car(owned);
        if (isNew) changed.NewCar(owned->Id);
        // Who has got the car needs no offer for it.
        std::erase_if(offers.Dynamics, [&](const Shared<DynamicCar>& offer) { return offer->Id == owned->Id; });
        // The count before is worked out backwards: an owned car with 30 cards after a gain of 20
        // is shown as going from 10 to 30.
        grant->Cars.push_back(Share(CarRewardResult{owned, !isNew, owned->Count - pocket.Value, owned->Count}));
    }
    // Offers change only when a car was given; otherwise the stored index is left as it is.
    if (!grant->Cars.empty()) changed.OffersIndex(Share(offers));
    co_await _userService.UpdateAsync(changed.Build());
    if (std::ranges::find(satchel.Specials, SpecialType::NoAds) != satchel.Specials.end())
        co_await _adsService.ImplicitEnableAsync(false);
    // Before the reports and screens, so that the grant is on disk as early as possible.
    StoreGrant(*purchase);

    for (const Collectable& spent : grant->Price)
        _analyticsService.Event(ResourceSpent(spent, ResourceSinkType::Store, product));
    for (const Collectable& received : grant->Gain)
        _analyticsService.Event(ResourceReceived(received, ResourceSourceType::Store, product));
    co_return grant;
}

// What the disk doesn't take isn't confirmed either: the platform hears of it at a later start.
void DefaultStoreApplyService::StoreGrant(const Purchase& purchase) {
    // The order matters: if the purchase were confirmed first and the game ended before the write,
    // the goods would be lost while the platform took them as delivered.
    if (_bufferedStorageService.Persist()) _paidPurchases.Confirm(purchase);
}

// Presents what the record already contains, with the price before the gain.
Engine::Task<> DefaultStoreApplyService::ShowAsync(Shared<Grant> grant) {
    co_await _adsService.ClosedAsync();
    co_await _collectablesService.SubtractAsync(grant->Price);
    co_await _collectablesService.AppendAsync(grant->Gain);
    // Before the cars, whose screens nobody waits for.
    if (!grant->Boxes.empty()) co_await _boxesUiService.OpenOwedAsync(Lumo::OpenType::Stack);
    // One after another. Exists tells whether the player had the car before this grant: if so the
    // reward screen opens for its cards, otherwise the research screen.
    for (const Shared<CarRewardResult>& car : grant->Cars) {
        if (car->Exists)
            co_await _storeUiService.OpenCarRewardAsync(car);
        else
            co_await _storeUiService.OpenCarResearchAsync(car->Car->Id);
    }
}

// ---- What an earlier run left open

Engine::Task<> DefaultStoreApplyService::OnStoreAvailable() {
    co_await PlayerIsReadyAsync();
    // A copy of the list, because the tasks started below replace the player's purchases while the
    // loop is still running.
    const List<Purchase> purchases = PlayerOf(_userService)->Purchases;
    // An owed entry without a receipt was never paid, as its price would have been taken in the
    // same update that clears the mark. It is dropped, and one with a receipt is granted.
    for (const PurchasePtr& purchase : purchases)
        // One that fails doesn't keep the others.
        if (purchase->IsOwed) Engine::Start(purchase->Receipt ? OnUnclaimed(purchase) : ForgetAsync(purchase));
}

// The first start of all sets the player up, and would take what came before.
Engine::Task<> DefaultStoreApplyService::PlayerIsReadyAsync() {
    const auto isReady = [this] {
        const Shared<Properties> player = PlayerOf(_userService);
        return player->Pilot && !player->Cars.empty();
    };
    if (isReady()) co_return;
    // Checked again after each update, since the pilot and the first car may arrive in different
    // ones.
    while (!isReady())
        co_await _userService.UpdateListener().Next();
    // Only those who had to wait spend one more frame, so they don't go on in the middle of the
    // update that made the player ready.
    co_await Engine::WaitFrame();
}

// The player has left the shop, or the game ended after the payment: the goods come without screens.
Engine::Task<> DefaultStoreApplyService::OnUnclaimed(PurchasePtr purchase) {
    co_await PlayerIsReadyAsync();
    // If the catalogue lacks the product, the exception leaves the entry owed, and a later
    // OnStoreAvailable tries it again.
    const Shared<Product> product = co_await FindProductAsync(purchase->ProductId);
    if (!product)
        throw Engine::InvalidOperationException("The catalogue has no product '" + purchase->ProductId + "'.");
    const Shared<Grant> grant = co_await GrantAsync(product, purchase);
    // ApplyAsync may have granted it during the waits above; then there is nothing left to settle.
    if (!grant) co_return;
    // GrantAsync has recorded the boxes as owed. No screen opens them on this path, so each is
    // handed to the boxes service here.
    for (const std::string& boxId : grant->Boxes)
        co_await _boxesService.PersistOwedAsync(boxId, BoxSourceType::Store);
    _bufferedStorageService.Persist();
    co_await _collectablesService.RefreshAsync();
}

// ---- Reports

Engine::Task<> DefaultStoreApplyService::OnPurchaseComplete(PurchasePtr purchase) {
    // Only a report: the goods are given elsewhere. A product that isn't found still gets its
    // event, just without the native data.
    const Shared<Product> product = co_await FindProductAsync(purchase->ProductId);
    _analyticsService.Event(PurchaseComplete(purchase->ProductId, product ? product->Native : nullptr));
}

void DefaultStoreApplyService::OnPurchaseFailed(const Lumo::PurchaseException& exception) {
    // The product isn't taken from the exception, so the event names none.
    _analyticsService.Event(PurchaseFailed("unknown", exception.what()));
}

// ---- The history

DefaultStoreApplyService::PurchasePtr DefaultStoreApplyService::FindOwed(const std::string& productId) const {
    // Takes the first in the order of the list. With two paid entries for one product, a call made
    // while the first is claimed gets the second, as their transactions differ.
    for (const PurchasePtr& purchase : PlayerOf(_userService)->Purchases)
        if (purchase->IsOwed && purchase->ProductId == productId && FindSame(_claimed, *purchase) == _claimed.end())
            return purchase;
    return nullptr;
}

Engine::Ready<> DefaultStoreApplyService::ForgetAsync(PurchasePtr purchase) {
    const Shared<Properties> player = PlayerOf(_userService);
    List<Purchase> purchases = player->Purchases;
    // Removes one entry at most. A purchase granted meanwhile doesn't match because its owed mark
    // is gone, so it stays in the history.
    if (const auto entry = FindSame(purchases, *purchase); entry != purchases.end()) purchases.erase(entry);
    co_await _userService.UpdateAsync(Properties::Builder(player).Purchases(std::move(purchases)).Build());
}

// The id is taken by value, since the caller's string might not last until the list has arrived.
// Null if no product has this id.
Engine::Task<Shared<Product>> DefaultStoreApplyService::FindProductAsync(std::string productId) {
    const List<Product> products = co_await _storeService.ListAsync(std::make_shared<const Lumo::EmptyFilter>());
    co_return FindBy(products, &Product::ProductId, productId);
}

}
