#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/stream.h"

namespace Lumo {

struct Product;   // model/store.h
struct Purchase;  // model/store.h

using ProductPtr = std::shared_ptr<const Product>;
using PurchasePtr = std::shared_ptr<const Purchase>;

// Decides which products a player sees.
struct IFilter {
    virtual ~IFilter() = default;
    virtual bool Apply(const Product& product) const = 0;
};
using FilterPtr = std::shared_ptr<const IFilter>;

class PurchaseException : public Engine::Error {
public:
    PurchaseException(int reason, std::string message)
        : Error("PurchaseException", std::move(message)), _reason(reason) {}
    int Reason() const { return _reason; }  // the platform's code: 0 unavailable, 2 no such product, 7 not given

private:
    int _reason;
};

class InitializeException : public Engine::Error {
public:
    InitializeException(int reason, std::string message)
        : Error("InitializeException", std::move(message)), _reason(reason) {}
    int Reason() const { return _reason; }

private:
    int _reason;
};

struct IStoreService {
    virtual ~IStoreService() = default;
    virtual bool Available() const = 0;
    virtual Engine::Stream<Engine::Unit>& AvailableListener() = 0;  // replayed
    virtual Engine::Stream<PurchasePtr>& CompleteListener() = 0;    // real-money purchases
    virtual Engine::Stream<PurchaseException>& ExceptionListener() = 0;
    // Null stands for the default filter.
    virtual Engine::Task<std::vector<ProductPtr>> ListAsync(FilterPtr filter) = 0;
    virtual Engine::Task<std::vector<ProductPtr>> ListAsync(std::vector<std::string> tags) = 0;
    virtual Engine::Task<std::vector<PurchasePtr>> PurchasedAsync() = 0;
    // Buys and records; what the product contains is granted by IStoreApplyService.
    virtual Engine::Task<PurchasePtr> PurchaseAsync(ProductPtr product) = 0;
    virtual Engine::Task<FilterPtr> DefaultFilterAsync() = 0;
};

}
