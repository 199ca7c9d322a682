/*
 * Builds the full field of one race: the player first, then either the given sandbox rivals or
 * generated ones, sorted by finishing place. Generation runs in two stages. A meta pool, picked by
 * strategy, decides on cars and skills, and a core pool turns these into rivals with places and
 * check point times. Both stages, the colours and the names draw from the one random source behind
 * _seed, and the steps add to one shared log. The player has to be set up before the rivals,
 * because both pools depend on the player's target place.
 */
#include "services/race/line_up.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/values.h"
#include "services/race/rivals_names.h"
#include "services/race/sandwich_strategies.h"
#include "services/race/wide_meta_pool.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Format;

// The initialisers rely on the order of the member declarations: _cars reads _base, and _seed
// reads _options and takes the address of _ownSeed. A caller's RandomSeed is used through its
// pointer, so it has to outlive the line-up. Without one, _seed points into this object, and a
// copy would still point at the original.
LineUp::LineUp(Shared<ParamsWrapper> params, RivalsBase rivalsBase, Shared<RaceBase> raceBase, RivalsOptions options,
               LineUpPlayer player)
    : _base(std::move(rivalsBase)),
      _race(std::move(raceBase)),
      _options(std::move(options)),
      _player(std::move(player)),
      _cars(std::move(params), _base.Race->Track),
      _seed(_options.RandomSeed ? _options.RandomSeed : &_ownSeed) {}

List<RaceSubject> LineUp::Subjects() {
    // The player is set up even when there are no rivals, since the player alone is then the
    // result.
    const PlayerInfo player = SetupPlayer();
    List<RaceSubject> subjects{player.Subject};
    if (_base.RivalsCount == 0) return subjects;
    // Sandbox rivals go in as they are, with their own places, and their number is not compared
    // with RivalsCount.
    if (!_options.SandboxRivals.empty())
        subjects.insert(subjects.end(), _options.SandboxRivals.begin(), _options.SandboxRivals.end());
    else
        GenerateRivals(player, subjects);
    // Stable, so that on equal places the player, who was put in first, stays ahead of the rival.
    std::ranges::stable_sort(subjects, {}, &RaceSubject::ResultPlace);
    return subjects;
}

LineUp::PlayerInfo LineUp::SetupPlayer() {
    const Base& base = _cars.Base();
    const Pilot& pilot = *_race->Pilot;
    const CarLevel& level = _cars.Level(_race->Car->Id, _race->Car->Level);
    // The rivals plus the player, which is also the last possible place. With 5 rivals the target
    // place is clamped to 1 to 6, so a wish for 8 becomes 6 and 0 becomes 1.
    const int carsCount = _base.RivalsCount + 1;
    const float startOffset =
        RoadCarsOffsets::GetStartOffsetTrackPercent(_base.PlayerStartPlace, carsCount, _base.Duel, *_cars.Track());
    const auto surfaces = std::make_shared<const Surfaces>(level, *_cars.Track(), base.BaseBuffFactor, startOffset);
    const PilotCoreValues values = PilotExtensions::AsPilotCoreValues(pilot, base);
    const auto model = std::make_shared<const Cars>(surfaces, values, _cars.Track(), _cars.Road());
    const Scores scores(*surfaces, pilot, level, base);

    // The core rival and the place are fillers at first, because the real core rival is built from
    // the finished MetaRival in the same struct.
    PlayerInfo player{nullptr, {level.Id, level.Level, scores.BaseMetaScore(), scores}, {{}, base}, 0};
    player.CoreRival = CoreRival(player.MetaRival, base);
    // The core pool gets the same model that supplies the player's check points below, so both
    // rest on one calculation.
    player.CoreRival.Cars = model;
    player.TargetPlace = std::clamp(_options.OptionalTargetPlace.value_or(_base.TargetPlace), 1, carsCount);
    player.Subject = RaceSubject::Builder()
                         .Id(Engine::NewGuid())
                         .Type(RaceSubjectType::Player)
                         .Car(_race->Car)
                         .Pilot(_race->Pilot)
                         .PilotCoreValues(values)
                         .ResultPlace(player.TargetPlace)
                         .DisplayLevel(_race->Car->Level)
                         .DisplayMetaScore(Engine::RoundHalfEven(4.0f * scores.BaseMetaScore()))
                         .ResultMetaScore(scores.ResultMetaScore())
                         .DisplayCups(_player.Cups)
                         .CheckPoints(model->AsCheckPointsTime())
                         .Build();

    // The colour tag opened in the next append is closed only in the last of the three, so they
    // have to stay together and in this order.
    _log += "[Rivals]: Pool Log\n";
    _log += Format("<color=cyan>\n- Player_{0:D} | BMS: p{1:F2}/o{2:F2}/i{3:F2}/r{4:F2} | ", player.TargetPlace,
                   pilot.Plain, pilot.OffRoad, pilot.Icy, pilot.Rainy);
    _log +=
        Format("SumBMS: {0:F2} | AvgBMS: {1:F2} | Car: {2}_{3:D} | ",
               pilot.Plain + pilot.OffRoad + pilot.Icy + pilot.Rainy, scores.BaseMetaScore(), level.Id, level.Level);
    _log += Format("RMS: {0:F2} | PilotCV: {1:F2} | Time: {2:F3} -\n</color>", scores.ResultMetaScore(), values.Value,
                   model->TrackTime());
    return player;
}

std::unique_ptr<IMetaPool> LineUp::MetaRivalsPool(const PlayerInfo& player) {
    // The caller's strategy goes before that of the track pool. Only when neither names one is a
    // strategy drawn, which uses up a number from _seed, so naming the strategy that would have
    // been drawn can still change the rest of the line-up.
    const std::optional<PoolStrategy> named =
        _options.PoolStrategy ? _options.PoolStrategy : _base.TrackPool->PoolStrategy;
    const PoolStrategy strategy = named ? *named : DefaultWeightedStrategy();
    // The complement of a race counter n is -n - 1, so 0 gives -1 and 7 gives -8. A counter from 0
    // up therefore never shares its value with a LegendarySeed.
    const MetaPoolContext context{.Cars = _cars,
                                  .Pool = _base.TrackPool,
                                  .Seed = *_seed,
                                  // Other draws than those of the line-up, which start from the counter itself.
                                  .LegendarySeed = ~std::int64_t(_player.RaceCounter),
                                  .UnlockedCars = _player.UnlockedRivals,
                                  .UserCups = _player.Cups,
                                  .PlayerTargetPlace = player.TargetPlace,
                                  .RivalsCount = _base.RivalsCount,
                                  .RequiredResultMetaScore = _base.RequiredMetaScore,
                                  .ArtificialTargetPlace = _base.ArtificialTargetPlace,
                                  .Log = _log};
    switch (strategy) {
        case PoolStrategy::BestCar2:
            return std::make_unique<BestCarSandwichMetaPool>(context, 2);
        case PoolStrategy::BestCar3:
            return std::make_unique<BestCarSandwichMetaPool>(context, 3);
        case PoolStrategy::IndividualEntrancesBestCar:
            return std::make_unique<IndividualEntrancesBestCarSandwichMetaPool>(context);
        case PoolStrategy::FullRandom:
            return std::make_unique<FullRandomSandwichMetaPool>(context);
        case PoolStrategy::OrderedRandom:
            return std::make_unique<OrderedRandomSandwichMetaPool>(context);
        case PoolStrategy::LegacyWide:
            return std::make_unique<WideMetaPool>(context);
        case PoolStrategy::AllSandwichCars:
            return std::make_unique<AllSandwichCars>(context);
    }
    // Every case above returns, so this is reached only by a value outside them. A new strategy
    // needs its own case.
    throw Engine::ArgumentOutOfRangeException("strategy", Engine::EnumText(strategy) + " is no strategy.");
}

PoolStrategy LineUp::DefaultWeightedStrategy() {
    // Without configured weights the loop below has nothing to go through, and OrderedRandom is
    // the result.
    const std::vector<PoolWeight> weights = _cars.Base().DefaultPoolWeights.value_or(std::vector<PoolWeight>());
    int total = 0;
    for (const PoolWeight& weight : weights)
        total += weight.Weight;
    // Each weight is taken off the drawn number until it falls below 0. With weights 3 and 1 the
    // total is 4: a draw of 2 becomes -1 at the first entry and picks it, while a draw of 3
    // becomes 0, then -1, and picks the second. An entry of weight 0 changes nothing and is passed
    // over.
    int drawn = _seed->Below(total);
    for (const PoolWeight& weight : weights) {
        drawn -= weight.Weight;
        if (drawn < 0) return weight.Strategy;
    }
    return PoolStrategy::OrderedRandom;
}

// The order of the draws is what makes a line-up repeatable: strategy, meta pool, core pool, colours, names.
void LineUp::GenerateRivals(const PlayerInfo& player, List<RaceSubject>& subjects) {
    const std::size_t count = std::size_t(_base.RivalsCount);
    // A negative count has already become a huge unsigned number in count, so this check has to
    // come before count is used.
    if (_base.RivalsCount < 0 || _base.RivalsCount > MostRivals)
        throw Engine::ArgumentOutOfRangeException(
            "rivalsCount", Format("A race has 0 to {0} rivals, not {1}.", MostRivals, _base.RivalsCount));
    std::vector<MetaRival> metaRivals = MetaRivalsPool(player)->Generate();
    if (metaRivals.size() < count)
        throw Engine::InvalidOperationException(
            Format("The rival pool has {0} rivals where the race needs {1}.", metaRivals.size(), count));
    // Surplus rivals are dropped from the end, so the order in which the pool returns them decides
    // who races. Of 8 rivals for 5 places the last 3 go.
    metaRivals.resize(count);
    // The loop below pairs coreRivals[i] with metaRivals[i], so the core pool has to return one
    // entry for each meta rival, in the same order.
    const std::vector<CoreRival> coreRivals = DefaultCorePool({.Cars = _cars,
                                                               .PlayerTargetPlace = player.TargetPlace,
                                                               .PlayerStartPlace = _base.PlayerStartPlace,
                                                               .RivalsCount = _base.RivalsCount,
                                                               .Duel = _base.Duel,
                                                               .Seed = *_seed,
                                                               .RequiredResultMetaScore = _base.RequiredMetaScore,
                                                               .Player = player.CoreRival,
                                                               .PlayerMetaRival = player.MetaRival,
                                                               .Log = _log})
                                                  .Generate(metaRivals);
    // Fills in DisplayMS, which the loop reads for each rival.
    ScaleDisplayMetaScore(metaRivals);
    const std::vector<ColorType> colors = Utils::EnumerableExtensions::Shuffle(ColorTypes::All, _seed).ToList();
    // Starts with the player's name and grows with each rival, so PickRandom is told all the names
    // already in use.
    std::vector<std::string> names{_race->Pilot->Name};

    for (std::size_t i = 0; i < count; ++i) {
        const MetaRival& metaRival = metaRivals[i];
        const CoreRival& coreRival = coreRivals[i];
        // The first rival gets colors[1]. The modulo leads back to colors[0] only when the rivals
        // are as many as the colours, and colours repeat only beyond that.
        const Shared<Car> car = Car::Builder()
                                    .Id(coreRival.CarId)
                                    .Level(coreRival.CarLevel)
                                    .SkinId(CarSkin::Default()->SkinId)
                                    .Color(colors[(i + 1) % colors.size()])
                                    .Build();
        names.push_back(RivalsNamesDatabase::PickRandom(*_seed, names));
        const Shared<Pilot> pilot = Pilot::Builder()
                                        .Plain(metaRival.BaseMetaScore)
                                        .OffRoad(metaRival.BaseMetaScore)
                                        .Icy(metaRival.BaseMetaScore)
                                        .Rainy(metaRival.BaseMetaScore)
                                        .Name(names.back())
                                        .Build();
        // The car and the place come from the core rival, the displayed level and scores from the
        // meta rival. A meta rival without scores gets a result score of 0.
        subjects.push_back(RaceSubject::Builder()
                               .Id(Engine::NewGuid())
                               .Type(RaceSubjectType::Rival)
                               .Car(car)
                               .Pilot(pilot)
                               .PilotCoreValues(coreRival.PilotCoreValues)
                               .ResultPlace(coreRival.TargetPlace)
                               .DisplayLevel(metaRival.CarLevel)
                               .DisplayMetaScore(metaRival.DisplayMS)
                               .ResultMetaScore(metaRival.Scores ? metaRival.Scores->ResultMetaScore() : 0.0f)
                               .DisplayCups(DisplayCups(coreRival.TargetPlace, player.TargetPlace))
                               .CheckPoints(coreRival.Cars->AsCheckPointsTime())
                               .Build());
    }
}

// Rivals have one skill for all surfaces. What is shown is that skill as if it were spread like the player's.
void LineUp::ScaleDisplayMetaScore(std::vector<MetaRival>& metaRivals) const {
    // The shift is the same for all rivals, so their order by skill is kept unless the lower limit
    // applies. If the player averages 50 but is worth 45 on this track, a rival of skill 45 shows
    // 4 * 5 + 4 * 45 = 200, which is four times the player's average, and one of 40 shows 180.
    const float average = PilotExtensions::BaseMetaScore(*_race->Pilot);
    const float onTrack = PilotExtensions::AsBaseMetaScoreOnTrack(*_race->Pilot, *_cars.Track());
    const int lowest = _cars.Params().Values->Default->MinRivalDisplayBMS;
    for (MetaRival& rival : metaRivals)
        rival.DisplayMS =
            std::max(Engine::RoundHalfAway(4.0f * (average - onTrack) + 4.0f * rival.BaseMetaScore), lowest);
}

// Rivals placed ahead of the player show more cups, the others fewer, by 2 percent times the place
// number itself and not the distance to the player. With 1000 cups and the player third, place 1
// shows 1020 and place 4 shows 920. A player without cups gives 0 for everyone.
int LineUp::DisplayCups(int place, int playerPlace) const {
    constexpr float Step = 0.02f;  // of the player's cups, for each place
    const float cups = float(_player.Cups);
    return Engine::RoundHalfEven(float(place) * Step * (place < playerPlace ? 1.0f : -1.0f) * cups + cups);
}

}
