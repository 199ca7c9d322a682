/*
 * Stands in for a store with fixed answers: empty lists, an empty filter and a purchase made on
 * the spot. It keeps no state between calls, and its streams exist only to satisfy the interface,
 * since no method publishes to them.
 */
#pragma once

#include "model/store.h"
#include "services/store/filters.h"

namespace Lumo {

// A store that is open and has nothing. Whoever buys there gets a purchase that nobody records.
struct NopStoreService : IStoreService {
    bool Available() const override { return true; }
    // Silent here, so callers should look at Available() first rather than wait for this stream.
    Engine::Stream<Engine::Unit>& AvailableListener() override { return _available; }
    Engine::Stream<PurchasePtr>& CompleteListener() override { return _complete; }
    Engine::Stream<PurchaseException>& ExceptionListener() override { return _exceptions; }
    Engine::Task<std::vector<ProductPtr>> ListAsync(FilterPtr) override { return std::vector<ProductPtr>(); }
    Engine::Task<std::vector<ProductPtr>> ListAsync(std::vector<std::string>) override {
        return std::vector<ProductPtr>();
    }
    Engine::Task<std::vector<PurchasePtr>> PurchasedAsync() override { return std::vector<PurchasePtr>(); }
    Engine::Task<PurchasePtr> PurchaseAsync(ProductPtr) override {
        // Only the time is set; the product that was passed in isn't noted.
        return PurchasePtr(std::make_shared<const Purchase>(Purchase{.PurchasedAt = Engine::Clock::Now()}));
    }
    Engine::Task<FilterPtr> DefaultFilterAsync() override { return FilterPtr(std::make_shared<const EmptyFilter>()); }

private:
    Engine::Subject<Engine::Unit> _available;
    Engine::Subject<PurchasePtr> _complete;
    Engine::Subject<PurchaseException> _exceptions;
};

}
