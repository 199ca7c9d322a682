/*
 * Translates the game's analytics events into calls on the harbor service. Each supported event
 * class has a Tell overload that picks the call and shapes its arguments, often with extra data as
 * JSON. The route table at the end lists those classes and finds the right overload at run time by
 * trying them in turn. Match only asks whether there is a route; Route also builds a snapshot of
 * the player, which the overloads share through Routing.
 */
#include "services/analytics/harbor_routes.h"

#include "base/harbor_service.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/dice.h"
#include "model/find_by.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/store.h"

namespace Tavren::Services {

using namespace Models;
using Engine::AnyMap;
using Engine::EnumText;

namespace {

std::string Json(AnyMap members) {
    return Engine::ToJson(Engine::Any(std::move(members)), Engine::JsonProfile::Plain);
}

// What a route works with.
struct Routing {
    // Both references are borrowed for the length of one Route call, so a Tell must not keep the
    // Routing.
    IHarborService& Harbor;
    const HarborAnalyticsContext& Context;
    std::string Player;  // a snapshot of the player, as JSON

    // Properties must not be null here, nor in PlayerJson.
    const Properties& Record() const { return *Context.Properties; }
};

std::string PlayerJson(const HarborAnalyticsContext& context) {
    const Properties& record = *context.Properties;
    const CompositeCollectable& bag = record.Collectables;
    // A player without a pilot is reported with the values of a default one.
    const Pilot pilot = record.Pilot ? *record.Pilot : Pilot{};
    // Counts the sockets that hold a box, not the sockets. The sockets themselves must not be
    // null.
    const auto boxes = std::ranges::count_if(record.BoxSockets, [](const auto& socket) { return !!socket->Box; });
    using enum CollectableType;
    // The league and the score come from the context, because the caller has to wait for them; the
    // rest is read from the player's record. Cups are sent twice, at the top and among the
    // currencies. The keys are what the receiver sees, so renaming one changes the reported data.
    return Json({{"raceIndex", RaceIndexExtensions::CountRaces(record.RaceIndex)},
                 {"league", EnumText(context.LeagueType)},
                 {"cups", bag.Safe(Cups)},
                 {"track", ""},
                 {"metaScore", context.BaseMetaScore},
                 {"plain", pilot.Plain},
                 {"offroad", pilot.OffRoad},
                 {"ice", pilot.Icy},
                 {"rain", pilot.Rainy},
                 {"boxes", int(boxes)},
                 {"currencies", AnyMap{{"soft", bag.Safe(Soft)},
                                       {"hard", bag.Safe(Hard)},
                                       {"cups", bag.Safe(Cups)},
                                       {"nitro", bag.Safe(Nitro)},
                                       {"tickets", bag.Safe(Tickets)},
                                       {"dumbbells", bag.Safe(SimpleDumbbell)},
                                       {"goldenDumbbells", bag.Safe(GoldenDumbbell)},
                                       {"flags", bag.Safe(Flags)},
                                       {"dice", bag.Safe(SimpleDice)},
                                       {"magicDice", bag.Safe(MagicDice)},
                                       {"keys", bag.Safe(Keys)}}}});
}

// ---- The application and the tutorial

void Tell(const BaseAppLoaded&, const Routing& to) {
    to.Harbor.TrackApplicationLoaded();
}

void Tell(const BaseTutorialStepComplete& event, const Routing& to) {
    // The step's name is looked up in the event's own arguments under "stepType".
    to.Harbor.TrackTutorialStep("fpp", Engine::Any(*event.Args())["stepType"].AsText());
}

void Tell(const BaseTutorialComplete&, const Routing& to) {
    to.Harbor.TrackTutorialCompleted();
}

// ---- Races

std::string TagOf(const RaceAnalyticsEvent& event) {
    // Colons become underscores: "a:1" is sent as "a_1".
    return Engine::Replace(event.IndexedTrackId, ":", "_");
}

// The members common to race starts and finishes, for levels and events alike. The callers add
// their own before turning it into JSON, which is why it returns a map and not text.
AnyMap RaceExtra(const RaceAnalyticsEvent& event, int placeIndex, int placeDeviation, std::string nitroUseSeconds) {
    // The factor always has two decimals and then loses its point, so 1.5 becomes "1.50" and then
    // "150", and pool "p" is sent as "p_150".
    const std::string cupsFactor = Engine::Replace(Engine::Format("{0:n2}", event.CupsFactor), ".", "");
    return {{"placeIndex", placeIndex},
            {"placeDeviation", placeDeviation},
            {"trackPoolId", event.TrackPoolId + "_" + cupsFactor},
            {"carBaseId", event.CarBaseId},
            {"nitroUseSeconds", std::move(nitroUseSeconds)}};
}

std::string LevelExtra(AnyMap race, bool isRecommended) {
    // Appended after the common members; the map is taken by value, so the caller's own copy is
    // left alone unless it is moved in.
    race.emplace_back("recommendedCar", isRecommended ? "Yes" : "No");
    return Json(std::move(race));
}

std::string EventExtra(AnyMap race, const std::string& templateId, int eventNumber, const char* winStatus) {
    race.emplace_back("templateId", templateId);
    race.emplace_back("eventNumber", eventNumber);
    race.emplace_back("winStatus", winStatus);
    return Json(std::move(race));
}

void Tell(const CoreRaceLevelStart& event, const Routing& to) {
    // At the start there is no place or nitro time yet, so zeros and an empty text fill the same
    // members that the finish sends.
    to.Harbor.TrackLevelStarted(TagOf(event), event.RankNumber, 0,
                                LevelExtra(RaceExtra(event, 0, 0, ""), event.IsRecommended), 0, to.Player);
}

void Tell(const CoreRaceLevelFinish& event, const Routing& to) {
    AnyMap race =
        RaceExtra(event, event.PlaceIndex, event.PlaceDeviation, Engine::Format("{0:n2}", event.NitroUseSeconds));
    // The cups received go where the start sends 0.
    to.Harbor.TrackLevelCompleted(TagOf(event), event.RankNumber, event.CupsReceived,
                                  LevelExtra(std::move(race), event.IsRecommended), 0, to.Player);
}

void Tell(const CoreRaceEventFinish& event, const Routing& to) {
    // The event carries no use for a place deviation here, so that member is 0.
    AnyMap race = RaceExtra(event, event.PlaceIndex, 0, Engine::Format("{0:n2}", event.NitroUseSeconds));
    to.Harbor.TrackLevelExtraCompleted(
        TagOf(event), event.PlaceIndex, event.ChainIndex,
        EventExtra(std::move(race), event.TemplateId, event.EventNumber, event.IsComplete ? "win" : "fail"), to.Player);
}

void Tell(const CoreRaceEventStart& event, const Routing& to) {
    // The result isn't known at the start, so "undefined" stands where the finish says "win" or
    // "fail".
    to.Harbor.TrackLevelExtraStarted(TagOf(event), event.ChainIndex,
                                     EventExtra(RaceExtra(event, 0, 0, ""), event.TemplateId, 0, "undefined"),
                                     to.Player);
}

// ---- Resources and purchases

void Tell(const PurchaseComplete& event, const Routing& to) {
    // A purchase without a native product is not reported.
    if (event.NativeProduct) to.Harbor.TrackPurchase(*event.NativeProduct);
}

// Where it came from or went to, with the product's own name: "StoreSoft_pack".
std::string PlaceOf(std::string place, const Shared<Models::Product>& product) {
    // Without a product the place is the plain source or sink.
    if (!product) return place;
    std::string id = Engine::Replace(product->ProductId, "io.dunmere.tavren.", "");
    // Only the first letter is raised: "soft_pack" splits into "s" and "oft_pack" and gives
    // "Soft_pack". Cutting by the size of that letter keeps the rest whole even if it takes
    // several bytes.
    const std::string first = Engine::FirstLetters(id, 1);
    return place + Engine::ToUpper(first) + id.substr(first.size());
}

void Tell(const ResourceSpent& event, const Routing& to) {
    const auto [type, amount] = event.Collectable;
    // The amount is added to what the record holds: 70 held and 30 spent give 100. The sum is made
    // in double and then limited to the int range, so it can't overflow.
    const int total = Engine::SaturateToInt32(double(to.Record().Collectables.Safe(type)) + amount);
    const std::string place = PlaceOf(EnumText(event.SinkType), event.Product);
    // Hard and soft currency have calls of their own. Other types share TrackEvent, where the type
    // becomes part of the name, as in "cups_outcome", and the player's snapshot goes along.
    if (type == CollectableType::Hard)
        to.Harbor.TrackHardOutcome(amount, total, place);
    else if (type == CollectableType::Soft)
        to.Harbor.TrackSoftOutcome(amount, total, place);
    else
        to.Harbor.TrackEvent(Engine::ToLower(EnumText(type)) + "_outcome", amount, total, place, to.Player);
}

void Tell(const ResourceReceived& event, const Routing& to) {
    const auto [type, amount] = event.Collectable;
    // The mirror of spending: the amount is taken off what the record holds, so 100 held and 30
    // received give 70. The difference is made in 64 bits and never falls below 0: 20 held and 50
    // received give 0.
    const int total = int(std::max<std::int64_t>(0, std::int64_t(to.Record().Collectables.Safe(type)) - amount));
    const std::string place = PlaceOf(EnumText(event.SourceType), event.Product);
    if (type == CollectableType::Hard)
        to.Harbor.TrackHardIncome(amount, total, place);
    else if (type == CollectableType::Soft)
        to.Harbor.TrackSoftIncome(amount, total, place);
    else
        to.Harbor.TrackEvent(Engine::ToLower(EnumText(type)) + "_income", amount, total, place, to.Player);
}

// ---- Boxes

int SerialOf(const std::optional<int>& serialNumber, const Routing& to) {
    // The event's own number wins whenever it is set, even if it is 0; otherwise the record's
    // current one is used.
    return serialNumber.value_or(to.Record().BoxSerialNumber);
}

void Tell(const MetaBoxStartOpen& event, const Routing& to) {
    to.Harbor.TrackEvent("box_start_open", SerialOf(event.SerialNumber, to), event.BoxId, to.Player);
}

void Tell(const MetaBoxCompleteOpen& event, const Routing& to) {
    to.Harbor.TrackEvent("box_complete_open", SerialOf(event.SerialNumber, to),
                         Json({{"openType", EnumText(event.OpenType)},
                               {"sourceType", EnumText(event.SourceType)},
                               {"boxId", event.BoxId},
                               {"adsCount", event.WatchedAdsCount},
                               {"hardCount", event.HardSpentCount}}),
                         to.Player);
}

void Tell(const MetaBoxSocketReceived& event, const Routing& to) {
    to.Harbor.TrackEvent("box_socket_get", event.SerialNumber, event.BoxId, to.Player);
}

void Tell(const MetaBoxAllSlotsFull&, const Routing& to) {
    // Sent by name alone, without the player's snapshot.
    to.Harbor.TrackEvent("all_slots_full");
}

// ---- Events

void Tell(const MetaEventsUnlocked&, const Routing& to) {
    to.Harbor.TrackEvent("events_unlocked");
}

void Tell(const MetaEventStarted& event, const Routing& to) {
    to.Harbor.TrackTagEvent("event_started", event.TemplateId, event.EventNumber, 0,
                            Json({{"chainLength", event.ChainsLength}}), to.Player);
}

void Tell(const MetaEventCompleted& event, const Routing& to) {
    // The completed count is sent twice, as a number of the call and inside the JSON.
    to.Harbor.TrackTagEvent("event_completed", event.TemplateId, event.EventNumber, event.CompletedCount,
                            Json({{"chainLength", event.ChainLength},
                                  {"completedCount", event.CompletedCount},
                                  {"completeType", EnumText(event.CompleteType)}}),
                            to.Player);
}

// ---- Advertisements that could be seen

void Tell(const InterstitialOffer& event, const Routing& to) {
    to.Harbor.TrackInterstitialOffer(event.Placement, "");
}

void Tell(const RewardedOffer& event, const Routing& to) {
    to.Harbor.TrackRewardedOffer(event.Placement, "");
}

// ---- Cars and the pilot

std::string GarageExtra(const Properties& record) {
    // Stays 0 for a player without cars.
    int maxLevel = 0;
    for (const Shared<Car>& car : record.Cars)
        maxLevel = std::max(maxLevel, car->Level);
    return Json({{"carsCount", int(record.Cars.size())}, {"maxLevel", maxLevel}});
}

void Tell(const MetaCarLevelUp& event, const Routing& to) {
    const List<Car>& cars = to.Record().Cars;
    const auto owned = FindBy(cars, &Car::Id, event.CarId);
    // The level is read from the player's record, not from the event. A car that isn't found there
    // is reported with level 0, and the cost is still sent.
    to.Harbor.TrackTagEvent("car_levelup", event.CarId, owned ? owned->Level : 0, event.Cost.Amount,
                            GarageExtra(to.Record()), to.Player);
}

void Tell(const MetaNewCarReceived& event, const Routing& to) {
    to.Harbor.TrackTagEvent("new_car", event.CarId, 0, 0, GarageExtra(to.Record()), to.Player);
}

void Tell(const MetaRouletteAvailable& event, const Routing& to) {
    to.Harbor.TrackEvent("roulette_available", event.SpinCount, event.SpinCost, to.Player);
}

void Tell(const MetaRouletteSpinning& event, const Routing& to) {
    to.Harbor.TrackEvent("roulette_spinned", event.SpinCount, event.SpinCost, to.Player);
}

void Tell(const MetaPilotUpgrade& event, const Routing& to) {
    // What this upgrade added to each skill, not the pilot's totals, which are in the player's
    // snapshot.
    const AnyMap skills = {{"plain", event.Gain.Plain},
                           {"offroad", event.Gain.OffRoad},
                           {"ice", event.Gain.Icy},
                           {"rain", event.Gain.Rainy}};
    to.Harbor.TrackEvent("pilot_upgrade", to.Record().PilotUpgradeCount,
                         Json({{"source", EnumText(event.Source)}, {"type", skills}}), to.Player);
}

// ---- Dice

void Tell(const MetaDiceScreenOpen& event, const Routing& to) {
    to.Harbor.TrackEvent("dice_screen_open", Json({{{"sourceType", EnumText(event.SourceType)}}}), to.Player);
}

void Tell(const MetaDiceRollResult& event, const Routing& to) {
    Engine::AnyList rewards;
    // One entry for each reward, in the event's order; two rewards of the same type stay separate.
    for (const Collectable& reward : event.Rewards)
        rewards.push_back(AnyMap{{"type", Engine::ToLower(EnumText(reward.Type))}, {"amount", reward.Amount}});
    to.Harbor.TrackEvent("dice_roll_result", event.RollCount,
                         Json({{"diceType", EnumText(event.DiceType)},
                               {"simpleDiceCount", event.SimpleDiceCount},
                               {"magicDiceCount", event.MagicDiceCount},
                               {"number", event.Number},
                               {"rewards", std::move(rewards)},
                               {"flagsProgress", event.FlagsProgress}}),
                         to.Player);
}

// Calls what is written above for the event's class; false when there is nothing.
template <class... Events>
struct RouteTable {
    // The fold stops at the first class that fits, and nothing is sent. Each listed class needs a
    // Tell that accepts it, or the table won't compile.
    static bool Match(const Lumo::IAnalyticsEvent& event) { return (dynamic_cast<const Events*>(&event) || ...); }
    // Uses the same order and also stops at the first fit, so an event is told once at most. If a
    // class and its base were both listed, the one listed first would take the event.
    static void Route(const Lumo::IAnalyticsEvent& event, const Routing& to) { (TryTell<Events>(event, to) || ...); }

private:
    template <class Event>
    static bool TryTell(const Lumo::IAnalyticsEvent& event, const Routing& to) {
        const Event* match = dynamic_cast<const Event*>(&event);
        if (match) Tell(*match, to);
        // The pointer turns into a bool: null lets the fold go on to the next class, anything else
        // ends it.
        return match;
    }
};
using Routes = RouteTable<BaseAppLoaded, BaseTutorialStepComplete, BaseTutorialComplete, CoreRaceLevelStart,
                          CoreRaceLevelFinish, CoreRaceEventFinish, CoreRaceEventStart, PurchaseComplete, ResourceSpent,
                          ResourceReceived, MetaBoxStartOpen, MetaBoxCompleteOpen, MetaBoxSocketReceived,
                          MetaBoxAllSlotsFull, MetaEventsUnlocked, MetaEventStarted, MetaEventCompleted,
                          InterstitialOffer, RewardedOffer, MetaCarLevelUp, MetaNewCarReceived, MetaRouletteAvailable,
                          MetaRouletteSpinning, MetaPilotUpgrade, MetaDiceScreenOpen, MetaDiceRollResult>;

}

bool HarborRoutes::Match(const Lumo::IAnalyticsEvent& event) {
    return Routes::Match(event);
}

void HarborRoutes::Route(const Lumo::IAnalyticsEvent& event, const HarborAnalyticsContext& context,
                         IHarborService& harbor) {
    // The snapshot is built before the table is searched, even for an event that has no route or
    // doesn't use it. Asking Match first avoids that work. The temporary Routing lives until the
    // call returns.
    Routes::Route(event, {harbor, context, PlayerJson(context)});
}

}
