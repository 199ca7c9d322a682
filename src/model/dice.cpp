/*
 * Describes the dice records and draws what a cell pays. Cell options stay text until a roll:
 * AsReward calls AsValue, which parses them through Values and TryParse, picks one by its weight,
 * and then an amount is drawn between its bounds. Progress rewards take the other way and are
 * parsed in their record's Finish step. Both draws use the caller's generator, so their order is
 * part of the outcome.
 */
#include "model/dice.h"

#include "model/compact_text.h"
#include "model/weighted_pick.h"

namespace Tavren::Models {

RECORD(DiceReward, "Tavren.Models.Meta.DiceReward, Tavren.Models") {
    type.Field("type", &DiceReward::Type).Field("collectables", &DiceReward::Collectable);
    type.Field("boxId", &DiceReward::BoxId).Field("sourceType", &DiceReward::SourceType);
}

// The options are kept as the raw text, without a Finish step, because Values parses them on
// demand.
RECORD(DiceCell, "Tavren.Models.Meta.DiceCell, Tavren.Models") {
    type.Field("index", &DiceCell::Index).Field("values", &DiceCell::ValuesText);
}

RECORD(DiceProgressReward, "Tavren.Models.Meta.DiceProgressReward, Tavren.Models") {
    type.Field("flags", &DiceProgressReward::Flags).Field("reward", &DiceProgressReward::RewardText);
    type.Finish([](DiceProgressReward& step) { step.Reward = DiceProgressReward::TryGetReward(step.RewardText); });
}

// These keys start with a capital, unlike those of the other dice records.
RECORD(DiceSettingsWrapper, "Tavren.Models.Meta.DiceSettingsWrapper, Tavren.Models") {
    type.Field("FlagsTileBaseValue", &DiceSettingsWrapper::FlagsTileBaseValue);
    type.Field("FlagsTileBonus", &DiceSettingsWrapper::FlagsTileBonus);
    type.Field("FinishFlagsAmount", &DiceSettingsWrapper::FinishFlagsAmount);
    type.Field("PitStopRollsAmount", &DiceSettingsWrapper::PitStopRollsAmount);
    type.Field("DiceMaxCount", &DiceSettingsWrapper::DiceMaxCount);
    type.Field("SingleDiceRefreshSeconds", &DiceSettingsWrapper::SingleDiceRefreshSeconds);
    type.Field("FirstGameKeysCells", &DiceSettingsWrapper::FirstGameKeysCells);
}

RECORD(DicesWrapper, "Tavren.Models.Params.DicesWrapper, Tavren.Models") {
    type.Field("values", &DicesWrapper::Values).Field("progress", &DicesWrapper::Progress);
    type.Field("settings", &DicesWrapper::Settings);
}

RECORD(DiceIndex, "Tavren.Models.Meta.DiceIndex, Tavren.Models") {
    type.Field("diceSocketId", &DiceIndex::DiceSocketId).Field("currentPathIndex", &DiceIndex::CurrentPathIndex);
    type.Field("totalFlagsTileValue", &DiceIndex::TotalFlagsTileValue).Field("rollCount", &DiceIndex::RollCount);
    type.Field("activeSubPath", &DiceIndex::ActiveSubPath).Field("pitStopRolls", &DiceIndex::PitStopRolls);
}

// Reads "Soft:100:250:3.5" as Soft, from 100 to 250, with weight 3.5. Where the form doesn't fit,
// the reader returns false and FindName goes on to the next name. Amounts take no sign, so
// "Soft:-1:5:1" gives nothing.
std::optional<DiceCellValue> DiceCellValue::TryParse(std::string_view text) {
    std::optional<DiceCellValue> value;
    CompactText::FindName(text, CompactText::Letters::Any, [&](CompactText::Name name) {
        // The reader has its own copy of the name, so moving this cursor doesn't disturb the
        // search.
        CompactText::Cursor& rest = name.Behind;
        const std::string_view min = rest.Digits();
        if (min.empty() || !rest.Take(':')) return false;
        const std::string_view max = rest.Digits();
        if (max.empty() || !rest.Take(':')) return false;
        const std::string_view rate = rest.Decimal();
        if (rate.empty()) return false;
        // The type is looked up only after the whole form has matched. An unknown one therefore
        // raises an error instead of letting the search go on.
        value = {CompactText::ParseEnum<Models::CollectableType>(name.Text), CompactText::ParseInt(min),
                 CompactText::ParseInt(max), float(Engine::ParseNumber(rate).value_or(0.0))};
        return true;
    });
    return value;
}

// Pieces of another form are dropped, among them the empty one behind a trailing comma. Errors
// from TryParse pass through to the roll.
std::vector<DiceCellValue> DiceCell::Values() const {
    std::vector<DiceCellValue> values;
    for (const std::string& piece : CompactText::Pieces(ValuesText))
        if (const std::optional<DiceCellValue> value = DiceCellValue::TryParse(piece)) values.push_back(*value);
    return values;
}

Shared<DiceReward> DiceProgressReward::TryGetReward(std::string_view text) {
    if (text.empty()) return nullptr;
    const std::vector<std::string> parts = Engine::Split(text, ':');
    if (parts.size() < 2) throw Engine::FormatException("'" + std::string(text) + "' is no reward.");
    const std::string value(Engine::Trim(parts[1]));
    if (Engine::Trim(parts[0]) == "box") return DiceReward::Builder().Type(DiceRewardType::Box).BoxId(value).Build();
    // FindEnum trims by itself, so the head needs no trimming here. An unknown type gives null
    // before its amount is looked at.
    const auto type = CompactText::FindEnum<CollectableType>(parts[0]);
    if (!type) return nullptr;
    // Type and SourceType keep their defaults, Collectable and Progress, which are the right ones
    // for this reward.
    return DiceReward::Builder().Collectable(Collectable{*type, CompactText::ParseInt(value)}).Build();
}

// The weights needn't add up to 1, as their sum goes along to the pick: rates of 3.5 and 0.5 give
// a total of 4. If nothing is picked, the error names the cell.
DiceCellValue DiceCellExtensions::AsValue(const DiceCell& cell, Engine::Random& generator) {
    const std::vector<DiceCellValue> values = cell.Values();
    float total = 0.0f;
    for (const DiceCellValue& value : values)
        total += value.Rate;
    const DiceCellValue* picked = PickByRate(values, total, generator);
    if (!picked)
        throw Engine::InvalidOperationException("failed to generate value for dice: " + std::to_string(cell.Index));
    // Returns a copy, since the pointer leads into the local list.
    return *picked;
}

// The option has to be drawn first because it sets the bounds of the amount. Swapping or adding
// draws would change what a given generator state pays.
Shared<DiceReward> DiceCellExtensions::AsReward(const DiceCell& cell, Engine::Random& generator) {
    const DiceCellValue value = AsValue(cell, generator);
    const int amount = DrawAmount(value.Min, value.Max, generator);
    return DiceReward::Builder()
        .SourceType(DiceRewardSourceType::Cell)
        .Collectable(Collectable{value.CollectableType, amount})
        .Build();
}

}
