#pragma once

#include <map>

#include "services/race/sandwich_meta_pool.h"

// How the sandwich's cars are given to the places. A car's factor is its factor at the pool's level.
namespace Tavren::Services {

// The fastest car of each place, but each car only so often.
class BestCarSandwichMetaPool : public SandwichMetaPool {
public:
    explicit BestCarSandwichMetaPool(const MetaPoolContext& context, int maxCarEntrances = 2)
        : SandwichMetaPool(context), _maxCarEntrances(maxCarEntrances) {}

protected:
    void LogPoolType() override;
    RawRivals Assemble(const Sandwich& sandwich) override;
    virtual void FormCarsEntrances(const Sandwich&) {}
    virtual int MaxEntrances(const std::string&) const { return _maxCarEntrances; }

private:
    int _maxCarEntrances;
};

// With a limit of its own, drawn for each car.
class IndividualEntrancesBestCarSandwichMetaPool final : public BestCarSandwichMetaPool {
public:
    explicit IndividualEntrancesBestCarSandwichMetaPool(const MetaPoolContext& context, int maxCarEntrancesBottom = 1,
                                                        int maxCarEntrancesTop = 4)
        : BestCarSandwichMetaPool(context), _bottom(maxCarEntrancesBottom), _top(maxCarEntrancesTop) {}

private:
    void LogPoolType() override;
    void FormCarsEntrances(const Sandwich& sandwich) override;
    int MaxEntrances(const std::string& carId) const override { return _limits.at(carId); }

    int _bottom;
    int _top;
    std::map<std::string, int> _limits;
};

// A random one of the faster cars first, then random cars that are no faster than the one above.
class OrderedRandomSandwichMetaPool final : public SandwichMetaPool {
public:
    explicit OrderedRandomSandwichMetaPool(const MetaPoolContext& context, int maxCarEntrances = 2,
                                           float cutoffPercentage = 0.5f)
        : SandwichMetaPool(context), _maxCarEntrances(maxCarEntrances), _cutoffPercentage(cutoffPercentage) {}

private:
    void LogPoolType() override;
    RawRivals Assemble(const Sandwich& sandwich) override;
    std::string FirstRival(std::vector<std::string> carIds) const;
    std::string OtherRival(std::vector<std::string> carIds, const RawRivals& rawRivals, std::size_t place,
                           const std::map<std::string, int>& entrances) const;

    int _maxCarEntrances;
    float _cutoffPercentage;
};

class FullRandomSandwichMetaPool final : public SandwichMetaPool {
public:
    using SandwichMetaPool::SandwichMetaPool;

private:
    void LogPoolType() override;
    RawRivals Assemble(const Sandwich& sandwich) override;
};

// Every car that fits anywhere, fastest first and not tuned to a place.
class AllSandwichCars final : public SandwichMetaPool {
public:
    using SandwichMetaPool::SandwichMetaPool;
    std::vector<MetaRival> Generate() override;

private:
    void LogPoolType() override;
    RawRivals Assemble(const Sandwich&) override { return {}; }
};

}
