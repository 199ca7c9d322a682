/*
 * Maps the daily deals to their stored fields and turns their compact texts into rewards and
 * prices. A pool value keeps its reward as text, and its Finish step derives the Reward from it
 * through TryParseReward, which tries a box, then a collectable, then a car grade. The functions
 * at the end work on finished records: they line up the six sockets and express a deal's price as
 * a collectable or a subtraction.
 */
#include "model/daily.h"

#include "model/compact_text.h"

namespace Tavren::Models {

RECORD(DailyCarPoolValue, "Tavren.Models.Meta.DailyCarPoolValue, Tavren.Models") {
    type.Field("nonExistent", &DailyCarPoolValue::NonExistent).Field("gradeType", &DailyCarPoolValue::GradeType);
    type.Field("value", &DailyCarPoolValue::Value);
}

// The key "collectables" is a plural, but the member holds one collectable at most.
RECORD(DailyReward, "Tavren.Models.Meta.DailyReward, Tavren.Models") {
    type.Field("type", &DailyReward::Type).Field("collectables", &DailyReward::Collectable);
    type.Field("boxId", &DailyReward::BoxId).Field("carPoolValue", &DailyReward::CarPoolValue);
    type.Field("carReward", &DailyReward::CarReward);
}

RECORD(DailyPoolValue, "Tavren.Models.Meta.DailyPoolValue, Tavren.Models") {
    type.Field("value", &DailyPoolValue::Value).Field("profitFactor", &DailyPoolValue::ProfitFactor);
    type.Field("priceType", &DailyPoolValue::PriceType).Field("priceValue", &DailyPoolValue::PriceValue);
    type.Field("dropWeight", &DailyPoolValue::DropWeight);
    type.Field("minRequiredCups", &DailyPoolValue::MinRequiredCups);
    type.Field("maxRequiredCups", &DailyPoolValue::MaxRequiredCups);
    // Reward is no field of its own, so it has to be derived here, once Value is known. An error
    // from a malformed text is not caught at this point.
    type.Finish([](DailyPoolValue& value) { value.Reward = TryParseReward(value.Value); });
}

RECORD(DailyWrapper, "Tavren.Models.Params.DailyWrapper, Tavren.Models") {
    type.Field("socket1", &DailyWrapper::Socket1).Field("socket2", &DailyWrapper::Socket2);
    type.Field("socket3", &DailyWrapper::Socket3).Field("socket4", &DailyWrapper::Socket4);
    type.Field("socket5", &DailyWrapper::Socket5).Field("socket6", &DailyWrapper::Socket6);
}

RECORD(DailySocket, "Tavren.Models.Meta.DailySocket, Tavren.Models") {
    type.Field("index", &DailySocket::Index).Field("acquired", &DailySocket::Acquired);
    type.Field("profitFactor", &DailySocket::ProfitFactor).Field("priceType", &DailySocket::PriceType);
    type.Field("priceValue", &DailySocket::PriceValue).Field("reward", &DailySocket::Reward);
    type.AllOrNothing();
}

RECORD(DailyIndex, "Tavren.Models.Meta.DailyIndex, Tavren.Models") {
    type.Field("updatedAt", &DailyIndex::UpdatedAt).Field("sockets", &DailyIndex::Sockets);
}

namespace {

// Reads "+epic:1" as one card of an epic car that the player doesn't own yet. Gives null for an
// unknown grade or an amount beyond 32 bits, where a collectable would raise an error.
Shared<DailyReward> ParseCarReward(std::string_view text) {
    Shared<DailyReward> reward;
    CompactText::FindName(text, CompactText::Letters::Any, [&](CompactText::Name name) {
        const auto grade = CompactText::FindEnum<GradeType>(name.Text);
        const auto count = Engine::ParseInteger(name.Behind.Digits());
        // Digits takes no sign, so the count can't be negative and the upper bound is enough to
        // make the cast below fit.
        if (grade && count && *count <= INT32_MAX)
            reward = DailyReward::Builder()
                         .Type(DailyRewardType::Car)
                         .CarPoolValue(Share(DailyCarPoolValue{name.HasPlus, grade, int(*count)}))
                         .Build();
        // Ends the search at the first name even if it gave no reward, so a grade further on in
        // the text is not considered.
        return true;
    });
    return reward;
}

}

// The order decides what a head means: a name that is both a collectable and a grade would be read
// as a collectable. "soft:500" becomes 500 of Soft, and whatever follows a second colon is ignored
// for boxes and collectables.
Shared<DailyReward> DailyPoolValue::TryParseReward(std::string_view text) {
    if (text.empty()) return nullptr;
    const std::vector<std::string> parts = Engine::Split(text, ':');
    if (parts.size() < 2) throw Engine::FormatException("'" + std::string(text) + "' is no reward: it has no colon.");
    const std::string_view head = Engine::Trim(parts[0]);
    const std::string_view tail = Engine::Trim(parts[1]);
    // This comparison heeds case, unlike the enum names below.
    if (head == "box") return DailyReward::Builder().Type(DailyRewardType::Box).BoxId(std::string(tail)).Build();
    if (const auto type = CompactText::FindEnum<CollectableType>(head))
        return DailyReward::Builder()
            .Type(DailyRewardType::Collectable)
            .Collectable(Models::Collectable{*type, CompactText::ParseInt(tail)})
            .Build();
    // Passes the whole text, since the grade is found by its colon and the plus is read from in
    // front of it.
    return ParseCarReward(text);
}

namespace DailyExtensions {

// Position 0 holds Socket1 and position 5 holds Socket6, so positions count from 0 while the names
// count from 1.
std::array<List<DailyPoolValue>, 6> AsPoolValues(const DailyWrapper& wrapper) {
    return {wrapper.Socket1, wrapper.Socket2, wrapper.Socket3, wrapper.Socket4, wrapper.Socket5, wrapper.Socket6};
}

std::optional<Collectable> AsPriceCollectableOrDefault(const DailySocket& socket) {
    switch (socket.PriceType) {
        case PriceType::Hard:
            return Collectable{CollectableType::Hard, socket.PriceValue};
        case PriceType::Soft:
            return Collectable{CollectableType::Soft, socket.PriceValue};
        // Free deals and those paid with an advertisement end here; their PriceValue is ignored.
        default:
            return std::nullopt;
    }
}

// Without a price in currency the result is a default Subtract, so the caller has no missing value
// to handle.
Subtract AsSubtractCollectableOrDefault(const DailySocket& socket) {
    const std::optional<Collectable> price = AsPriceCollectableOrDefault(socket);
    return price ? Subtract{{*price}} : Subtract();
}

}

}
