/*
 * Wraps the purchasing store and owns it together with its options. The asynchronous store calls
 * wait for the inner store to initialize before they pass anything on, whereas the state queries,
 * the streams and Confirm go straight through. A caller can therefore subscribe early, before the
 * store has opened, and needs no order of calls of its own.
 */
#pragma once

#include "services/store/host_purchasing_store_service.h"

namespace Tavren::Services {

// The store of the game. It starts beside the start-up, which doesn't wait for it; whoever lists or buys does.
class LazyStoreService final : public Lumo::IStoreService, public Lumo::IBootstrapService, public IPaidPurchases {
public:
    LazyStoreService(IProductsProvider& productsProvider, IStorageProvider& storageProvider,
                     IFilterBaseProvider& filterBaseProvider, Lumo::ISettingsService& settingsService,
                     Lumo::ILoggerService& loggerService, Platform::IPurchasePlatform& platform)
        : _store(productsProvider, storageProvider, filterBaseProvider, _options, settingsService, loggerService,
                 platform),
          _loggerService(loggerService) {}

    bool Available() const override { return _store.Available(); }
    Engine::Stream<Engine::Unit>& AvailableListener() override { return _store.AvailableListener(); }
    Engine::Stream<Lumo::PurchasePtr>& CompleteListener() override { return _store.CompleteListener(); }
    Engine::Stream<Lumo::PurchaseException>& ExceptionListener() override { return _store.ExceptionListener(); }
    Engine::Task<std::vector<Lumo::ProductPtr>> ListAsync(Lumo::FilterPtr filter) override;
    Engine::Task<std::vector<Lumo::ProductPtr>> ListAsync(std::vector<std::string> tags) override;
    Engine::Task<std::vector<Lumo::PurchasePtr>> PurchasedAsync() override;
    Engine::Task<Lumo::PurchasePtr> PurchaseAsync(Lumo::ProductPtr product) override;
    Engine::Task<Lumo::FilterPtr> DefaultFilterAsync() override;

    Engine::Task<> InitializeAsync() override;
    // Tells the state of the inner store, not whether InitializeAsync has returned: that returns
    // early, so this can still be false afterwards.
    bool Initialized() const override { return _store.Initialized(); }
    int Level() const override { return _store.Level(); }

    Engine::Stream<Lumo::PurchasePtr>& UnclaimedListener() override { return _store.UnclaimedListener(); }
    void Confirm(const Lumo::Purchase& purchase) override { _store.Confirm(purchase); }

private:
    Engine::Task<> StartAsync();

    // Must stay declared before _store, which keeps a reference to it. Members are built in this
    // order and destroyed in reverse, so the options outlive the store.
    Options _options;
    HostPurchasingStoreService _store;
    Lumo::ILoggerService& _loggerService;
};

}
