/*
 * Declares the store's three sources of data: products, purchases and the values that filters
 * compare. The first two ask their service at each call, whereas the filter values are a snapshot
 * that changes only with RefreshAsync.
 */
#pragma once

#include "services/store/store_providers.h"

namespace Lumo {
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

// The catalogue is the one of the parameters.
class DefaultProductsProvider final : public IProductsProvider {
public:
    explicit DefaultProductsProvider(Lumo::IParamsService& paramsService) : _paramsService(paramsService) {}
    Engine::Ready<Models::List<Models::Product>> ProductsAsync() override;

private:
    Lumo::IParamsService& _paramsService;
};

// The purchases are a part of the player's record.
class DefaultStorageProvider final : public IStorageProvider {
public:
    explicit DefaultStorageProvider(Lumo::IUserService& userService) : _userService(userService) {}
    Engine::Ready<> StoreAsync(Models::Shared<Models::Purchase> purchase) override;
    Engine::Ready<> StoreAsync(Models::List<Models::Purchase> purchases, bool overwrite) override;
    Engine::Ready<Models::List<Models::Purchase>> PurchasesAsync() override;

private:
    Lumo::IUserService& _userService;
};

// The getters return plain fields, so RefreshAsync has to be awaited before the first of them is
// used and again whenever the player may have changed.
class DefaultFilterBaseProvider final : public IFilterBaseProvider {
public:
    explicit DefaultFilterBaseProvider(Lumo::IUserService& userService) : _userService(userService) {}
    std::int64_t Session() const override { return _session; }
    int Level() const override { return _level; }
    int HardValue() const override { return _hardValue; }
    int SoftValue() const override { return _softValue; }
    Engine::DateTime CreatedAt() const override { return _createdAt; }
    Engine::Ready<> RefreshAsync() override;

private:
    Lumo::IUserService& _userService;
    // Until the first refresh the numbers are zero, which a reader can't tell from a real zero.
    std::int64_t _session = 0;
    int _level = 0;
    int _hardValue = 0;
    int _softValue = 0;
    Engine::DateTime _createdAt;
};

}
