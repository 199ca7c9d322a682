/*
 * Maps events, their races and the player's progress in them to stored fields, and works out what
 * the texts of a race mean. A race reaches its parsed state by two ways, the Finish step of its
 * record or Chain::Create, and both run Parse to fill Id, Index and Reward. The chain functions
 * build on that: TryGetReward serves Parse itself, while AsTrackPool needs the Id that Parse has
 * set. Event derives its Cups in a Finish step too, but turns an error into 0 where a chain lets
 * it through.
 */
#include "model/event.h"

#include "model/box_result.h"
#include "model/compact_text.h"

namespace Tavren::Models {

RECORD(Trigger, "Tavren.Models.Meta.Trigger, Tavren.Models") {
    type.Field("type", &Trigger::Type).Field("value", &Trigger::Value);
}

// Cups and the special mark are not among the fields: the first is worked out below, the second is
// set on the template in memory.
RECORD(Event, "Tavren.Models.Meta.Event, Tavren.Models") {
    type.Field("templateId", &Event::TemplateId).Field("visualType", &Event::VisualType);
    type.Field("displayAsResearch", &Event::DisplayAsResearch);
    type.Field("localizationPrefix", &Event::LocalizationPrefix).Field("triggers", &Event::Triggers);
    type.Field("durationSeconds", &Event::DurationSeconds).Field("allowedGradeTypes", &Event::AllowedGradeTypes);
    type.Field("allowedSurfaceTypes", &Event::AllowedSurfaceTypes);
    type.Field("requiredCarLevel", &Event::RequiredCarLevel).Field("viewSoftValue", &Event::ViewSoftValue);
    type.Field("retryHardValue", &Event::RetryHardValue).Field("chainId", &Event::ChainId);
    type.Field("poolId", &Event::PoolId);
    // A broken trigger fails who asks for it, not the reading of the whole document.
    type.Finish([](Event& event) {
        // Catches the engine's errors alone; an exception of another kind still passes through.
        try {
            event.Cups = EventExtensions::CupsValue(event);
        } catch (const Engine::Error&) {
            // From here on, a broken trigger looks like a bound of 0 to those who read Cups.
            // Calling CupsValue directly still raises the error.
            event.Cups = 0;
        }
    });
}

RECORD(EventReward, "Tavren.Models.Meta.EventReward, Tavren.Models") {
    type.Field("type", &EventReward::Type).Field("card", &EventReward::Card);
    type.Field("collectables", &EventReward::Collectable).Field("boxId", &EventReward::BoxId);
    type.Field("carId", &EventReward::CarId).Field("count", &EventReward::Count);
}

// The fields are the texts and numbers as written. Id, Index and Reward are missing because Parse
// derives them, so a change to IndexedId or RewardValue needs another Parse to reach them.
RECORD(Chain, "Tavren.Models.Meta.Chain, Tavren.Models") {
    type.Field("indexedId", &Chain::IndexedId).Field("rewardValue", &Chain::RewardValue);
    type.Field("trackId", &Chain::TrackId).Field("baseMetaScore", &Chain::BaseMetaScore);
    type.Field("requiredCarLevel", &Chain::RequiredCarLevel).Field("gradientFactor", &Chain::GradientFactor);
    type.Field("minMetaScoreDeviation", &Chain::MinMetaScoreDeviation);
    type.Field("maxMetaScoreDeviation", &Chain::MaxMetaScoreDeviation);
    type.Field("requiredPlace", &Chain::RequiredPlace).Field("targetPlace", &Chain::TargetPlace);
    type.Field("rivalsCount", &Chain::RivalsCount);
    // Nothing is caught here, so a chain with a malformed id or reward raises its error while it
    // is being finished.
    type.Finish([](Chain& chain) { chain.Parse(); });
}

RECORD(RangeValue, "Tavren.Models.Meta.RangeValue, Tavren.Models") {
    type.Field("min", &RangeValue::Min).Field("max", &RangeValue::Max).Field("step", &RangeValue::Step);
}

// The key for Rewards is "rewardsValues"; the last race's reward has its own field.
RECORD(Pool, "Tavren.Models.Meta.Pool, Tavren.Models") {
    type.Field("id", &Pool::Id).Field("chainLength", &Pool::ChainLength).Field("rivalsCount", &Pool::RivalsCount);
    type.Field("requiredPlace", &Pool::RequiredPlace).Field("rewardsValues", &Pool::Rewards);
    type.Field("lastReward", &Pool::LastReward).Field("includeTracks", &Pool::IncludeTracks);
    type.Field("excludeTracks", &Pool::ExcludeTracks).Field("baseScaleFactors", &Pool::BaseScaleFactors);
    type.Field("carLevelFactors", &Pool::CarLevelFactors).Field("orderBy", &Pool::OrderBy);
}

RECORD(EventsWrapper, "Tavren.Models.Params.EventsWrapper, Tavren.Models") {
    type.Field("events", &EventsWrapper::Events).Field("chains", &EventsWrapper::Chains);
    type.Field("pools", &EventsWrapper::Pools);
}

// A static chain is stored by its id, but generated races are stored whole in the socket, as there
// is no shared chain to look them up in.
RECORD(EventSocket, "Tavren.Models.Meta.EventSocket, Tavren.Models") {
    type.Field("id", &EventSocket::Id).Field("templateId", &EventSocket::TemplateId);
    type.Field("activeGroup", &EventSocket::ActiveGroup).Field("viewed", &EventSocket::Viewed);
    type.Field("presented", &EventSocket::Presented).Field("completed", &EventSocket::Completed);
    type.Field("rulesRead", &EventSocket::RulesRead);
    type.Field("visualType", &EventSocket::VisualType).Field("createdAt", &EventSocket::CreatedAt);
    type.Field("currentIndex", &EventSocket::CurrentIndex).Field("serialNumber", &EventSocket::SerialNumber);
    type.Field("staticChainId", &EventSocket::StaticChainId).Field("dynamicChain", &EventSocket::DynamicChain);
    type.Field("entryValue", &EventSocket::EntryValue).Field("wonPlace", &EventSocket::WonPlace);
}

RECORD(EventIndex, "Tavren.Models.Meta.EventIndex, Tavren.Models") {
    type.Field("type", &EventIndex::Type).Field("templateId", &EventIndex::TemplateId);
    type.Field("visualType", &EventIndex::VisualType).Field("completedAt", &EventIndex::CompletedAt);
    type.Field("activeGroup", &EventIndex::ActiveGroup).Field("reoccursAt", &EventIndex::ReoccursAt);
    type.AllOrNothing();
}

RECORD(EventCounter, "Tavren.Models.Meta.EventCounter, Tavren.Models") {
    type.Field("templateId", &EventCounter::TemplateId).Field("eventCount", &EventCounter::EventCount);
}

RECORD(EventContext, "Tavren.Models.Meta.EventContext, Tavren.Models") {
    type.Field("socket", &EventContext::Socket).Field("chain", &EventContext::Chain);
}

RECORD(EventResult, "Tavren.Models.Meta.EventResult, Tavren.Models") {
    type.Field("socket", &EventResult::Socket).Field("complete", &EventResult::Complete);
    type.Field("reward", &EventResult::Reward).Field("boxResult", &EventResult::BoxResult);
}

RECORD(EventLock, "Tavren.Models.Meta.EventLock, Tavren.Models") {
    type.Field("reoccursAt", &EventLock::ReoccursAt);
}

// Works on its own copy and shares it only once Parse has succeeded, so whoever gets the result
// finds Id, Index and Reward filled in.
Shared<Chain> Chain::Create(Chain chain) {
    chain.Parse();
    return Share(std::move(chain));
}

// Splits "forestCup:2" into the Id "forestCup" and the Index 2. Blanks around the index are
// accepted, but the Id is taken as it stands. Parts behind a second colon are ignored.
void Chain::Parse() {
    const std::vector<std::string> parts = Engine::Split(IndexedId, ':');
    if (parts.size() < 2) throw Engine::FormatException("'" + IndexedId + "' is no id with the index of a race.");
    Id = parts[0];
    Index = CompactText::ParseInt(parts[1]);
    // An empty reward text raises an error too, since it has no colon; a race can't leave its
    // reward out.
    Reward = ChainExtensions::TryGetReward(RewardValue);
}

// Tells three forms apart: "box:silver" is a box, "soft:500" a collectable, and any other name
// counts as the id of a car, so "carId:3" gives three copies of it. There is no case for an
// unknown name, which means that a misspelled collectable comes out as a car.
Shared<EventReward> ChainExtensions::TryGetReward(std::string_view text) {
    const std::vector<std::string> parts = Engine::Split(text, ':');
    if (parts.size() < 2) throw Engine::FormatException("'" + std::string(text) + "' is no reward.");
    const std::string name(Engine::Trim(parts[0]));
    const std::string value(Engine::Trim(parts[1]));
    if (name == "box") return EventReward::Builder().Type(EventRewardType::Box).BoxId(value).Build();

    // Read before the name is looked up because collectables and cars both need it. A box has
    // returned by now, so its value may be any text.
    const int count = CompactText::ParseInt(value);
    // Collectables come first, so a car whose id equals a collectable's name, in any case, or is a
    // plain number can't be given this way.
    if (const auto type = CompactText::FindEnum<CollectableType>(name))
        return EventReward::Builder().Collectable(Collectable{*type, count}).Build();
    return EventReward::Builder().Type(EventRewardType::Car).CarId(name).Count(count).Build();
}

// With a required place of 3, places 1 to 3 pass and 4 fails. Without one, the place is compared
// with itself, so every place from 1 on passes; 0 fails either way.
bool ChainExtensions::IsPassed(const Chain& step, int place) {
    return place >= 1 && place <= step.RequiredPlace.value_or(place);
}

// The step must have been parsed, or its Id is still empty. The Index is not part of the pool's
// id, so all races of "forestCup" share "chain-forestCup" though their tuning may differ.
// RequiredPlace stays behind, as it decides about passing and not about the tuning.
Shared<TrackPool> ChainExtensions::AsTrackPool(const Chain& step) {
    return TrackPool::Builder()
        .Id("chain-" + step.Id)
        .RequiredBaseMetaScore(step.BaseMetaScore)
        .RequiredCarLevel(step.RequiredCarLevel)
        .GradientFactor(step.GradientFactor)
        .MinMetaScoreDeviation(step.MinMetaScoreDeviation)
        .MaxMetaScoreDeviation(step.MaxMetaScoreDeviation)
        .TargetPlace(step.TargetPlace)
        .Build();
}

}
