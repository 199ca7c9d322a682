/*
 * Builds one complete set of game params for tests and keeps it for the whole process. The road
 * layouts are read once and handed to both the race part and the progress part, so tracks, pools,
 * ranks and researches are numbered by the same positions. The parts refer to each other by plain
 * strings: car ids, pool ids, and track ids made of a layout and "Day". Nothing here checks that
 * these strings match, so a renamed car or track has to be changed in each place that spells it.
 */
#include "support/test_params.h"

#include "engine/core/format.h"
#include "engine/core/json.h"
#include "model/ads.h"
#include "model/box.h"
#include "model/cards.h"
#include "model/daily.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/hunt.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/road_data_table.h"
#include "model/roulette.h"
#include "model/values.h"
#include "model/wheel.h"

using namespace Tavren::Models;
using Engine::Format;

namespace {

// Used both for the rows of each car and for the score list in CarsGroup, so that every level has
// a score. Raising it to 14 adds eleven car rows and one score.
constexpr int LevelsCount = 13;
// Rank n, counted from 1, asks for (n - 1) * 100 cups: none for the first, 300 for the fourth.
constexpr int CupsBetweenTracks = 100;

// A car as it is at level 1. The rows below fill these fields by position, so swapping two of the
// floats here would silently swap surfaces for all cars.
struct CarPlan {
    const char* Id;
    GradeType Grade;
    MechanicsType Mechanics;
    float Plain;
    float OffRoad;
    float Icy;
    float Rainy;
};
// Each car has exactly one surface where its factor is highest, which makes the best car for a
// surface easy to predict: among the legendary ones dragon leads on plain and kraken in rain. The
// ids are spelled again in ProgressGroup, and "fox" in ValuesGroup too.
constexpr CarPlan CarPlans[] = {
    {"fox", GradeType::Common, MechanicsType::Simple, 0.5f, 0.2f, 0.1f, 0.1f},
    {"badger", GradeType::Common, MechanicsType::Simple, 0.2f, 0.5f, 0.1f, 0.1f},
    {"otter", GradeType::Common, MechanicsType::Simple, 0.1f, 0.1f, 0.2f, 0.5f},
    {"lynx", GradeType::Common, MechanicsType::Charger, 0.3f, 0.1f, 0.5f, 0.2f},
    {"heron", GradeType::Rare, MechanicsType::Accumulator, 0.3f, 0.1f, 0.2f, 0.5f},
    {"moose", GradeType::Rare, MechanicsType::Infinity, 0.1f, 0.3f, 0.2f, 0.1f},
    {"raven", GradeType::Rare, MechanicsType::Simple, 0.6f, 0.3f, 0.2f, 0.1f},
    {"walrus", GradeType::Epic, MechanicsType::Charger, 0.2f, 0.2f, 0.7f, 0.5f},
    {"beetle", GradeType::Epic, MechanicsType::Accumulator, 0.3f, 0.7f, 0.2f, 0.2f},
    {"dragon", GradeType::Legendary, MechanicsType::Simple, 0.9f, 0.4f, 0.2f, 0.4f},
    {"kraken", GradeType::Legendary, MechanicsType::Simple, 0.3f, 0.2f, 0.4f, 0.9f},
};

// Multiplies the plans out to one row per car and level, grouped by car with levels rising from 1.
// Grade and mechanics stay the same through all levels of a car.
List<CarLevel> CarLevels() {
    List<CarLevel> levels;
    for (const CarPlan& car : CarPlans) {
        for (int level = 1; level <= LevelsCount; ++level) {
            // Growth is linear on the level 1 value, not compounded: 1.0 at level 1, 1.03 at level
            // 2 and 1.36 at level 13. Dragon's plain factor thus goes from 0.9 to about 1.22, so
            // factors may exceed 1.
            const float growth = 1.0f + 0.03f * float(level - 1);
            // Level 1 is the starting point and costs nothing. Level 2 takes a count of 4 and 100
            // soft, level 13 a count of 26 and 650 soft.
            levels.push_back(CarLevel::Builder()
                                 .CarId(car.Id)
                                 .Level(level)
                                 .GradeType(car.Grade)
                                 .MechanicsType(car.Mechanics)
                                 .RequiresCount(level == 1 ? 0 : 2 * level)
                                 .LevelUpSoftCost(level == 1 ? 0 : 50 * level)
                                 .UseCount(3)
                                 .UseDistanceFactor(0.2f)
                                 .ChargeDistanceFactor(0.1f)
                                 .AccumulateSteps({{0.05f, 0.6f * growth}, {0.1f, 0.8f * growth}})
                                 .PlainFactor(car.Plain * growth)
                                 .OffRoadFactor(car.OffRoad * growth)
                                 .IcyFactor(car.Icy * growth)
                                 .RainyFactor(car.Rainy * growth)
                                 .Build());
        }
    }
    return levels;
}

Shared<CarsWrapper> CarsGroup() {
    // One score per level, with level 1 at index 0: 12, 24 and so on up to 156.
    std::vector<int> scores;
    for (int level = 1; level <= LevelsCount; ++level)
        scores.push_back(12 * level);
    // Designated initializers must follow the order in which Base declares its members, so a new
    // value goes in at its declared place. The deviation limits lie evenly around zero; with 12
    // points per level, 60 points are worth five levels. The pool weights add up to 10, which lets
    // each be read as tenths.
    const Base base{.CoreFactor = 100.0f,
                    .CoreShiftFactor = 2.0f,
                    .UseTimeVeryShortFactor = 0.05f,
                    .UseTimeShortFactor = 0.1f,
                    .UseTimeMediumFactor = 0.15f,
                    .UseTimeLongFactor = 0.25f,
                    .UseTimeVeryLongFactor = 0.35f,
                    .BaseBuffFactor = 0.6f,
                    .FactorOffsetBaseFwd = 0.5f,
                    .FactorOffsetStepFwd = 0.4f,
                    .FactorOffsetNitroGap = 0.3f,
                    .FactorOffsetBaseBwd = 0.5f,
                    .FactorOffsetStepBwd = 0.5f,
                    .SuperiorityMultiplier = 0.1f,
                    .SuperiorityThreshold = 3.0f,
                    .MaxSuperiority = 3.0f,
                    .InferiorityMultiplier = 0.1f,
                    .InferiorityThreshold = 3.0f,
                    .MaxInferiority = 3.0f,
                    .BaselineMetaScore = 40,
                    .MetaScoreByLevel = scores,
                    .DefaultGradientFactor = 1.0f,
                    .GradientFactorMetaScoreOffset = 100.0f,
                    .GradientFactorDenominator = 400.0f,
                    .GradientFactorOffset = 0.2f,
                    .MinCarLevelDeviation = -2,
                    .MaxCarLevelDeviation = 2,
                    .DefaultMinMetaScoreDeviation = -60,
                    .MinMetaScoreDeviationMultiplier = -0.5f,
                    .DefaultMaxMetaScoreDeviation = 60,
                    .DefaultPoolWeights = ParsePoolWeights("BestCar2:3, BestCar3:1, IndividualEntrancesBestCar:2, "
                                                           "FullRandom:1, OrderedRandom:2, LegacyWide:1"),
                    .LegendaryCarMinCups = 500,
                    .LegendaryCarProbability = 0.3f,
                    .LegendaryCarMaxRMSDeviation = 4};
    CarsWrapper cars{.Base = Share(base), .Levels = CarLevels(), .Skins = {Share(CarSkin{"default", {}, true})}};
    // MaxSpeed is computed from the number behind the enum value, so the cards differ from one
    // another, but reordering CardType changes their speeds. Steering is the same for all of them.
    for (const CardType type :
         {CardType::SurfaceSlippery, CardType::SurfaceSlow, CardType::SurfaceGood, CardType::HiEnd, CardType::LowEnd,
          CardType::Base1, CardType::Base2, CardType::Base3, CardType::Base4})
        cars.Cards.push_back(Share(Card{.Type = type, .MaxSpeed = 0.1f * float(type), .Steering = 0.1f}));
    return Share(std::move(cars));
}

// The road's layouts, without the circle for trying things out.
std::vector<std::string> Layouts() {
    std::vector<std::string> layouts;
    // The order of the rows is kept, and it matters: a layout's position decides its surfaces, its
    // pool, its required score and the cups of its rank. A row inserted in the middle shifts all
    // that follow.
    for (const RoadDataRow& row : RoadDataRows())
        if (row.BaseTrackId != "testCircle") layouts.emplace_back(row.BaseTrackId);
    return layouts;
}

// The pool id is built from the same index as in RacesGroup, and the "Day" ending is repeated by
// the researches in ProgressGroup. Change either only together with its counterpart.
Shared<Track> MakeTrack(const std::string& layout, int index) {
    Track::Builder track;
    track.IndexedTrackId(layout + "Day").PoolId(Format("pool{0}", index)).TrackLength(0.9f).StartsAt(0.05f);
    // Five surface patterns take turns, so index 5 looks like index 0 again. In each pattern the
    // ranges of all surfaces together cover 0 to 1 without gap or overlap; keep it so when moving
    // a border, which appears once as an end and once as a start.
    switch (index % 5) {
        case 0:
            track.PlainSurfaces({{0.0f, 0.4f}, {0.7f, 1.0f}}).OffRoadSurfaces({{0.4f, 0.7f}});
            break;
        case 1:
            track.OffRoadSurfaces({{0.0f, 0.35f}}).IcySurfaces({{0.35f, 0.6f}}).PlainSurfaces({{0.6f, 1.0f}});
            break;
        case 2:
            track.RainySurfaces({{0.0f, 0.25f}, {0.5f, 0.75f}}).PlainSurfaces({{0.25f, 0.5f}, {0.75f, 1.0f}});
            break;
        case 3:
            track.IcySurfaces({{0.0f, 0.5f}}).RainySurfaces({{0.5f, 1.0f}});
            break;
        // Reached with a remainder of 4, as the index is never negative here. It is the only
        // pattern with all four surfaces, a quarter each.
        default:
            track.PlainSurfaces({{0.0f, 0.25f}})
                .OffRoadSurfaces({{0.25f, 0.5f}})
                .IcySurfaces({{0.5f, 0.75f}})
                .RainySurfaces({{0.75f, 1.0f}});
    }
    return track.Build();
}

// Two points of skill from one scenario to the next; a player who is just strong enough comes second.
List<RaceScenario> Scenarios() {
    List<RaceScenario> scenarios;
    // Makes 35 scenarios from the strongest player to the weakest, with differences falling by 8
    // from 32 to -240.
    for (int step = 4; step >= -30; --step) {
        // Step 0 gives place 2, step 1 and above place 1, and step -4 and below place 6. The clamp
        // keeps the long tail of weak players at the last of six places.
        const int place = std::clamp(2 - step, 1, 6);
        // Every race starts from place 6 and ends at the place worked out above, passing one place
        // behind it at 0.5. For step 0 that reads 6, 3, 2. The min keeps the middle step from
        // naming a seventh place.
        scenarios.push_back(
            Share(RaceScenario{.TrackMetaScoreDiff = 8 * step,
                               .SimpleSteps = {{0.0f, 6}, {0.5f, std::min(place + 1, 6)}, {0.9f, place}}}));
    }
    return scenarios;
}

Shared<RacesWrapper> RacesGroup(const std::vector<std::string>& layouts) {
    RacesWrapper races{.Scenarios = Scenarios()};
    // The index goes into the track and its pools alike, which is what ties them together.
    for (int i = 0; i < int(layouts.size()); ++i) {
        races.Tracks.push_back(MakeTrack(layouts[std::size_t(i)], i));
        // Each track gets two pools under one id, told apart by CupsFactor. For index 0 they
        // require scores of 40 and 48, for index 1 56 and 64, so the demands rise evenly by 8
        // across all pools. The required car level goes up by one every three tracks through
        // integer division: 1 for indexes 0 to 2, 2 for 3 to 5. It would pass LevelsCount from
        // index 39 on.
        for (const float cupsFactor : {0.0f, 0.5f})
            races.Pools.push_back(TrackPool::Builder()
                                      .Id(Format("pool{0}", i))
                                      .CupsFactor(cupsFactor)
                                      .RequiredBaseMetaScore(40 + 16 * i + int(16.0f * cupsFactor))
                                      .RequiredCarLevel(1 + i / 3)
                                      .Build());
    }
    // Base soft prizes come out as 100, 130 and 200. The plain place rates stay positive down to
    // sixth place, while the cups rates turn negative from fifth place on.
    for (const int cups : {0, 300, 1000})
        races.Ranks.push_back(Share(RaceRank{.RequiredCups = cups,
                                             .BasePrizeDumbbells = 3,
                                             .BasePrizeSoft = 100 + cups / 10,
                                             .BasePrizeCups = 25,
                                             .SecondPlaceRate = 0.8f,
                                             .ThirdPlaceRate = 0.6f,
                                             .FourthPlaceRate = 0.4f,
                                             .FifthPlaceRate = 0.2f,
                                             .SixthPlaceRate = 0.1f,
                                             .CupsSecondPlaceRate = 0.8f,
                                             .CupsThirdPlaceRate = 0.5f,
                                             .CupsFifthPlaceRate = -0.25f,
                                             .CupsSixthPlaceRate = -0.5f,
                                             .CupsRestPlacesRate = -0.5f}));
    // Rising thresholds with rising factors; the entry at 0 gives a factor of 1 to a player
    // without a streak.
    races.WinStreaks = {Share(WinStreak{0, 1.0f}), Share(WinStreak{2, 1.5f}), Share(WinStreak{5, 2.0f})};
    return Share(std::move(races));
}

// A track and a rank for each hundred cups.
Shared<ProgressWrapper> ProgressGroup(const std::vector<std::string>& layouts) {
    // Both lists grow as JSON text and are parsed once at the end, so a slip in quotes or commas
    // shows up only when the params are first built.
    std::string ranks;
    // The car research comes first without a condition, so the list is never empty and each track
    // research can simply begin with a comma.
    std::string researches = R"({"researchId":"fox","researchType":"car","subjectValue":"fox"})";
    for (int i = 0; i < int(layouts.size()); ++i) {
        // The ranks have no fixed first entry, so the comma must be left out for the first one.
        const char* comma = i == 0 ? "" : ",";
        // Doubled braces come out as single ones in the JSON. For the second layout this writes
        // level 2, 100 cups and the research "track2".
        ranks += Format(R"({0}{{"level":{1},"cups":{2},"renderType":"track","unlocksResearches":["track{1}"]}})", comma,
                        i + 1, i * CupsBetweenTracks);
        // Research ids count from 1 to match the ranks, whereas pool ids count from 0: "track1"
        // belongs to the track of "pool0".
        researches += Format(R"(,{{"researchId":"track{0}","researchType":"track","subjectValue":"{1}Day"}})", i + 1,
                             layouts[std::size_t(i)]);
    }
    // Three leagues split up all eleven cars, each in exactly one league, with both legendary cars
    // in the last. A car added to CarPlans needs a place in one of the unlocksCars strings as
    // well.
    return Share(Engine::FromJson<ProgressWrapper>(
        R"({"ranks":[)" + ranks + R"(],"researches":[)" + researches +
        R"(],"leagues":[{"type":"wood","level":1,"playersFactor":1.0,"softFactor":1.0,"cardsFactor":1.0,)"
        R"("unlocksCars":"fox, badger, otter, lynx, heron, moose"},{"type":"bronze","level":2,"requiredCups":500,)"
        R"("playersFactor":0.6,"softFactor":1.5,"cardsFactor":1.2,"unlocksCars":"raven, walrus, beetle"},)"
        R"({"type":"silver","level":3,"requiredCups":1500,"playersFactor":0.3,"softFactor":2.0,"cardsFactor":1.5,)"
        R"("unlocksCars":"dragon, kraken"}]})"));
}

Shared<ValuesWrapper> ValuesGroup() {
    // The first car must be an id from CarPlans. Cups thresholds are spread out on purpose of
    // order: garage at 20, shop at 50, events at 150 and win streaks at 300, so a test of one
    // feature has to give its player enough cups. Refresh times are in seconds, with a day for the
    // shop and an hour for a ticket.
    const BaseValuesWrapper values{.BootstrapCarBaseId = "fox",
                                   .BootstrapSoftValue = 500,
                                   .BootstrapHardValue = 50,
                                   .BootstrapMagicDiceValue = 1,
                                   .BootstrapKeysValue = 2,
                                   .BootstrapPlainValue = 10,
                                   .BootstrapOffRoadValue = 10,
                                   .BootstrapIcyValue = 10,
                                   .BootstrapRainyValue = 10,
                                   .AdsSpeedUpSeconds = 1800,
                                   .HardSpeedUpPerSecond = 0.005f,
                                   .HardValuePerSoftValue = 20.0f,
                                   .ActivityAdsCount = 3.0f,
                                   .RouletteAdsCount = 2.0f,
                                   .NitroValueSeconds = 5,
                                   .NitroRefreshSeconds = 10,
                                   .ShopDailyRefreshSeconds = 86400,
                                   .BaseAdsSoftValue = 100,
                                   .AfterRaceAdsRewardValue = 2,
                                   .TicketsMaxCount = 5,
                                   .SingleTicketRefreshSeconds = 3600,
                                   .SurfaceRareCountFrom = 5,
                                   .SurfaceEpicCountFrom = 10,
                                   .SurfaceLegendaryCountFrom = 20,
                                   .PilotTraining1StartFrom = 50,
                                   .PilotTraining2StartFrom = 200,
                                   .PilotTraining3StartFrom = 400,
                                   .ShopUnlockCupsCount = 50,
                                   .GarageUnlockCupsCount = 20,
                                   .EventsUnlockCupsCount = 150,
                                   .WinStreakUnlockCupsCount = 300,
                                   .UltraNitroSurfaceBonus = 10,
                                   .MinRivalDisplayBMS = 4};
    return Share(ValuesWrapper{Share(values)});
}

}

// All callers get the same object, so a test that needs other values builds its own copy rather
// than altering this one.
Shared<ParamsWrapper> TestParams() {
    // The lambda runs on the first call only, and the language makes that initialization safe
    // across threads. Later calls cost no more than a copy of the pointer.
    static const Shared<ParamsWrapper> params = [] {
        const std::vector<std::string> layouts = Layouts();
        // Cars, races, values and progress carry real content. The other groups are default-made,
        // with roulette, dice, hunts and wheel given a default settings object; a test about them
        // supplies its own rows.
        return ParamsWrapper::Builder()
            .Ads(Share(AdsWrapper()))
            .Boxes(Share(BoxesWrapper()))
            .Cars(CarsGroup())
            .Events(Share(EventsWrapper()))
            .Races(RacesGroup(layouts))
            .Values(ValuesGroup())
            .Progress(ProgressGroup(layouts))
            .Store(Share(StoreWrapper()))
            .Roulette(Share(RouletteWrapper{.Settings = Share(RouletteSettings())}))
            .Dices(Share(DicesWrapper{.Settings = Share(DiceSettingsWrapper())}))
            .Hunts(Share(HuntsWrapper{.Settings = Share(HuntSettings())}))
            .Daily(Share(DailyWrapper()))
            .Wheel(Share(WheelWrapper{.Settings = Share(WheelSettings())}))
            .Build();
    }();
    return params;
}
