/*
 * Lets the start-up go on while the store initializes in the background. Each listing, history,
 * purchase or filter call first awaits the inner store's initialization, so that one must bear
 * being asked repeatedly.
 */
#include "services/store/lazy_store_service.h"

#include "framework/logger_service.h"

namespace Tavren::Services {

using namespace Lumo;

Engine::Task<> LazyStoreService::InitializeAsync() {
    // The task isn't awaited, so the caller gets an empty one back at once.
    Engine::Start(StartAsync());
    return {};
}

Engine::Task<> LazyStoreService::StartAsync() {
    try {
        co_await _store.InitializeAsync();
    } catch (...) {
        // Nobody awaits this task, so a failure ends in the log. Calls that await the
        // initialization themselves get its exception directly.
        _loggerService.Error(std::current_exception());
    }
}

Engine::Task<std::vector<ProductPtr>> LazyStoreService::ListAsync(FilterPtr filter) {
    co_await _store.InitializeAsync();
    co_return co_await _store.ListAsync(filter);
}

Engine::Task<std::vector<ProductPtr>> LazyStoreService::ListAsync(std::vector<std::string> tags) {
    co_await _store.InitializeAsync();
    co_return co_await _store.ListAsync(tags);
}

Engine::Task<std::vector<PurchasePtr>> LazyStoreService::PurchasedAsync() {
    co_await _store.InitializeAsync();
    co_return co_await _store.PurchasedAsync();
}

Engine::Task<PurchasePtr> LazyStoreService::PurchaseAsync(ProductPtr product) {
    co_await _store.InitializeAsync();
    co_return co_await _store.PurchaseAsync(product);
}

Engine::Task<FilterPtr> LazyStoreService::DefaultFilterAsync() {
    co_await _store.InitializeAsync();
    co_return co_await _store.DefaultFilterAsync();
}

}
