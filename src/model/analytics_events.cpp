/*
 * Builds the analytics events, each from a name and a map of arguments handed to
 * NamedAnalyticsEvent. Many events also keep values as typed members, but the two sets differ:
 * some values are only in the map, others only in a member, and a few have another form in each.
 * Race events take an extra step through RaceAnalyticsEvent, which keeps what they share about
 * track and car. A new value must therefore be added to the map, to a member or to both, depending
 * on who has to read it.
 */
#include "model/analytics_events.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/ads_service.h"
#include "model/box_result.h"
#include "model/dice.h"
#include "model/store.h"
#include "model/track.h"
#include "model/tutorial.h"

namespace Tavren::Services {

namespace {

// Pads the number to four digits and adds the step's name, so step 12 gives "0012_" and then the
// name. With the padding, the texts sort in the order of the steps up to 9999.
Engine::AnyMap StepArgs(int step) {
    return {{"stepType", Engine::Format("{0:0000}_{1}", step, Engine::EnumText(Models::TutorialStep(step)))}};
}

// The one place where a placement becomes text, so the argument in the map and the Placement
// member of the offer events agree.
std::string PlacementText(const Lumo::IAdPlacement& placement) {
    return Engine::ToSnakeCase(placement.Name());
}

Engine::AnyMap PlacementArgs(const Lumo::IAdPlacement& placement) {
    return {{"placement", PlacementText(placement)}};
}

// Shared by resources received and spent; key is the name under which place goes into the map,
// "sourceType" or "sinkType". Without a product, "productId" is still there but holds an empty
// value.
Engine::AnyMap ResourceArgs(const Models::Collectable& collectable, std::string_view key, std::string place,
                            const Shared<Models::Product>& product) {
    return {{"amount", collectable.Amount},
            {"resourceType", Engine::EnumText(collectable.Type)},
            {std::string(key), std::move(place)},
            {"productId", product ? Engine::Any(product->ProductId) : Engine::Any()}};
}

}

// The number is part of the event name and isn't padded there: step 3 is sent as
// "dm_Base_tutorialStepTap3", while its argument begins with "0003_". Each step is thus an event
// of its own.
BaseTutorialStepTap::BaseTutorialStepTap(int step)
    : NamedAnalyticsEvent("dm_Base_tutorialStepTap" + std::to_string(step), StepArgs(step)) {}

BaseTutorialStepComplete::BaseTutorialStepComplete(int step)
    : NamedAnalyticsEvent("dm_Base_tutorialStepComplete" + std::to_string(step), StepArgs(step)) {}

// Takes the id and the cups factor out of the pool, so these members don't depend on how long the
// pool lives. They are filled for every race event, even where the map of the derived event leaves
// them out.
RaceAnalyticsEvent::RaceAnalyticsEvent(std::string name, Engine::AnyMap args, std::string indexedTrackId,
                                       const Models::TrackPool& trackPool, std::string carBaseId)
    : NamedAnalyticsEvent(std::move(name), std::move(args)),
      IndexedTrackId(std::move(indexedTrackId)),
      TrackPoolId(trackPool.Id),
      CupsFactor(trackPool.CupsFactor),
      CarBaseId(std::move(carBaseId)) {}

// The track and car ids are copied, not moved, into the base call: the map and the strings are
// arguments of the same call, whose order of evaluation isn't fixed, so a move could empty a
// string before the map has read it. IsRecommended is kept as a member only.
CoreRaceLevelStart::CoreRaceLevelStart(int rankNumber, int raceIndex, std::string indexedTrackId,
                                       const Models::TrackPool& trackPool, std::string carBaseId, bool isRecommended)
    : RaceAnalyticsEvent("dm_Core_raceLevelStarted",
                         {{"rankNumber", rankNumber},
                          {"raceIndex", raceIndex},
                          {"indexedTrackId", indexedTrackId},
                          {"trackPoolId", trackPool.Id},
                          {"cupsFactor", trackPool.CupsFactor},
                          {"carBaseId", carBaseId}},
                         indexedTrackId, trackPool, carBaseId),
      RankNumber(rankNumber),
      RaceIndex(raceIndex),
      IsRecommended(isRecommended) {}

// Place, deviation, cups and nitro time go both into the map and into members; isRecommended, as
// at the start of the race, is only a member.
CoreRaceLevelFinish::CoreRaceLevelFinish(int rankNumber, int raceIndex, std::string indexedTrackId,
                                         const Models::TrackPool& trackPool, int cupsReceived, std::string carBaseId,
                                         int placeIndex, float nitroUseSeconds, int placeDeviation, bool isRecommended)
    : RaceAnalyticsEvent("dm_Core_raceLevelFinished",
                         {{"rankNumber", rankNumber},
                          {"raceIndex", raceIndex},
                          {"indexedTrackId", indexedTrackId},
                          {"trackPoolId", trackPool.Id},
                          {"cupsFactor", trackPool.CupsFactor},
                          {"cupsReceived", cupsReceived},
                          {"carBaseId", carBaseId},
                          {"placeIndex", placeIndex},
                          {"placeDeviation", placeDeviation},
                          {"nitroUseSeconds", nitroUseSeconds}},
                         indexedTrackId, trackPool, carBaseId),
      RankNumber(rankNumber),
      RaceIndex(raceIndex),
      CupsReceived(cupsReceived),
      PlaceIndex(placeIndex),
      PlaceDeviation(placeDeviation),
      NitroUseSeconds(nitroUseSeconds),
      IsRecommended(isRecommended) {}

// The chain index has two forms: the map gets it as passed, the member gets one more, so the first
// link is 0 in the map and 1 in ChainIndex. The pool isn't in the map and is seen only through the
// base's members.
CoreRaceEventStart::CoreRaceEventStart(std::string indexedTrackId, int chainIndex, std::string templateId,
                                       std::string carBaseId, const Models::TrackPool& trackPool)
    : RaceAnalyticsEvent("dm_Core_raceEventStarted",
                         {{"chainIndex", chainIndex},
                          {"templateId", templateId},
                          {"carBaseId", carBaseId},
                          {"indexedTrackId", indexedTrackId}},
                         indexedTrackId, trackPool, carBaseId),
      ChainIndex(chainIndex + 1),
      TemplateId(std::move(templateId)) {}

// Here too ChainIndex is one more than the value in the map. The place goes in as "placeIndex"
// unchanged, while the race index, the event number and the nitro time are left to the members.
CoreRaceEventFinish::CoreRaceEventFinish(int raceIndex, int chainIndex, int place, std::string templateId,
                                         std::string carBaseId, std::string indexedTrackId,
                                         const Models::TrackPool& trackPool, float nitroUseSeconds, bool isComplete,
                                         int eventNumber)
    : RaceAnalyticsEvent("dm_Core_raceEventFinished",
                         {{"chainIndex", chainIndex},
                          {"placeIndex", place},
                          {"templateId", templateId},
                          {"carBaseId", carBaseId},
                          {"indexedTrackId", indexedTrackId},
                          {"isComplete", isComplete}},
                         indexedTrackId, trackPool, carBaseId),
      RaceIndex(raceIndex),
      TemplateId(std::move(templateId)),
      ChainIndex(chainIndex + 1),
      PlaceIndex(place),
      EventNumber(eventNumber),
      NitroUseSeconds(nitroUseSeconds),
      IsComplete(isComplete) {}

// The base is built before the members, so the map has copied the id by the time it's moved into
// BoxId. The other events that move an argument into a member rely on the same order.
MetaBoxSocketReceived::MetaBoxSocketReceived(std::string boxId, int serialNumber)
    : NamedAnalyticsEvent("dm_Meta_boxSocketReceived", {{{"boxId", boxId}}}),
      BoxId(std::move(boxId)),
      SerialNumber(serialNumber) {}

// The serial number may be absent here, unlike for a received box, and isn't in the map in either
// case.
MetaBoxStartOpen::MetaBoxStartOpen(std::string boxId, std::optional<int> serialNumber)
    : NamedAnalyticsEvent("dm_Meta_boxStartOpen", {{{"boxId", boxId}}}),
      BoxId(std::move(boxId)),
      SerialNumber(serialNumber) {}

// The map holds the two types as text, the members keep the enum values. Watched advertisements,
// hard currency spent and the serial number are found only in the members.
MetaBoxCompleteOpen::MetaBoxCompleteOpen(std::string boxId, Models::BoxOpenType openType,
                                         Models::BoxSourceType sourceType, std::optional<int> serialNumber,
                                         int watchedAdsCount, int hardSpentCount)
    : NamedAnalyticsEvent(
          "dm_Meta_boxCompleteOpen",
          {{{"boxId", boxId}, {"openType", Engine::EnumText(openType)}, {"sourceType", Engine::EnumText(sourceType)}}}),
      BoxId(std::move(boxId)),
      WatchedAdsCount(watchedAdsCount),
      HardSpentCount(hardSpentCount),
      OpenType(openType),
      SourceType(sourceType),
      SerialNumber(serialNumber) {}

// The cost is turned into a loose value for the map and kept as a typed Collectable beside it.
MetaCarLevelUp::MetaCarLevelUp(std::string carId, int level, Models::Collectable cost)
    : NamedAnalyticsEvent("dm_Meta_carLevelUp", {{{"carId", carId}, {"level", level}, {"cost", Engine::ToAny(cost)}}}),
      CarId(std::move(carId)),
      Level(level),
      Cost(cost) {}

MetaNewCarReceived::MetaNewCarReceived(std::string carId)
    : NamedAnalyticsEvent("dm_Meta_newCarReceived", {{{"carId", carId}}}), CarId(std::move(carId)) {}

// The map spreads the gain over one key for each surface, while the member keeps it whole. A
// surface added to SkillGain reaches the map only when it gets a key here.
MetaPilotUpgrade::MetaPilotUpgrade(ResourceSourceType source, const Models::SkillGain& gain)
    : NamedAnalyticsEvent("dm_Meta_pilotUpgrade", {{{"source", Engine::EnumText(source)},
                                                    {"plain", gain.Plain},
                                                    {"offroad", gain.OffRoad},
                                                    {"icy", gain.Icy},
                                                    {"rainy", gain.Rainy}}}),
      Source(source),
      Gain(gain) {}

MetaRouletteAvailable::MetaRouletteAvailable(int spinCount, int spinCost)
    : NamedAnalyticsEvent("dm_Meta_rouletteAvailable", {{{"spinCount", spinCount}, {"spinCost", spinCost}}}),
      SpinCount(spinCount),
      SpinCost(spinCost) {}

// Carries the same arguments as the event for an available roulette, so only the name tells the
// two apart.
MetaRouletteSpinning::MetaRouletteSpinning(int spinCount, int spinCost)
    : NamedAnalyticsEvent("dm_Meta_rouletteSpinning", {{{"spinCount", spinCount}, {"spinCost", spinCost}}}),
      SpinCount(spinCount),
      SpinCost(spinCost) {}

MetaDiceScreenOpen::MetaDiceScreenOpen(Models::DiceOpenSourceType sourceType)
    : NamedAnalyticsEvent("dm_Meta_diceScreenOpen", {{{"sourceType", Engine::EnumText(sourceType)}}}),
      SourceType(sourceType) {}

namespace {
// Keeps the order, and gives an empty list for no rewards, so the key that holds it doesn't go
// missing.
Engine::AnyList AsList(const std::vector<Models::Collectable>& collectables) {
    Engine::AnyList list;
    for (const Models::Collectable& collectable : collectables)
        list.push_back(Engine::ToAny(collectable));
    return list;
}
}

// The rewards are read into the map first and then moved into the member, which the order of base
// and members makes possible.
MetaDiceRollResult::MetaDiceRollResult(int rollCount, Models::DiceType diceType, int simpleDiceCount,
                                       int magicDiceCount, int number, std::vector<Models::Collectable> rewards,
                                       int flagsProgress)
    : NamedAnalyticsEvent("dm_Meta_diceRollResult", {{{"rollCount", rollCount},
                                                      {"diceType", Engine::EnumText(diceType)},
                                                      {"simpleDiceCount", simpleDiceCount},
                                                      {"magicDiceCount", magicDiceCount},
                                                      {"number", number},
                                                      {"rewards", AsList(rewards)},
                                                      {"flagsProgress", flagsProgress}}}),
      RollCount(rollCount),
      DiceType(diceType),
      SimpleDiceCount(simpleDiceCount),
      MagicDiceCount(magicDiceCount),
      Number(number),
      Rewards(std::move(rewards)),
      FlagsProgress(flagsProgress) {}

// The length goes into the map as "chainLength", without the s of the member. The event number
// isn't in the map.
MetaEventStarted::MetaEventStarted(std::string templateId, int chainsLength, int eventNumber)
    : NamedAnalyticsEvent("dm_Meta_eventStarted", {{{"chainLength", chainsLength}, {"templateId", templateId}}}),
      TemplateId(std::move(templateId)),
      ChainsLength(chainsLength),
      EventNumber(eventNumber) {}

// Uses the same key for the length as the event's start, so the two can be compared. As there, the
// event number is only a member.
MetaEventCompleted::MetaEventCompleted(std::string templateId, int chainsLength, int completedCount, int eventNumber,
                                       MetaEventCompleteType completeType)
    : NamedAnalyticsEvent("dm_Meta_eventCompleted", {{{"chainLength", chainsLength},
                                                      {"templateId", templateId},
                                                      {"completedCount", completedCount},
                                                      {"completeType", Engine::EnumText(completeType)}}}),
      TemplateId(std::move(templateId)),
      ChainLength(chainsLength),
      CompletedCount(completedCount),
      CompleteType(completeType),
      EventNumber(eventNumber) {}

// The product is optional. It's passed to ResourceArgs by reference and moved only afterwards, so
// the map still finds its id.
ResourceReceived::ResourceReceived(Models::Collectable collectable, ResourceSourceType sourceType,
                                   Shared<Models::Product> product)
    : NamedAnalyticsEvent("dm_Meta_resourceReceived",
                          ResourceArgs(collectable, "sourceType", Engine::EnumText(sourceType), product)),
      Collectable(collectable),
      SourceType(sourceType),
      Product(std::move(product)) {}

// The counterpart of ResourceReceived: the same map, except that the place stands under
// "sinkType".
ResourceSpent::ResourceSpent(Models::Collectable collectable, ResourceSinkType sinkType,
                             Shared<Models::Product> product)
    : NamedAnalyticsEvent("dm_Meta_resourceSpent",
                          ResourceArgs(collectable, "sinkType", Engine::EnumText(sinkType), product)),
      Collectable(collectable),
      SinkType(sinkType),
      Product(std::move(product)) {}

// The product id goes only into the map, the platform's product only into the member.
PurchaseComplete::PurchaseComplete(std::string productId, Shared<Platform::PlatformProduct> nativeProduct)
    : NamedAnalyticsEvent("dm_Purchase_purchaseComplete", {{{"productId", std::move(productId)}}}),
      NativeProduct(std::move(nativeProduct)) {}

// An empty reason is sent as "unknown", so the argument always has a text.
PurchaseFailed::PurchaseFailed(std::string productId, std::string reason)
    : NamedAnalyticsEvent(
          "dm_Purchase_purchaseFailed",
          {{{"productId", std::move(productId)}, {"reason", reason.empty() ? "unknown" : std::move(reason)}}}) {}

// Keeps the placement's text as a member as well, the same snake case text as in the map.
InterstitialOffer::InterstitialOffer(const Lumo::IAdPlacement& placement)
    : NamedAnalyticsEvent("dm_Ads_interstitialOffer", PlacementArgs(placement)), Placement(PlacementText(placement)) {}

RewardedOffer::RewardedOffer(const Lumo::IAdPlacement& placement)
    : NamedAnalyticsEvent("dm_Ads_rewardedOffer", PlacementArgs(placement)), Placement(PlacementText(placement)) {}

// Unlike the offers, the start and the end of an advertisement set no member here: the placement
// is in the map alone.
PlacementStart::PlacementStart(const Lumo::IAdPlacement& placement)
    : NamedAnalyticsEvent("dm_Ads_adsStarted", PlacementArgs(placement)) {}

PlacementEnd::PlacementEnd(const Lumo::IAdPlacement& placement)
    : NamedAnalyticsEvent("dm_Ads_adsFinished", PlacementArgs(placement)) {}

}
