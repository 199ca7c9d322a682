#pragma once

#include <typeinfo>

#include "engine/core/clock.h"
#include "framework/store_service.h"

// Which products a player sees. Every filter reads the first requirement of its kind and judges it by what the filter
// was made with. A requirement that can't be read raises a format error.
namespace Lumo {

struct ILoggerService;
enum class RequirementType;

struct EmptyFilter final : IFilter {
    bool Apply(const Product&) const override { return true; }
};

struct ActiveFilter final : IFilter {
    bool Apply(const Product& product) const override;
};

// Passes up to and including the session that the product names.
class SessionFilter final : public IFilter {
public:
    explicit SessionFilter(std::int64_t session) : _session(session) {}
    bool Apply(const Product& product) const override;

private:
    std::int64_t _session;
};

class LevelFilter final : public IFilter {
public:
    explicit LevelFilter(int level) : _level(level) {}
    bool Apply(const Product& product) const override;

private:
    int _level;
};

// Both dates are included.
class DateFilter final : public IFilter {
public:
    explicit DateFilter(Engine::DateTime now) : _now(now) {}
    bool Apply(const Product& product) const override;

private:
    Engine::DateTime _now;
};

class StockLimitFilter final : public IFilter {
public:
    explicit StockLimitFilter(std::vector<PurchasePtr> history) : _history(std::move(history)) {}
    bool Apply(const Product& product) const override;

private:
    std::vector<PurchasePtr> _history;
};

class DependencyFilter final : public IFilter {
public:
    explicit DependencyFilter(std::vector<PurchasePtr> history) : _history(std::move(history)) {}
    bool Apply(const Product& product) const override;

private:
    std::vector<PurchasePtr> _history;
};

// Hides a product for a while after each purchase.
class RollbackFilter final : public IFilter {
public:
    RollbackFilter(std::vector<PurchasePtr> history, Engine::DateTime now) : _history(std::move(history)), _now(now) {}
    bool Apply(const Product& product) const override;

private:
    std::vector<PurchasePtr> _history;
    Engine::DateTime _now;
};

// Shows a product in a window of time that begins when the player came, and again after each pause.
class DurationFilter final : public IFilter {
public:
    DurationFilter(Engine::DateTime now, Engine::DateTime createdAt) : _now(now), _createdAt(createdAt) {}
    bool Apply(const Product& product) const override;

private:
    Engine::DateTime _now;
    Engine::DateTime _createdAt;
};

// Passes what has all these tags, in any case.
class TagsFilter final : public IFilter {
public:
    explicit TagsFilter(std::vector<std::string> tags) : _tags(std::move(tags)) {}
    bool Apply(const Product& product) const override;

private:
    std::vector<std::string> _tags;
};

// What the player can pay. Products without such a price pass.
class HardValueFilter final : public IFilter {
public:
    explicit HardValueFilter(int held) : _held(held) {}
    bool Apply(const Product& product) const override;

private:
    int _held;
};

class SoftValueFilter final : public IFilter {
public:
    explicit SoftValueFilter(int held) : _held(held) {}
    bool Apply(const Product& product) const override;

private:
    int _held;
};

// Only products that are paid in this way.
struct AdsFilter final : IFilter {
    bool Apply(const Product& product) const override;
};
struct FreeFilter final : IFilter {
    bool Apply(const Product& product) const override;
};
struct ConsumableFilter final : IFilter {
    bool Apply(const Product& product) const override;
};
struct NonConsumableFilter final : IFilter {
    bool Apply(const Product& product) const override;
};

// Passes what all its filters pass; the first that fails ends the judgement. With a logger, it tells of each product.
class CompositeFilter final : public IFilter {
public:
    class Builder;

    bool Apply(const Product& product) const override;

private:
    std::vector<FilterPtr> _filters;
    ILoggerService* _logger = nullptr;
};

class CompositeFilter::Builder {
public:
    Builder() = default;
    explicit Builder(const CompositeFilter& other) : _filter(other) {}

    template <class T>
    Builder& Enable(T filter) {
        return Enable(FilterPtr(std::make_shared<const T>(std::move(filter))));
    }
    Builder& Enable(FilterPtr filter) {
        _filter._filters.push_back(std::move(filter));
        return *this;
    }
    // Takes out every filter of this class.
    template <class T>
    Builder& Disable() {
        std::erase_if(_filter._filters, [](const FilterPtr& filter) {
            const IFilter& one = *filter;
            return typeid(one) == typeid(T);
        });
        return *this;
    }
    Builder& Verbose(ILoggerService& logger) {
        _filter._logger = &logger;
        return *this;
    }
    std::shared_ptr<const CompositeFilter> Build() const { return std::make_shared<const CompositeFilter>(_filter); }

private:
    CompositeFilter _filter;
};

}
