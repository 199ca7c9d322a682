/*
 * Declares the model's record and enum names without their contents, so that headers can mention
 * each other's types without including each other. The two aliases build on this: a shared pointer
 * or a list of them can be declared while the record is still incomplete. Code that creates a
 * record or reads its members needs the full definition first. Names of the Lumo namespace are
 * declared there and then brought into Tavren::Models by using-declarations, so both namespaces
 * speak of the same types.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Every record by name, for headers that only pass them on. Include the family's own header to look inside.

// The store framework's records are known in the game's namespace too.
namespace Lumo {
// An enum class declared without an underlying type has int, and its size is known from here on,
// so it can even be a member by value. Its enumerators need the full definition. A definition with
// another underlying type won't compile.
enum class RequirementType;
enum class FeatureType;
// Unlike the enums, a struct is incomplete until it is defined: pointers and references to it are
// fine, but not members by value, sizeof or access to its fields.
struct Content;
struct Requirement;
struct Feature;
struct Product;
struct Receipt;
struct Purchase;
}

namespace Tavren::Models {

// Records never change and are held as shared pointers, so that two holders can tell that they have the same one.
template <class T>
using Shared = std::shared_ptr<const T>;
// The records in a list are const, but the list itself isn't: entries can be added or replaced.
// Copying a list copies pointers, so both copies share their records.
template <class T>
using List = std::vector<std::shared_ptr<const T>>;

// collectable.h
enum class CollectableType;
struct Collectable;
// Declared with class, as the definition should be. Mixing struct and class is legal C++, but some
// compilers warn, and with Microsoft's the keyword is part of the linker name.
class CompositeCollectable;

// track.h, road_data.h
enum class SurfaceType;
// The underlying type is part of the declaration, so the definition must repeat std::uint8_t. Left
// out in one of the two places, it would mean int there, and the declarations would conflict.
enum class PoolStrategy : std::uint8_t;
struct TrackSurface;
struct Surface;
struct Track;
struct TrackPool;
class RoadData;

// car.h, car_tuning.h, cards.h
enum class GradeType;
enum class MechanicsType;
enum class CarType;
enum class DistanceType;
enum class ColorType;
enum class CardType;
struct Car;
struct CarLevel;
struct CarSkin;
struct CarDetails;
struct CarChance;
struct CarLevelDetails;
struct CarLevelUpRequest;
struct CarLevelUpResult;
struct CarRewardResult;
struct Accumulate;
struct PoolWeight;
struct Base;
struct Card;
class CardSet;

// pilot.h
struct Pilot;
struct PilotCoreValues;

// race_time.h, scores.h
struct CheckPoint;
struct RawSurface;
struct SurfaceTime;
struct AccumulateSegment;
class Surfaces;
class Cars;
class Scores;

// activity.h
enum class ActivityType;
enum class ActivityState;
enum class ActivityPriorityType;
struct IActivity;
// A template is declared with its parameter list, and the definition must take one type parameter
// as well. Pointers to a particular Activity can be declared without its definition.
template <class TSubject>
struct Activity;

// progress.h
enum class ResearchType;
enum class RankRenderType;
enum class LeagueType;
enum class TrainingType;
enum class ResearchRenderType;
struct IResearchable;
struct IUnlockable;
struct UnlockableCar;
struct UnlockableTrack;
struct UnlockableCollectable;
struct UnlockableBox;
struct UnlockableSubject;
struct Research;
struct RankLevel;
struct Rank;
struct League;
struct Banner;
struct Training;
struct ResearchDetails;
struct ResearchEffectDetails;
struct ProgressDetails;
struct ProgressWrapper;

// race.h
enum class RaceSubjectType;
struct RaceBase;
struct RaceRank;
struct RaceScenarioStep;
struct RaceScenario;
struct WinStreak;
struct RaceSubject;
struct Rival;
struct Race;
struct RaceResult;
struct TrackRaceIndex;
struct RaceIndex;
struct RacesWrapper;
struct CoreContext;
struct CarRenderResultContext;

// box.h
enum class BoxType;
enum class BoxRewardType;
enum class BoxConvertType;
enum class BoxSourceType;
enum class BoxOpenType;
struct BoxCollectable;
struct Box;
struct CarPoolValue;
struct BoxPoolValue;
struct BoxStepsPool;
struct BoxDynamicReward;
struct BoxStaticReward;
struct BoxConvertValue;
struct BoxSurfaceRewardResult;
struct BoxRewardResult;
struct BoxRewardStepResult;
struct BoxResult;
struct BoxSocket;
struct BoxOpenRequest;
struct PendingBoxIndex;
struct OwedBox;
struct BoxResultContext;
struct BoxesWrapper;

// event.h
enum class TriggerType;
enum class VisualType;
enum class EventSortType;
enum class EventRewardType;
enum class OrderByType;
enum class EventIndexType;
// Event keeps its triggers by value, not as shared pointers, so a pointer to one depends on the
// life of its event.
struct Trigger;
struct Event;
struct EventReward;
struct Chain;
struct RangeValue;
struct Pool;
struct EventSocket;
struct EventIndex;
struct EventCounter;
struct EventContext;
struct EventResult;
struct EventLock;
struct TriggerContext;
struct EventsWrapper;

// hunt.h
enum class HuntType;
enum class HuntBoxType;
enum class HuntStepType;
struct HuntSocket;
struct HuntIndex;
struct HuntValues;
// Steps stand by value in the vector of HuntSettings, unlike the hunt's sockets, which are shared
// records.
struct HuntStep;
struct HuntSettings;
struct HuntsWrapper;

// dice.h
enum class DiceRewardType;
enum class DiceRewardSourceType;
enum class DiceType;
enum class DiceOpenSourceType;
struct DiceReward;  // NOLINT(bugprone-forward-declaration-namespace): an advertisement has the same name.
struct DiceCellValue;
struct DiceCell;
struct DiceProgressReward;
struct DiceSettingsWrapper;
struct DiceIndex;
struct DiceGameContext;
struct DiceRewardsContext;
struct DicesWrapper;

// roulette.h, wheel.h
struct RouletteValue;
struct RouletteValuePool;
struct RouletteLevel;
struct RouletteResult;
struct RouletteSpin;
struct RouletteSettings;
struct RouletteItemContext;
struct RouletteContext;
struct RouletteIndex;
struct RouletteWrapper;
struct WheelRewardValue;
struct WheelValuePool;
struct WheelSettings;
struct WheelWrapper;

// store.h, product.h, daily.h, offers.h
using Lumo::Content;
using Lumo::Feature;
using Lumo::FeatureType;
using Lumo::Product;
using Lumo::Purchase;
using Lumo::Receipt;
using Lumo::Requirement;
using Lumo::RequirementType;
// Types of this namespace again. The eight names above are the Lumo types themselves, so declaring
// one of them here too, as in "struct Product;", would conflict with its using-declaration.
enum class SpecialType;
enum class PocketType;
enum class TagType;
enum class DisplayType;
enum class OfferType;
struct Satchel;
struct Subtract;
struct Pocket;
struct DynamicCar;
enum class PriceType;
enum class DailyRewardType;
struct DailyCarPoolValue;
struct DailyReward;
struct DailyPoolValue;
struct DailySocket;
struct DailyIndex;
struct DailyWrapper;
struct StoreWrapper;
struct OffersIndex;
struct DefaultOfferContext;
struct NotEnoughContext;

// tutorial.h
enum class TutorialStep;
enum class TutorialStepOld;
enum class TutorialOverlayType;
enum class TutorialNoticeType;
enum class TutorialPointerType;
enum class TutorialAreaType;
struct TutorialStepContext;
struct TutorialSubStepContext;

// ads.h
struct Placement;
enum class AdsIndexType;
struct AdsIndex;
struct AdsWrapper;

// rate.h
enum class RateUsType;
struct RateIndex;

// hub.h
enum class TabType;
struct TabOptions;
struct MainContext;

// sandbox.h
struct RivalBase;
struct SandboxContext;

// values.h, params.h, properties.h, unit_ref.h
enum class AfterRaceAdsType;
enum class AfterRaceAdsRewardType;
enum class TutorialType;
struct BaseValuesWrapper;
struct ValuesWrapper;
struct CarsWrapper;
struct ParamsWrapper;
struct Properties;
struct UnitRef;

}
