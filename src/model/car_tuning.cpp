/*
 * Ties the balancing numbers to the field names they are stored under, and converts pool weights
 * between a list and one line of text. The description of Base holds those weights as text: its
 * getter goes through ToText and its setter through ParsePoolWeights. The two functions therefore
 * have to agree on the format, and a change to one needs the matching change in the other.
 */
#include "model/car_tuning.h"

#include "model/compact_text.h"

namespace Tavren::Models {

RECORD(Accumulate, "Tavren.Models.Engine.Accumulate, Tavren.Models") {
    type.Field("startsAt", &Accumulate::StartsAt).Field("appendFactor", &Accumulate::AppendFactor);
}

RECORD(Base, "Tavren.Models.Engine.Base, Tavren.Models") {
    type.Field("CoreFactor", &Base::CoreFactor).Field("CoreShiftFactor", &Base::CoreShiftFactor);
    type.Field("UseTimeVeryShortFactor", &Base::UseTimeVeryShortFactor);
    type.Field("UseTimeShortFactor", &Base::UseTimeShortFactor);
    type.Field("UseTimeMediumFactor", &Base::UseTimeMediumFactor);
    type.Field("UseTimeLongFactor", &Base::UseTimeLongFactor);
    type.Field("UseTimeVeryLongFactor", &Base::UseTimeVeryLongFactor);
    type.Field("BaseBuffFactor", &Base::BaseBuffFactor);
    type.Field("BaseMetaScoreThreshold", &Base::BaseMetaScoreThreshold);
    type.Field("FactorOffsetBaseFwd", &Base::FactorOffsetBaseFwd);
    type.Field("FactorOffsetStepFwd", &Base::FactorOffsetStepFwd);
    type.Field("FactorOffsetNitroGap", &Base::FactorOffsetNitroGap);
    type.Field("FactorOffsetBaseBwd", &Base::FactorOffsetBaseBwd);
    type.Field("FactorOffsetStepBwd", &Base::FactorOffsetStepBwd);
    type.Field("SuperiorityMultiplier", &Base::SuperiorityMultiplier);
    type.Field("SuperiorityThreshold", &Base::SuperiorityThreshold);
    type.Field("MaxSuperiority", &Base::MaxSuperiority);
    type.Field("InferiorityMultiplier", &Base::InferiorityMultiplier);
    type.Field("InferiorityThreshold", &Base::InferiorityThreshold);
    type.Field("MaxInferiority", &Base::MaxInferiority);
    // The stored names of this field and the next begin with Cars, unlike the members. Renaming a
    // member must leave the text as it is.
    type.Field("CarsBaselineMetaScore", &Base::BaselineMetaScore);
    type.Field("CarsBaseMetaScoreByLevel", &Base::MetaScoreByLevel);
    type.Field("DefaultGradientFactor", &Base::DefaultGradientFactor);
    type.Field("GradientFactorMetaScoreOffset", &Base::GradientFactorMetaScoreOffset);
    type.Field("GradientFactorDenominator", &Base::GradientFactorDenominator);
    type.Field("GradientFactorOffset", &Base::GradientFactorOffset);
    type.Field("MinCarLevelDeviation", &Base::MinCarLevelDeviation);
    type.Field("MaxCarLevelDeviation", &Base::MaxCarLevelDeviation);
    type.Field("DefaultMinMetaScoreDeviation", &Base::DefaultMinMetaScoreDeviation);
    type.Field("MinMetaScoreDeviationMultiplier", &Base::MinMetaScoreDeviationMultiplier);
    type.Field("MinMetaScoreDeviationOffset", &Base::MinMetaScoreDeviationOffset);
    type.Field("DefaultMaxMetaScoreDeviation", &Base::DefaultMaxMetaScoreDeviation);
    using Weights = std::optional<std::vector<PoolWeight>>;
    // Keeps an absent list apart from an empty one: without a value the getter gives an empty Any,
    // while a list with no entries gives an empty text. The setter returns a list whenever it
    // returns at all, so it never makes the member absent.
    type.Field("DefaultPoolWeights", &Base::DefaultPoolWeights, std::function([](const Weights& weights) {
                   return weights ? Engine::Any(ToText(*weights)) : Engine::Any();
               }),
               std::function([](const Engine::Any& text) -> Weights { return ParsePoolWeights(text.AsText()); }));
    type.Field("LegendaryCarMinCups", &Base::LegendaryCarMinCups);
    type.Field("LegendaryCarProbability", &Base::LegendaryCarProbability);
    type.Field("LegendaryCarMaxRMSDeviation", &Base::LegendaryCarMaxRMSDeviation);
}

// Entries follow the order of the text, and a strategy named twice gives two entries, since
// nothing is merged. An error in a later piece discards the earlier ones along with the local
// list.
std::vector<PoolWeight> ParsePoolWeights(std::string_view text) {
    std::vector<PoolWeight> weights;
    for (const std::string& piece : CompactText::Pieces(text)) {
        // Digits count as part of the name, because a strategy such as BestCar2 ends in one. In
        // "BestCar2:3" the 3 is then taken from what stands behind the name.
        const bool isFound =
            CompactText::FindName(piece, CompactText::Letters::AnyAndDigits, [&](CompactText::Name name) {
                const std::string_view digits = name.Behind.Digits();
                weights.push_back({CompactText::ParseEnum<PoolStrategy>(name.Text),
                                   digits.empty() ? 0 : CompactText::ParseInt(digits)});
                return true;
            });
        if (!isFound) throw Engine::FormatException("'" + piece + "' is not a strategy with its weight.");
    }
    return weights;
}

// The comma depends on the text so far, so it precedes every entry but the first. A weight of 0 is
// written out, as in "BestCar2:0".
std::string ToText(const std::vector<PoolWeight>& weights) {
    std::string text;
    for (const PoolWeight& weight : weights)
        text += (text.empty() ? "" : ",") + Engine::EnumText(weight.Strategy) + ":" + std::to_string(weight.Weight);
    return text;
}

}
