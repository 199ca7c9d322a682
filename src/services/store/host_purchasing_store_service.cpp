/*
 * Joins the catalogue and the stored purchase history to the platform's shop. InitializeAsync
 * registers the native products, and the platform answers through OnPurchasesReady or
 * OnPurchasesFailed. PurchaseAsync sends a native product to the platform and waits in _waiting,
 * which holds one product at a time; other products are entered in the history at once. A
 * delivered transaction is stored first, then handed to the buyer who waits for it or emitted as
 * unclaimed. New purchases start as owed, and deliveries and the collection at the start confirm
 * only those that no longer are.
 */
#include "services/store/host_purchasing_store_service.h"

#include <algorithm>

#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "framework/settings_service.h"
#include "model/find_by.h"
#include "model/store.h"
#include "platform/crash_reporter.h"
#include "services/store/filters.h"
#include "services/store/store_providers.h"

namespace Tavren::Services {

using namespace Lumo;
using Platform::PurchaseFailure;

namespace {

// The flag is true for consumables. Products with neither requirement are left out, so an empty
// result means that the platform has nothing to sell.
std::vector<Platform::ProductDefinition> DefinitionsOf(const std::vector<ProductPtr>& products) {
    std::vector<Platform::ProductDefinition> definitions;
    for (const ProductPtr& product : products) {
        if (ProductExtensions::FindRequirement(*product, RequirementType::Consumable))
            definitions.push_back({product->ProductId, true});
        if (ProductExtensions::FindRequirement(*product, RequirementType::NonConsumable))
            definitions.push_back({product->ProductId, false});
    }
    return definitions;
}

}

HostPurchasingStoreService::HostPurchasingStoreService(IProductsProvider& productsProvider,
                                                       IStorageProvider& storageProvider,
                                                       IFilterBaseProvider& filterBaseProvider,
                                                       const IStoreOptions& options, ISettingsService& settingsService,
                                                       ILoggerService& loggerService,
                                                       Platform::IPurchasePlatform& platform)
    : _productsProvider(productsProvider),
      _storageProvider(storageProvider),
      _filterBaseProvider(filterBaseProvider),
      _options(options),
      _settingsService(settingsService),
      _loggerService(loggerService),
      _platform(platform) {}

// ---- The catalogue

Engine::Task<std::vector<ProductPtr>> HostPurchasingStoreService::ListAsync(FilterPtr filter) {
    // A null filter stands for the default one, not for everything; pass an EmptyFilter to get the
    // whole catalogue.
    if (!filter) filter = co_await DefaultFilterAsync();
    std::vector<ProductPtr> products;
    // FindNativeProduct gives null until the start is over, so products listed earlier carry no
    // native part. PurchaseAsync refuses native products from such a list, even later on; list
    // them again once the store is available.
    for (const ProductPtr& product : co_await _productsProvider.ProductsAsync())
        if (filter->Apply(*product))
            products.push_back(ProductExtensions::WithNative(*product, FindNativeProduct(product->ProductId)));
    co_return products;
}

Engine::Task<std::vector<ProductPtr>> HostPurchasingStoreService::ListAsync(std::vector<std::string> tags) {
    // The tags narrow the default filter and don't replace it. Only the inner composite has a
    // logger, so the tag check isn't logged.
    const FilterPtr allowed = co_await DefaultFilterAsync();
    co_return co_await ListAsync(
        FilterPtr(CompositeFilter::Builder().Enable(allowed).Enable(TagsFilter(std::move(tags))).Build()));
}

Engine::Task<std::vector<PurchasePtr>> HostPurchasingStoreService::PurchasedAsync() {
    return _storageProvider.PurchasesAsync();
}

Engine::Task<FilterPtr> HostPurchasingStoreService::DefaultFilterAsync() {
    // Session, Level and CreatedAt are read from the provider below, so it has to be refreshed
    // first.
    co_await _filterBaseProvider.RefreshAsync();
    // The local copy is trimmed for the filters only; the stored history keeps its entries. With a
    // stock limit of 1, an owed purchase without a receipt doesn't hide the product yet, but an
    // owed one with a receipt does, since the platform has already delivered it.
    std::vector<PurchasePtr> history = co_await _storageProvider.PurchasesAsync();
    // What costs the game's own currencies or an advertisement is bought once that is paid.
    std::erase_if(history, [](const PurchasePtr& purchase) { return purchase->IsOwed && !purchase->Receipt; });
    // One moment for all the filters that look at time. The result is a snapshot of the clock and
    // the history, so build a new one for each listing instead of keeping it.
    const Engine::DateTime now = Engine::Clock::Now();
    co_return CompositeFilter::Builder()
        .Enable(ActiveFilter())
        .Enable(SessionFilter(_filterBaseProvider.Session()))
        .Enable(LevelFilter(_filterBaseProvider.Level()))
        .Enable(DateFilter(now))
        .Enable(StockLimitFilter(history))
        .Enable(DependencyFilter(history))
        .Enable(RollbackFilter(history, now))
        .Enable(DurationFilter(now, _filterBaseProvider.CreatedAt()))
        .Verbose(_loggerService)
        .Build();
}

std::shared_ptr<const Platform::PlatformProduct> HostPurchasingStoreService::FindNativeProduct(
    std::string_view productId) const {
    // Catalogue ids may carry spaces around them, while platform ids are compared as they are.
    const std::string_view id = Engine::Trim(productId);
    if (!_isInitialized || id.empty()) return nullptr;
    // Returns a copy, so the caller doesn't depend on the platform's own list staying as it is.
    for (const Platform::PlatformProduct& product : _platform.Products())
        if (product.IsAvailable && product.Id == id) return std::make_shared<const Platform::PlatformProduct>(product);
    return nullptr;
}

// ---- The start

Engine::Task<> HostPurchasingStoreService::InitializeAsync() {
    if (_isInitialized) co_return;
    // Later callers share the result of the running start, including its failure, and don't
    // register the products again.
    if (_initialization) {
        _loggerService.Info("[Store]: Already initializing. Waiting...");
        co_await _initialization->Task();
        co_return;
    }
    _loggerService.Info("[Store]: Initializing...");
    // Takes the whole catalogue: a product hidden today by level, date or stock may be shown later
    // in this run, and must be known to the platform by then.
    const std::vector<ProductPtr> catalogue = co_await ListAsync(std::make_shared<const EmptyFilter>());
    const std::vector<Platform::ProductDefinition> definitions = DefinitionsOf(catalogue);
    // The service still counts as initialized, or PurchaseAsync would refuse products that are
    // paid for without the platform.
    if (definitions.empty()) {
        _loggerService.Warning("[Store]: No native products found. Skipping HostPurchasing initialization.");
        SetInitialized();
        co_return;
    }
    const Engine::Completion<> initialization;
    // Set before the platform is called, so that an answer given within Initialize finds it. The
    // callbacks empty this member, while the local copy still leads to the same result.
    _initialization = initialization;
    _loggerService.Info("[Store]: Products " + std::to_string(definitions.size()) + ". Registering...");
    if (const std::optional<Engine::Duration> delay = _options.DebugDelay())
        co_await Engine::Delay(delay->TotalSeconds());
    try {
        _platform.Initialize(*this, definitions);
    } catch (...) {
        _loggerService.Warning("[Store]: Initialization failed.");
        _loggerService.Error(std::current_exception());
        // Ends the wait below and that of other callers, since no callback may come after a throw.
        initialization.Fail(std::current_exception());
    }
    const Engine::Task<> started = initialization.Task();
    // Waits for either outcome without throwing, so the collection runs after a failed start, too.
    // The last line of the method then raises the failure to the caller.
    co_await started.Settled();
    // A failed clean-up is only logged; it must not turn a good start into a failed one.
    try {
        co_await CollectPurchasesAsync(catalogue);
    } catch (...) {
        _loggerService.Warning("[Store]: Can't collect outdated purchases...");
        _loggerService.Error(std::current_exception());
    }
    co_await started;
}

void HostPurchasingStoreService::SetInitialized() {
    // Set before the event, so that a listener who buys or lists at once finds the store ready.
    _isInitialized = true;
    _available.Emit(Engine::Unit());
}

void HostPurchasingStoreService::OnPurchasesReady() {
    _loggerService.Info("[Store]: Initialized.");
    // Has to come before the completion below: the resumed start runs CollectPurchasesAsync, which
    // confirms nothing while this is false.
    _isInitialized = true;
    // Granted purchases are confirmed within this, before the platform delivers what is left.
    if (const std::optional<Engine::Completion<>> initialization = std::exchange(_initialization, std::nullopt))
        initialization->Succeed();
    SetInitialized();
}

void HostPurchasingStoreService::OnPurchasesFailed(Platform::ShopFailure reason, const std::string& message) {
    _loggerService.Error("[Store]: Initialize failed. " + Engine::EnumText(reason) +
                         (message.empty() ? "" : " " + message));
    // Empties the member before failing it, so a repeated callback can't complete the same start
    // twice.
    if (const std::optional<Engine::Completion<>> initialization = std::exchange(_initialization, std::nullopt))
        initialization->Fail(InitializeException(int(reason), message.empty() ? "unknown reason" : message));
}

// Purchases whose product says so are forgotten after a while; never one that the player hasn't got yet, nor one that
// the platform may deliver again. It hears here of what earlier runs have granted and could not tell.
Engine::Task<> HostPurchasingStoreService::CollectPurchasesAsync(std::vector<ProductPtr> catalogue) {
    const Engine::DateTime now = Engine::Clock::Now();
    const std::vector<PurchasePtr> history = co_await _storageProvider.PurchasesAsync();
    _loggerService.Info("[Store]: Collecting outdated purchases...");
    _loggerService.Info("[Store]: Products: " + std::to_string(catalogue.size()) +
                        ", Purchases: " + std::to_string(history.size()));
    std::vector<PurchasePtr> kept;
    for (const PurchasePtr& purchase : history) {
        // A purchase whose product has left the catalogue gets a zero span and is therefore kept.
        const auto product = Models::FindBy(catalogue, &Product::ProductId, purchase->ProductId);
        const Engine::Duration span = product ? ProductExtensions::DeleteAfter(*product) : Engine::Duration();
        // This also does work: it confirms every granted purchase that has a receipt, outdated or
        // not. Keep it ahead of the age test, or recent purchases would no longer be confirmed
        // here. If the start failed, nothing is confirmed and purchases with receipts stay.
        const bool isSettled = !purchase->IsOwed && (!purchase->Receipt || (_isInitialized && TryConfirm(*purchase)));
        // A span of 7 days lets a purchase from day 1 go from day 8 on; a zero span keeps it for
        // good. Purchases that still list boxes stay, whatever their age.
        if (isSettled && purchase->Boxes.empty() && span > Engine::Duration() && purchase->PurchasedAt + span <= now)
            _loggerService.Info("[Store]: Purchase " + purchase->ProductId + " is outdated. Deleting...");
        else
            kept.push_back(purchase);
    }
    co_await _storageProvider.StoreAsync(std::move(kept), true);
}

// ---- Buying

PurchaseException HostPurchasingStoreService::Refuse(PurchaseFailure reason, const std::string& message) {
    // Returns the exception instead of throwing it, so callers can either throw it or fail a
    // waiting buyer with it. Listeners of _exceptions hear of it in both cases.
    PurchaseException exception(int(reason), message);
    _exceptions.Emit(exception);
    return exception;
}

Engine::Task<PurchasePtr> HostPurchasingStoreService::PurchaseAsync(ProductPtr product) {
    if (!_isInitialized) throw Refuse(PurchaseFailure::NotAvailable, "service not initialized");
    if (_waiting) {
        _loggerService.Warning("[Store]: attempt to initiate purchase while other purchase in progress, " +
                               product->ProductId);
        // Whoever waits is granted what it asked for, so nobody may wait for another product's payment.
        if (!product->Native || product->Native->Id != _waiting->ProductId)
            throw Refuse(PurchaseFailure::AlreadyRunning, "other purchase in progress");
        // A second request for the same native product shares the first one's result, with no
        // second call to Buy.
        co_return co_await _waiting->Result.Task();
    }
    if (ProductExtensions::AnyNativeType(*product)) {
        if (!product->Native) throw Refuse(PurchaseFailure::UnknownProduct, "unknown reason");
        const Engine::Completion<PurchasePtr> result;
        // Set before Buy, so that a delivery or failure reported within that call finds its buyer.
        // It holds the platform's id, because the callbacks are matched by that.
        _waiting = Waiting{product->Native->Id, result};
        _platform.Buy(product->Native->Id);
        co_return co_await result.Task();
    }
    // This setting affects only products without a native type, as native ones have returned
    // above.
    if (_settingsService.Purchase() == PurchaseType::Failure) throw Refuse(PurchaseFailure::Other, "forced");
    co_return co_await RecordLocalAsync(product);
}

Engine::Task<PurchasePtr> HostPurchasingStoreService::RecordLocalAsync(ProductPtr product) {
    // A second tap before the first is paid asks for the same thing: there may be enough for one only.
    for (const PurchasePtr& known : co_await _storageProvider.PurchasesAsync())
        if (known->IsOwed && !known->Receipt && known->ProductId == product->ProductId) co_return known;
    // The null receipt marks a purchase made without the platform. The default filter, the check
    // above and TryConfirm all go by it.
    const auto purchase =
        std::make_shared<const Purchase>(Purchase{product->ProductId, Engine::Clock::Now(), nullptr, true, {}});
    co_await _storageProvider.StoreAsync(purchase);
    co_return purchase;
}

void HostPurchasingStoreService::OnPurchaseFailed(const Platform::PlatformProduct& product, PurchaseFailure reason,
                                                  const std::string& message) {
    // Whoever waits for the purchase logs it, too.
    const Platform::Unreported changeOfMind(reason == PurchaseFailure::Canceled);
    if (!message.empty()) _loggerService.Error("[Store]: Purchase failed. Details..." + message);
    _loggerService.Error("[Store]: Purchase failed. " + Engine::EnumText(reason));
    // Listeners are told even when nobody waits. TakeWaiting then clears the slot before the buyer
    // resumes, so the buyer can start another purchase at once; a buyer of a different product
    // keeps waiting.
    const PurchaseException exception = Refuse(reason, "unknown reason");
    if (const std::optional<Waiting> waiting = TakeWaiting(product.Id)) waiting->Result.Fail(exception);
}

void HostPurchasingStoreService::OnPurchaseDelivered(const Platform::PlatformProduct& product) {
    // The task runs on its own after this returns, so DeliverAsync takes the product by value and
    // not by reference.
    Engine::Start(DeliverAsync(product));
}

Engine::Task<> HostPurchasingStoreService::DeliverAsync(Platform::PlatformProduct product) {
    PurchasePtr purchase;
    try {
        // Nobody is handed a purchase before it is in the history. If recording fails, the
        // transaction isn't confirmed and a waiting buyer gets the error.
        purchase = co_await RecordAsync(product);
    } catch (...) {
        _loggerService.Error("[Store]: error, while purchasing product " + product.Id);
        _loggerService.Error(std::current_exception());
        if (const std::optional<Waiting> waiting = TakeWaiting(product.Id))
            waiting->Result.Fail(std::current_exception());
        co_return;
    }
    if (!purchase->IsOwed) {
        // The player has it; the platform hasn't heard of that. Who waits for this product wants another one.
        const bool isConfirmed = TryConfirm(*purchase);
        // With no buyer for this product, a repeated delivery needs nothing beyond the
        // confirmation.
        if (!_waiting || _waiting->ProductId != product.Id) co_return;
        // The old transaction is out of the way, so the buyer's own purchase can begin. _waiting
        // stays set, and the next delivery of this product, with a new transaction, reaches the
        // same buyer.
        if (isConfirmed)
            _platform.Buy(product.Id);
        else
            TakeWaiting(product.Id)->Result.Fail(Refuse(PurchaseFailure::Other, "unknown reason"));
    } else if (const std::optional<Waiting> waiting = TakeWaiting(product.Id)) {
        waiting->Result.Succeed(purchase);
    } else {
        // No buyer waits, for example when the payment was made in an earlier run. The purchase is
        // stored as owed, and whoever listens here can take it up.
        _unclaimed.Emit(purchase);
    }
}

// The purchase of this transaction, entered in the history the first time that it is delivered.
Engine::Task<PurchasePtr> HostPurchasingStoreService::RecordAsync(Platform::PlatformProduct product) {
    // Compared by transaction and not by product, as a consumable can be bought many times. The
    // stored entry is returned, so its IsOwed tells DeliverAsync whether the player already has
    // it.
    for (const PurchasePtr& known : co_await _storageProvider.PurchasesAsync())
        if (known->Receipt && known->Receipt->TransactionId == product.TransactionId) co_return known;

    // No filter here: a product that has been paid for may be hidden by now, by its end date for
    // instance.
    const std::vector<ProductPtr> catalogue = co_await ListAsync(std::make_shared<const EmptyFilter>());
    const auto sold = std::ranges::find_if(
        catalogue, [&](const ProductPtr& one) { return Engine::Trim(one->ProductId) == product.Id; });
    if (sold == catalogue.end())
        throw Engine::InvalidOperationException("The catalogue has no product '" + product.Id + "'.");
    const auto receipt =
        std::make_shared<const Receipt>(Receipt{_platform.StoreName(), product.TransactionId, product.Receipt});
    // Keeps the id as the catalogue spells it, not the platform's trimmed one, because the filters
    // and CollectPurchasesAsync compare it with the catalogue's id exactly.
    const auto purchase =
        std::make_shared<const Purchase>(Purchase{(*sold)->ProductId, Engine::Clock::Now(), receipt, true, {}});
    // Stored before anyone is told, so a payment that was delivered is still known as owed if the
    // game ends before the grant.
    co_await _storageProvider.StoreAsync(purchase);
    _complete.Emit(purchase);
    co_return purchase;
}

std::optional<HostPurchasingStoreService::Waiting> HostPurchasingStoreService::TakeWaiting(std::string_view productId) {
    // A different id leaves the waiting buyer untouched. On a match the slot is emptied in the
    // same step, so a result can be given only once.
    if (!_waiting || _waiting->ProductId != productId) return std::nullopt;
    return std::exchange(_waiting, std::nullopt);
}

void HostPurchasingStoreService::Confirm(const Purchase& purchase) {
    // The outcome can be dropped: a purchase that couldn't be confirmed keeps its receipt in the
    // history, and the next successful start tries again once it is no longer owed.
    TryConfirm(purchase);
}

bool HostPurchasingStoreService::TryConfirm(const Purchase& purchase) {
    // Without a receipt the platform has nothing to hear, which counts as confirmed.
    if (!purchase.Receipt) return true;
    try {
        // This doesn't look at IsOwed, so callers must make sure that the purchase has been
        // granted. A throw becomes false, which keeps DeliverAsync from buying again on top of an
        // open transaction.
        _platform.Confirm(purchase.Receipt->TransactionId);
        return true;
    } catch (...) {
        _loggerService.Warning("[Store]: " + purchase.ProductId + " can't be confirmed now. Trying at the next start.");
        _loggerService.Error(std::current_exception());
        return false;
    }
}

}
