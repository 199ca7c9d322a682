/*
 * Joins the game's store interface to the platform's callback-driven purchases. PurchaseAsync
 * gives its caller a task, while the platform answers later through callbacks, so the service
 * holds the running initialization and the awaited purchase as optional completions. Results also
 * go out on streams, with separate ones for completed, failed and unclaimed purchases. Confirm
 * ends the path of a paid purchase once its grant is saved. The platform's listener interface is a
 * private base, so outside code can't treat the service as a listener; it has to hand itself over.
 */
#pragma once

#include <optional>

#include "engine/core/clock.h"
#include "framework/bootstrap_service.h"
#include "framework/store_service.h"
#include "platform/purchases.h"
#include "services/store/paid_purchases.h"

namespace Lumo {
struct ILoggerService;
struct ISettingsService;
}

namespace Tavren::Services {

struct IFilterBaseProvider;
struct IProductsProvider;
struct IStorageProvider;

struct IStoreOptions {
    virtual ~IStoreOptions() = default;
    // Waits so long before the platform is asked, to see what a slow one does to the game.
    virtual std::optional<Engine::Duration> DebugDelay() const = 0;
};

class Options final : public IStoreOptions {
public:
    // Without an argument the delay stays empty, which means that none is asked for.
    explicit Options(std::optional<Engine::Duration> debugDelay = std::nullopt) : _debugDelay(debugDelay) {}
    std::optional<Engine::Duration> DebugDelay() const override { return _debugDelay; }

private:
    std::optional<Engine::Duration> _debugDelay;
};

// Lists the catalogue, buys, and keeps the history. What is sold for real money goes through the platform and is
// delivered later; everything else is bought at once and paid for with its grant.
class HostPurchasingStoreService final : public Lumo::IStoreService,
                                         public Lumo::IBootstrapService,
                                         public IPaidPurchases,
                                         private Platform::IPurchaseListener {
public:
    // Each argument is kept as a reference, the options included, so all of them must outlive the
    // service.
    HostPurchasingStoreService(IProductsProvider& productsProvider, IStorageProvider& storageProvider,
                               IFilterBaseProvider& filterBaseProvider, const IStoreOptions& options,
                               Lumo::ISettingsService& settingsService, Lumo::ILoggerService& loggerService,
                               Platform::IPurchasePlatform& platform);

    // Reads the same flag as Initialized(), so the two can't disagree.
    bool Available() const override { return _isInitialized; }
    Engine::Stream<Engine::Unit>& AvailableListener() override { return _available; }
    Engine::Stream<Lumo::PurchasePtr>& CompleteListener() override { return _complete; }
    Engine::Stream<Lumo::PurchaseException>& ExceptionListener() override { return _exceptions; }
    Engine::Task<std::vector<Lumo::ProductPtr>> ListAsync(Lumo::FilterPtr filter) override;
    Engine::Task<std::vector<Lumo::ProductPtr>> ListAsync(std::vector<std::string> tags) override;
    Engine::Task<std::vector<Lumo::PurchasePtr>> PurchasedAsync() override;
    Engine::Task<Lumo::PurchasePtr> PurchaseAsync(Lumo::ProductPtr product) override;
    Engine::Task<Lumo::FilterPtr> DefaultFilterAsync() override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(Lumo::InitializeLevelType::Default); }

    Engine::Stream<Lumo::PurchasePtr>& UnclaimedListener() override { return _unclaimed; }
    void Confirm(const Lumo::Purchase& purchase) override;

private:
    // Ties a waiting buyer to the platform's later answer: the answer names a product, ProductId
    // is compared with it, and Result finishes the buyer's task.
    struct Waiting {
        std::string ProductId;
        Engine::Completion<Lumo::PurchasePtr> Result;
    };

    void OnPurchasesReady() override;
    void OnPurchasesFailed(Platform::ShopFailure reason, const std::string& message) override;
    void OnPurchaseDelivered(const Platform::PlatformProduct& product) override;
    void OnPurchaseFailed(const Platform::PlatformProduct& product, Platform::PurchaseFailure reason,
                          const std::string& message) override;

    std::shared_ptr<const Platform::PlatformProduct> FindNativeProduct(std::string_view productId) const;
    void SetInitialized();
    Engine::Task<> CollectPurchasesAsync(std::vector<Lumo::ProductPtr> catalogue);
    // Tells everyone, and gives what to throw.
    Lumo::PurchaseException Refuse(Platform::PurchaseFailure reason, const std::string& message);
    // For the game's own currencies, an advertisement or nothing.
    Engine::Task<Lumo::PurchasePtr> RecordLocalAsync(Lumo::ProductPtr product);
    // Takes the product by value, because the callback only lends a reference and a coroutine may
    // still run after that callback has returned.
    Engine::Task<> DeliverAsync(Platform::PlatformProduct product);
    Engine::Task<Lumo::PurchasePtr> RecordAsync(Platform::PlatformProduct product);
    bool TryConfirm(const Lumo::Purchase& purchase);
    // Ends the wait for this product.
    std::optional<Waiting> TakeWaiting(std::string_view productId);

    IProductsProvider& _productsProvider;
    IStorageProvider& _storageProvider;
    IFilterBaseProvider& _filterBaseProvider;
    const IStoreOptions& _options;
    Lumo::ISettingsService& _settingsService;
    Lumo::ILoggerService& _loggerService;
    Platform::IPurchasePlatform& _platform;

    // A replay subject, unlike the three below, so that whoever subscribes after the store has
    // opened still hears of it.
    Engine::ReplaySubject<Engine::Unit> _available;
    Engine::Subject<Lumo::PurchasePtr> _complete;
    Engine::Subject<Lumo::PurchaseException> _exceptions;
    Engine::Subject<Lumo::PurchasePtr> _unclaimed;
    std::optional<Engine::Completion<>> _initialization;  // while the platform is asked
    // There is a single slot, so one purchase at most can be waited for at a time. A delivery that
    // matches no waiting product has no caller to return to.
    std::optional<Waiting> _waiting;                      // for a purchase
    bool _isInitialized = false;
};

}
