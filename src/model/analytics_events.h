/*
 * Declares the reports as one small type per happening, so that a sender builds an object with
 * typed arguments instead of filling a map by hand. Events without arguments give
 * NamedAnalyticsEvent a fixed name right here, while the others take their values through the
 * constructor, and many keep them as public members too. The race events pass through
 * RaceAnalyticsEvent, which holds the track and car data they share. ResourceSourceType and
 * ResourceSinkType classify what comes in and goes out. The types at the end derive from
 * NamedAnalyticsProperty instead and pair a fixed name with one value.
 */
#pragma once

#include <optional>

#include "framework/analytics_service.h"
#include "model/collectable.h"
#include "model/pilot.h"

namespace Lumo {
// Used here just as a reference parameter, so the declaration is enough and the header stays free
// of the advertising types.
struct IAdPlacement;
}
namespace Platform {
struct PlatformProduct;
}

// Everything that the game reports about what its player does. Send them with IAnalyticsService::Event.
namespace Tavren::Services {

using Models::Shared;

// Where a resource came from.
enum class ResourceSourceType {
    Store,
    Offer,
    RaceReward,
    AdReward,
    Box,
    Timer,
    Event,
    Research,
    NotEnough,
    DiceProgress,
    DiceCell,
    DiceSpecialCell,
    Roulette,
    Hunt,
    FortuneWheel,
    StoreDaily,
    EventUnlock
};
// Repeats the enumerators in their order, so a new one has to go into both lists.
ENUM_NAMES(ResourceSourceType, Store, Offer, RaceReward, AdReward, Box, Timer, Event, Research, NotEnough, DiceProgress,
           DiceCell, DiceSpecialCell, Roulette, Hunt, FortuneWheel, StoreDaily, EventUnlock)

// What a resource was spent on.
enum class ResourceSinkType {
    // Some names also occur in ResourceSourceType, but at other positions: Roulette is 12 there
    // and 8 here. A number taken from one enumeration therefore means something else in the other.
    Store,
    BoxOpen,
    BoxBonus,
    CarLevelUp,
    ActivityFinish,
    RaceStart,
    NotEnough,
    Dice,
    Roulette,
    Hunt,
    FortuneWheel,
    StoreDaily,
    EventDaily
};
ENUM_NAMES(ResourceSinkType, Store, BoxOpen, BoxBonus, CarLevelUp, ActivityFinish, RaceStart, NotEnough, Dice, Roulette,
           Hunt, FortuneWheel, StoreDaily, EventDaily)

enum class MetaEventCompleteType { Completed, NotCompleted, Expired };
ENUM_NAMES(MetaEventCompleteType, Completed, NotCompleted, Expired)

// ---- The application and the tutorial

struct BaseAppLoaded final : Lumo::NamedAnalyticsEvent {
    BaseAppLoaded() : NamedAnalyticsEvent("dm_Base_appLoaded") {}
};

struct BaseFirstLaunch final : Lumo::NamedAnalyticsEvent {
    // The prefix differs from the dm_Base_ of the other application and tutorial events with a
    // fixed name, so a filter on that prefix misses this one.
    BaseFirstLaunch() : NamedAnalyticsEvent("dm_s_Base_firstLaunch") {}
};

struct BaseTutorialStepTap final : Lumo::NamedAnalyticsEvent {
    // Explicit, so that a bare int can't silently turn into an event.
    explicit BaseTutorialStepTap(int step);
};

struct BaseTutorialStepComplete final : Lumo::NamedAnalyticsEvent {
    // Takes the same bare int as BaseTutorialStepTap, so the type chosen by the caller is what
    // tells a finished step from a tap.
    explicit BaseTutorialStepComplete(int step);
};

struct BaseTutorialComplete final : Lumo::NamedAnalyticsEvent {
    BaseTutorialComplete() : NamedAnalyticsEvent("dm_Base_tutorialCompleted") {}
};

// ---- Races

// What the four events about races share.
struct RaceAnalyticsEvent : Lumo::NamedAnalyticsEvent {
    std::string IndexedTrackId;
    // This and CupsFactor have no constructor argument of their own; callers hand over the whole
    // TrackPool instead.
    std::string TrackPoolId;
    float CupsFactor;
    std::string CarBaseId;

protected:
    // Protected, so that the type serves purely as a base. A derived event passes its own name and
    // its own arguments, and both are taken by value, so a temporary map can be moved in.
    RaceAnalyticsEvent(std::string name, Engine::AnyMap args, std::string indexedTrackId,
                       const Models::TrackPool& trackPool, std::string carBaseId);
};

struct CoreRaceLevelStart final : RaceAnalyticsEvent {
    // The two leading ints are easy to swap, since the compiler accepts either order: the rank
    // comes first, then the race.
    CoreRaceLevelStart(int rankNumber, int raceIndex, std::string indexedTrackId, const Models::TrackPool& trackPool,
                       std::string carBaseId, bool isRecommended);

    int RankNumber;
    int RaceIndex;
    bool IsRecommended;  // the car suits the track
};

struct CoreRaceLevelFinish final : RaceAnalyticsEvent {
    // Ints and a float stand side by side here, and an int converts to float without an error, so
    // check the order at the call: place, nitro seconds, deviation. The members below are declared
    // in another order, and that is the order in which they are initialised.
    CoreRaceLevelFinish(int rankNumber, int raceIndex, std::string indexedTrackId, const Models::TrackPool& trackPool,
                        int cupsReceived, std::string carBaseId, int placeIndex, float nitroUseSeconds,
                        int placeDeviation, bool isRecommended);

    int RankNumber;
    int RaceIndex;
    int CupsReceived;
    int PlaceIndex;      // from 1
    int PlaceDeviation;  // from the worked-out one
    float NitroUseSeconds;
    bool IsRecommended;
};

struct CoreRaceEventStart final : RaceAnalyticsEvent {
    // Three of the arguments are plain strings: track, template, car. CoreRaceEventFinish takes
    // them as template, car, track, so a call can't be copied from one to the other.
    CoreRaceEventStart(std::string indexedTrackId, int chainIndex, std::string templateId, std::string carBaseId,
                       const Models::TrackPool& trackPool);

    int ChainIndex;  // from 1, where the argument counts from 0
    std::string TemplateId;
};

struct CoreRaceEventFinish final : RaceAnalyticsEvent {
    // Don't feed a kept ChainIndex back in as chainIndex, because the member is already one
    // higher: a chain passed as 2 is kept as 3, and passing that 3 again would report 4.
    CoreRaceEventFinish(int raceIndex, int chainIndex, int place, std::string templateId, std::string carBaseId,
                        std::string indexedTrackId, const Models::TrackPool& trackPool, float nitroUseSeconds,
                        bool isComplete, int eventNumber);

    int RaceIndex;
    std::string TemplateId;
    int ChainIndex;  // from 1, where the argument counts from 0
    int PlaceIndex;
    int EventNumber;
    float NitroUseSeconds;
    bool IsComplete;
};

// ---- Between races

struct MetaBoxAllSlotsFull final : Lumo::NamedAnalyticsEvent {
    MetaBoxAllSlotsFull() : NamedAnalyticsEvent("dm_Meta_boxAllSlotsFull") {}
};

struct MetaBoxSocketReceived final : Lumo::NamedAnalyticsEvent {
    // The number is required here, unlike in the two opening events below, where it may be absent.
    MetaBoxSocketReceived(std::string boxId, int serialNumber);

    std::string BoxId;
    int SerialNumber;
};

struct MetaBoxStartOpen final : Lumo::NamedAnalyticsEvent {
    // BoxSocket holds its serial number as an optional too, so a slot's value can be passed on as
    // it is, empty or not.
    MetaBoxStartOpen(std::string boxId, std::optional<int> serialNumber);

    std::string BoxId;
    std::optional<int> SerialNumber;
};

struct MetaBoxCompleteOpen final : Lumo::NamedAnalyticsEvent {
    // The last three arguments default to no number, 0 and 0, which suits a box opened without a
    // slot, advertisements or hard currency. They are positional: to give hardSpentCount, a caller
    // has to write out the two before it as well.
    MetaBoxCompleteOpen(std::string boxId, Models::BoxOpenType openType, Models::BoxSourceType sourceType,
                        std::optional<int> serialNumber = {}, int watchedAdsCount = 0, int hardSpentCount = 0);

    std::string BoxId;
    int WatchedAdsCount;
    int HardSpentCount;
    Models::BoxOpenType OpenType;
    Models::BoxSourceType SourceType;
    std::optional<int> SerialNumber;
};

struct MetaCarLevelUp final : Lumo::NamedAnalyticsEvent {
    // Takes a single Collectable, whereas CarExtensions::Cost returns a CompositeCollectable, so
    // the caller has to pass the one amount out of it.
    MetaCarLevelUp(std::string carId, int level, Models::Collectable cost);

    std::string CarId;
    int Level;
    Models::Collectable Cost;
};

struct MetaNewCarReceived final : Lumo::NamedAnalyticsEvent {
    explicit MetaNewCarReceived(std::string carId);

    std::string CarId;
};

struct MetaPilotUpgrade final : Lumo::NamedAnalyticsEvent {
    // The gain comes in by reference but is held by value, so the event doesn't depend on the
    // caller's object staying alive.
    MetaPilotUpgrade(ResourceSourceType source, const Models::SkillGain& gain);

    ResourceSourceType Source;
    Models::SkillGain Gain;
};

struct MetaRouletteAvailable final : Lumo::NamedAnalyticsEvent {
    MetaRouletteAvailable(int spinCount, int spinCost);

    int SpinCount;
    int SpinCost;
};

struct MetaRouletteSpinning final : Lumo::NamedAnalyticsEvent {
    // Has the same arguments as MetaRouletteAvailable. The two differ by type alone, and in both
    // the count precedes the cost.
    MetaRouletteSpinning(int spinCount, int spinCost);

    int SpinCount;
    int SpinCost;
};

struct MetaDiceScreenOpen final : Lumo::NamedAnalyticsEvent {
    explicit MetaDiceScreenOpen(Models::DiceOpenSourceType sourceType);

    Models::DiceOpenSourceType SourceType;
};

struct MetaDiceRollResult final : Lumo::NamedAnalyticsEvent {
    // Four of the ints, from simpleDiceCount on and including flagsProgress, convert into each
    // other unnoticed; the reward list between number and flagsProgress is the one check the
    // compiler gives on their order.
    MetaDiceRollResult(int rollCount, Models::DiceType diceType, int simpleDiceCount, int magicDiceCount, int number,
                       std::vector<Models::Collectable> rewards, int flagsProgress);

    int RollCount;
    Models::DiceType DiceType;
    int SimpleDiceCount;
    int MagicDiceCount;
    int Number;
    std::vector<Models::Collectable> Rewards;
    int FlagsProgress;
};

struct MetaEventsUnlocked final : Lumo::NamedAnalyticsEvent {
    MetaEventsUnlocked() : NamedAnalyticsEvent("dm_Meta_eventsFeatureUnlocked") {}
};

struct MetaEventStarted final : Lumo::NamedAnalyticsEvent {
    MetaEventStarted(std::string templateId, int chainsLength, int eventNumber);

    std::string TemplateId;
    int ChainsLength;
    int EventNumber;
};

struct MetaEventCompleted final : Lumo::NamedAnalyticsEvent {
    // The length is kept as ChainLength here but as ChainsLength in MetaEventStarted, so code that
    // reads both events needs both spellings.
    MetaEventCompleted(std::string templateId, int chainsLength, int completedCount, int eventNumber,
                       MetaEventCompleteType completeType);

    std::string TemplateId;
    int ChainLength;
    int CompletedCount;
    MetaEventCompleteType CompleteType;
    int EventNumber;
};

struct ResourceReceived final : Lumo::NamedAnalyticsEvent {
    // Carries one Collectable, so a reward made of several currencies takes several events.
    ResourceReceived(Models::Collectable collectable, ResourceSourceType sourceType,
                     Shared<Models::Product> product = {});

    Models::Collectable Collectable;
    ResourceSourceType SourceType;
    Shared<Models::Product> Product;  // null: not from the store
};

struct ResourceSpent final : Lumo::NamedAnalyticsEvent {
    // Mirrors ResourceReceived with a sink in place of the source; the product is again optional
    // and null by default.
    ResourceSpent(Models::Collectable collectable, ResourceSinkType sinkType, Shared<Models::Product> product = {});

    Models::Collectable Collectable;
    ResourceSinkType SinkType;
    Shared<Models::Product> Product;
};

// ---- Purchases and advertisements

struct PurchaseComplete final : Lumo::NamedAnalyticsEvent {
    // The id has no member of its own, so code holding the typed event can reach just the native
    // product.
    PurchaseComplete(std::string productId, Shared<Platform::PlatformProduct> nativeProduct);

    Shared<Platform::PlatformProduct> NativeProduct;
};

struct PurchaseFailed final : Lumo::NamedAnalyticsEvent {
    // Neither string is kept as a member. Both have the same type, so mind the order: the product
    // first, then the reason.
    PurchaseFailed(std::string productId, std::string reason);
};

// An advertisement could have been shown, or was offered for a reward.
struct InterstitialOffer final : Lumo::NamedAnalyticsEvent {
    // The event keeps a string and not the placement itself, so it may outlive the placement it
    // was made from.
    explicit InterstitialOffer(const Lumo::IAdPlacement& placement);

    std::string Placement;
};
struct RewardedOffer final : Lumo::NamedAnalyticsEvent {
    explicit RewardedOffer(const Lumo::IAdPlacement& placement);

    std::string Placement;
};

struct PlacementStart final : Lumo::NamedAnalyticsEvent {
    // Unlike the two offers above, this and PlacementEnd expose no member for the placement.
    explicit PlacementStart(const Lumo::IAdPlacement& placement);
};
struct PlacementEnd final : Lumo::NamedAnalyticsEvent {
    explicit PlacementEnd(const Lumo::IAdPlacement& placement);
};

// ---- The player

struct AbTestGroupProperty final : Lumo::NamedAnalyticsProperty {
    explicit AbTestGroupProperty(std::string group) : NamedAnalyticsProperty("dm_abTestGroup", std::move(group)) {}
};
struct PlayerIdProperty final : Lumo::NamedAnalyticsProperty {
    explicit PlayerIdProperty(std::string playerId) : NamedAnalyticsProperty("dm_playerId", std::move(playerId)) {}
};
struct SessionNumberProperty final : Lumo::NamedAnalyticsProperty {
    // Widened to 64 signed bits, which hold every 32-bit unsigned number: 3000000000 stays
    // positive, where a signed 32-bit value would turn negative.
    explicit SessionNumberProperty(std::uint32_t number)
        : NamedAnalyticsProperty("dm_sessionNumber", std::int64_t(number)) {}
};

}
