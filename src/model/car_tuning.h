#pragma once

#include "model/track.h"

namespace Tavren::Models {

// One weight of the choice among rival generators.
struct PoolWeight {
    PoolStrategy Strategy = PoolStrategy::BestCar2;
    int Weight = 0;

    bool operator==(const PoolWeight&) const = default;
};

// One step of the accumulator mechanics: from this distance into a boosted span on, the factor holds.
struct Accumulate {
    float StartsAt = 0.0f;  // share of the raced track
    float AppendFactor = 0.0f;

    bool operator==(const Accumulate&) const = default;
    static void Describe(Engine::Description<Accumulate>& type);
};

// The balancing numbers that cars, pilots, race times and line-ups share.
struct Base {
    // The pilot's core value: CoreShiftFactor * s / (s + CoreFactor), at most CoreShiftFactor.
    float CoreFactor = 0.0f;
    float CoreShiftFactor = 0.0f;
    // Classes of how long a car's boost lasts, compared with its UseDistanceFactor.
    float UseTimeVeryShortFactor = 0.0f;
    float UseTimeShortFactor = 0.0f;
    float UseTimeMediumFactor = 0.0f;
    float UseTimeLongFactor = 0.0f;
    float UseTimeVeryLongFactor = 0.0f;
    float BaseBuffFactor = 0.0f;  // multiplies every surface factor in result times
    float BaseMetaScoreThreshold = 0.0f;
    // Seconds between the player and the rivals ahead (Fwd) and behind (Bwd).
    float FactorOffsetBaseFwd = 0.0f;
    float FactorOffsetStepFwd = 0.0f;
    float FactorOffsetNitroGap = 0.0f;
    float FactorOffsetBaseBwd = 0.0f;
    float FactorOffsetStepBwd = 0.0f;
    // How clearly a much stronger player wins and a much weaker one loses.
    float SuperiorityMultiplier = 0.0f;
    float SuperiorityThreshold = 0.0f;
    float MaxSuperiority = 0.0f;
    float InferiorityMultiplier = 0.0f;
    float InferiorityThreshold = 0.0f;
    float MaxInferiority = 0.0f;
    int BaselineMetaScore = 0;
    std::vector<int> MetaScoreByLevel;  // of a car; the first belongs to level 1
    // How steeply a race answers to a difference of meta scores.
    float DefaultGradientFactor = 0.0f;
    float GradientFactorMetaScoreOffset = 0.0f;
    float GradientFactorDenominator = 0.0f;
    float GradientFactorOffset = 0.0f;
    int MinCarLevelDeviation = 0;
    int MaxCarLevelDeviation = 0;
    int DefaultMinMetaScoreDeviation = 0;  // in quarter points
    float MinMetaScoreDeviationMultiplier = 0.0f;
    float MinMetaScoreDeviationOffset = 0.0f;
    int DefaultMaxMetaScoreDeviation = 0;
    std::optional<std::vector<PoolWeight>> DefaultPoolWeights;  // where a pool names no strategy
    int LegendaryCarMinCups = 0;
    float LegendaryCarProbability = 0.0f;
    int LegendaryCarMaxRMSDeviation = 0;

    class Builder;
    static void Describe(Engine::Description<Base>& type);
};
BUILDER(Base, CoreFactor, CoreShiftFactor, UseTimeVeryShortFactor, UseTimeShortFactor, UseTimeMediumFactor,
        UseTimeLongFactor, UseTimeVeryLongFactor, BaseBuffFactor, BaseMetaScoreThreshold, FactorOffsetBaseFwd,
        FactorOffsetStepFwd, FactorOffsetNitroGap, FactorOffsetBaseBwd, FactorOffsetStepBwd, SuperiorityMultiplier,
        SuperiorityThreshold, MaxSuperiority, InferiorityMultiplier, InferiorityThreshold, MaxInferiority,
        BaselineMetaScore, MetaScoreByLevel, DefaultGradientFactor, GradientFactorMetaScoreOffset,
        GradientFactorDenominator, GradientFactorOffset, MinCarLevelDeviation, MaxCarLevelDeviation,
        DefaultMinMetaScoreDeviation, MinMetaScoreDeviationMultiplier, MinMetaScoreDeviationOffset,
        DefaultMaxMetaScoreDeviation, DefaultPoolWeights, LegendaryCarMinCups, LegendaryCarProbability,
        LegendaryCarMaxRMSDeviation)

// "BestCar2:3, OrderedRandom:2"; a missing number is 0. Raises an error for anything else.
std::vector<PoolWeight> ParsePoolWeights(std::string_view text);
std::string ToText(const std::vector<PoolWeight>& weights);  // "BestCar2:3,OrderedRandom:2"

}
