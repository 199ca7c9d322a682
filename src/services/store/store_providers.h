#pragma once

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/forward.h"

// What ties the store to this game: its catalogue, its purchase history, and the player that products are chosen for.
namespace Tavren::Services {

struct IProductsProvider {
    virtual ~IProductsProvider() = default;
    virtual Engine::Ready<Models::List<Models::Product>> ProductsAsync() = 0;
};

struct IStorageProvider {
    virtual ~IStorageProvider() = default;
    virtual Engine::Ready<> StoreAsync(Models::Shared<Models::Purchase> purchase) = 0;
    virtual Engine::Ready<> StoreAsync(Models::List<Models::Purchase> purchases, bool overwrite) = 0;
    virtual Engine::Ready<Models::List<Models::Purchase>> PurchasesAsync() = 0;
};

struct IFilterBaseProvider {
    virtual ~IFilterBaseProvider() = default;
    virtual std::int64_t Session() const = 0;
    virtual int Level() const = 0;
    virtual int HardValue() const = 0;
    virtual int SoftValue() const = 0;
    virtual Engine::DateTime CreatedAt() const = 0;
    virtual Engine::Ready<> RefreshAsync() = 0;  // all are zero before the first one
};

}
