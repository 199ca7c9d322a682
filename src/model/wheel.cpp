/*
 * Turns the short reward texts of the fortune wheel into rewards and tells which places are open
 * at a number of cups. Boxes are recognised first, then collectables with a whole amount, and
 * whatever is left is tried as copies of a car. A parsed reward can afterwards be converted into
 * an event reward for display.
 */
#include "model/wheel.h"

#include "model/box.h"
#include "model/compact_text.h"
#include "model/event.h"

namespace Tavren::Models {

RECORD(WheelRewardValue, "Tavren.Models.Meta.WheelRewardValue, Tavren.Models") {
    type.Field("type", &WheelRewardValue::Type).Field("collectables", &WheelRewardValue::Collectable);
    type.Field("boxId", &WheelRewardValue::BoxId).Field("count", &WheelRewardValue::Count);
    type.Field("carValue", &WheelRewardValue::CarValue);
}

RECORD(WheelValuePool, "Tavren.Models.Meta.WheelValuePool, Tavren.Models") {
    type.Field("rewardValue", &WheelValuePool::RewardText).Field("winRate", &WheelValuePool::WinRate);
    type.Field("previewIndex", &WheelValuePool::PreviewIndex);
    type.Field("minRequiredCups", &WheelValuePool::MinRequiredCups);
    type.Field("maxRequiredCups", &WheelValuePool::MaxRequiredCups);
    type.Field("isLegendary", &WheelValuePool::IsLegendary);
    // Reward has no field of its own and is derived from the text here, so a text without a colon
    // raises its format error from this step.
    type.Finish([](WheelValuePool& pool) { pool.Reward = WheelExtensions::TryGetReward(pool.RewardText); });
}

RECORD(WheelSettings, "Tavren.Models.Meta.WheelSettings, Tavren.Models") {
    type.Field("AdditionalSpinCount", &WheelSettings::AdditionalSpinCount);
}

RECORD(WheelWrapper, "Tavren.Models.Params.WheelWrapper, Tavren.Models") {
    type.Field("values", &WheelWrapper::Values).Field("settings", &WheelWrapper::Settings);
}

namespace WheelExtensions {

namespace {

Shared<WheelRewardValue> ParseCarReward(std::string_view text) {
    Shared<WheelRewardValue> reward;
    CompactText::FindName(text, CompactText::Letters::Any, [&](CompactText::Name name) {
        const std::string_view digits = name.Behind.Digits();
        // A name counts only with digits behind it. One whose grade is unknown is still accepted
        // but leaves the reward null; "+epic:1" gives a count of 1, the grade Epic and NonExistent
        // set.
        if (digits.empty()) return false;
        const int count = CompactText::ParseInt(digits);
        if (const auto grade = CompactText::FindEnum<GradeType>(name.Text))
            reward = WheelRewardValue::Builder()
                         .Type(EventRewardType::Car)
                         .CarValue(Share(CarPoolValue{.NonExistent = name.HasPlus, .GradeType = grade}))
                         .Count(count)
                         .Build();
        return true;
    });
    return reward;
}

// Nothing for anything but a whole number of 32 bits.
std::optional<int> FindInt(std::string_view text) {
    const auto number = Engine::ParseInteger(text);
    // The range is checked before the cast, so 3000000000 gives nothing instead of a wrapped
    // number.
    return number && *number >= INT32_MIN && *number <= INT32_MAX ? std::optional(int(*number)) : std::nullopt;
}

}

Shared<WheelRewardValue> TryGetReward(std::string_view text) {
    const std::vector<std::string> parts = Engine::Split(text, ':');
    if (parts.size() < 2) throw Engine::FormatException("'" + std::string(text) + "' is no reward: it has no colon.");
    const std::string_view head = Engine::Trim(parts[0]);
    const std::string_view tail = Engine::Trim(parts[1]);
    if (head == "box") return WheelRewardValue::Builder().Type(EventRewardType::Box).BoxId(std::string(tail)).Build();
    const auto type = CompactText::FindEnum<CollectableType>(head);
    const std::optional<int> amount = FindInt(tail);
    // The whole text goes on, since the car's name and its plus are searched in it. A known
    // collectable without a whole amount ends up here as well.
    if (!type || !amount) return ParseCarReward(text);
    return WheelRewardValue::Builder()
        .Type(EventRewardType::Collectable)
        .Collectable(Models::Collectable{*type, *amount})
        .Build();
}

bool Available(const WheelValuePool& pool, int cups) {
    // An upper bound at or below the lower one is ignored: 100 and 0 mean from 100 on, while 100
    // and 300 include both ends.
    return cups >= pool.MinRequiredCups &&
           (pool.MaxRequiredCups <= pool.MinRequiredCups || cups <= pool.MaxRequiredCups);
}

}

Shared<EventReward> WheelRewardValueExtensions::AsEventRewardForInfo(const WheelRewardValue& value) {
    // Without a car or a grade the card falls back to Common. That is also set for boxes and
    // amounts, so Type tells whether it matters.
    return EventReward::Builder()
        .Type(value.Type == EventRewardType::Car ? EventRewardType::Card : value.Type)
        .Collectable(value.Collectable)
        .Card(value.CarValue ? value.CarValue->GradeType.value_or(GradeType::Common) : GradeType::Common)
        .Count(value.Count)
        .BoxId(value.BoxId)
        .Build();
}

}
