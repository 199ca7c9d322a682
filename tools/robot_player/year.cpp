/*
 * Measures over a long simulated game whether the player still has something to buy, win and wait
 * for, and prints the results. PassUntil moves the clock in steps of at most an hour and looks for
 * special events at each one, while EndDay records the robot's coins and starts the rarer
 * measurements. Trials that change the player's state, the look for events and the ten races, take
 * the player beforehand and save it again afterwards, so the robot's own game goes on unaffected.
 * Print combines the counters gathered here with the history that the robot keeps itself.
 */
#include "robot_player/year.h"

#include <algorithm>
#include <cstdio>
#include <set>

#include "model/event.h"
#include "model/values.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using Engine::Duration;

namespace Tavren::Robot {

namespace {

// Also the span over which CountBacklog averages income, so that needs at least this many days
// behind it.
constexpr int DaysInMonth = 30;

// Multiplying by 100.0 first keeps the division out of integers: 2 of 3 gives 67. A whole of zero
// counts as one, so 0 of 0 prints as 0 instead of dividing by zero.
int Percent(int part, int whole) {
    return int(std::lround(100.0 * part / std::max(whole, 1)));
}

}

// The age is read anew in each turn, and the last step is cut to what remains: 2.5 hours pass as
// 1, 1 and 0.5, with a look after each. Below the cup count that unlocks events nothing is looked
// for, so those hours don't enter the percentages either.
void Year::PassUntil(Duration age) {
    while (_world.Age() < age) {
        _world.Pass(std::min(age - _world.Age(), Duration::FromHours(1.0)));
        if (_world.Player()->MaxCups >= _world.Params().Values->Default->EventsUnlockCupsCount) LookForEvent();
    }
}

// As if the player came back now: what begins only then hasn't begun when they come later.
void Year::LookForEvent() {
    // The player must be taken before the refresh, since this is the state that Save puts back
    // below. The list of open events is a local copy of the answer and outlasts that.
    IEventsService& events = _world.Get<IEventsService>();
    const Shared<Properties> player = _world.Player();
    _world.Wait(events.RefreshEventsAsync());
    const List<EventSocket> open = _world.Wait(events.ListActiveAsync(true));
    _world.Save(Properties::Builder(player));
    bool isOpen = false;
    bool hasRaces = false;
    for (const Shared<EventSocket>& socket : open) {
        // Other kinds of event count neither as open nor as a break in the pause.
        if (EventExtensions::AsSortType(*_world.Wait(events.FindAsync(socket))) != EventSortType::Special) continue;
        isOpen = true;
        hasRaces |= !socket->Completed;
    }
    ++_hours;
    _eventHours += isOpen;
    _raceableHours += hasRaces;
    // Counts looks in a row without a special event: closed, closed, open, closed gives 1, 2, 0,
    // 1, and the longest stays 2.
    _pause = isOpen ? 0 : _pause + 1;
    _longestPause = std::max(_longestPause, _pause);
}

// The coins go in first, because CountBacklog reads today's total from the back of the list. Day
// 31 only counts the backlog, day 33 also plans an evening, and day 60 does all three, with month
// 2 for the bonuses.
void Year::EndDay(int day) {
    _coins.push_back(_robot.Past().Coins);
    if (day < DaysInMonth) return;
    CountBacklog(day);
    if (day % 3 == 0) PlanEvening();
    if (day % DaysInMonth == 0) RollBonuses(day / DaysInMonth);
}

// The price of all levels for which the cards are there.
void Year::CountBacklog(int day) {
    const Shared<Properties> player = _world.Player();
    // Starts below zero by the coins in hand, so only what they don't cover counts as backlog.
    double price = -player->Collectables.Safe(CollectableType::Soft);
    for (const Shared<Car>& car : player->Cars) {
        int cards = car->Count;
        for (int level = car->Level + 1;; ++level) {
            const Shared<CarLevel> row = CarExtensions::FindLevel(_world.Params().Cars->Levels, car->Id, level);
            // Cards are used up level by level: with 10 cards and levels that require 4, 5 and 6,
            // two levels are priced and the last card is left over. A missing row means that the
            // car has no further level.
            if (!row || row->RequiresCount > cards) break;
            cards -= row->RequiresCount;
            price += row->LevelUpSoftCost;
        }
    }
    // Average coins per day since the total stored DaysInMonth entries into the past, which turns
    // the price into days of play. Only the worst day is kept; a backlog that the coins in hand
    // cover is negative and never replaces it.
    const double earned = (_coins.back() - _coins[std::size_t(day - DaysInMonth)]) / DaysInMonth;
    if (price / earned <= _backlog) return;
    _backlog = price / earned;
    _backlogDay = day;
}

// Ten races with one car, without nitro, and nothing of it has happened.
void Year::PlanEvening() {
    const Shared<Properties> player = _world.Player();
    ITracksService& tracks = _world.Get<ITracksService>();
    IRaceService& races = _world.Get<IRaceService>();
    // The car is chosen once, for the track at the start, while each race below asks for its track
    // again.
    const Shared<Car> car = _robot.BestCar(_world.Wait(tracks.CurrentTrackAsync()));
    std::set<int> places;
    for (int race = 0; race < 10; ++race) {
        const auto base =
            Share(RaceBase{.Pilot = player->Pilot, .Car = car, .Track = _world.Wait(tracks.CurrentTrackAsync())});
        const Shared<RaceResult> result = _world.Wait(races.SimulateAsync(base));
        places.insert(RaceResultExtensions::AsPlayerPlace(*result));
        // Persisting lets each race build on the one before; the Save after the loop takes all ten
        // back.
        _world.Wait(races.PersistAsync(result));
    }
    _world.Save(Properties::Builder(player));
    ++_evenings;
    // The set drops repeats, so places 1, 2, 2, 1, 4 count as three different ones and make the
    // evening varied.
    _variedEvenings += places.size() >= 3;
}

// How often an advertisement brings the bonus of a box.
void Year::RollBonuses(int month) {
    constexpr int Count = 200;
    IBoxesService& boxes = _world.Get<IBoxesService>();
    const BoxesWrapper& params = *_world.Params().Boxes;
    for (const Shared<BoxDynamicReward>& reward : params.Dynamics) {
        const Shared<Box> box = _world.Wait(boxes.FindAsync(reward->BoxId));
        int bonuses = 0;
        int forAds = 0;
        for (int seed = 0; seed < Count; ++seed) {
            // Each month gets its own seeds: month 1 takes 200 to 399, month 2 takes 400 to 599. A
            // rerun thus uses the same seeds, and no two months share one.
            const Shared<BoxResult> result = _world.Wait(boxes.ApplyAsync(box, {.SeedIndex = month * Count + seed}));
            // Only results that end in a step with a reward pool carry a bonus. The others are
            // left out of the total too, so the percentage is of bonuses, not of boxes opened.
            if (result->Steps.empty() || !result->Steps.back()->Pool->Reward) continue;
            const Shared<BoxRewardResult> bonus = result->Steps.back()->Reward;
            const BoxConvertType type = _world.Wait(boxes.AsConvertTypeAsync(bonus));
            ++bonuses;
            // An advertisement is enough when the bonus amount doesn't exceed the limit for its
            // type.
            forAds += params.MaxAdConvertValue(type) >= float(_world.Wait(boxes.AsCollectableAsync(bonus)).Amount);
        }
        _bonuses[box->Id].push_back(Percent(forAds, bonuses));
    }
}

void Year::Print() const {
    const History& past = _robot.Past();
    std::puts("\nwhat a long game needs");
    std::printf("races won, in each month:                  ");
    for (const History::Month& month : past.Months)
        std::printf(" %d", Percent(month.Won, month.Races));
    std::printf(" %%\nwarnings of a weak pilot, in each month:    ");
    for (const History::Month& month : past.Months)
        std::printf(" %d", Percent(month.Warnings, month.Races));
    std::puts(" %");
    std::printf("levels whose cards are there:               %.0f days' coins on day %d\n", _backlog, _backlogDay);
    std::printf("evenings with three places or more:         %d %%\n", Percent(_variedEvenings, _evenings));
    std::printf("races on a road like one of the last three: %d %%\n", Percent(past.KnownRoads, past.Races));
    std::printf("car stops that gave nothing:                %d of %d\n", past.EmptyCarStops, past.CarStops);
    // Gaps between neighbouring stops, in days. The time since the last stop is added as one more
    // gap, so a road that has run dry shows up although no later stop closes it.
    std::vector<double> waits;
    for (std::size_t stop = 1; stop < past.Stops.size(); ++stop)
        waits.push_back((past.Stops[stop] - past.Stops[stop - 1]).TotalDays());
    if (!past.Stops.empty()) waits.push_back((_world.Age() - past.Stops.back()).TotalDays());
    // Ascending order puts the longest wait last, where the line below reads it. With rounding,
    // 3.4 days still count as three, 3.5 don't.
    std::ranges::sort(waits);
    // Whoever plays once a day is a few minutes early or late.
    const auto isShort = [](double days) { return std::round(days) <= 3.0; };
    if (!waits.empty())
        std::printf("next stop of the road:                      within three days %d %%, after %.1f days at most\n",
                    Percent(int(std::ranges::count_if(waits, isShort)), int(waits.size())), waits.back());
    std::printf("a special event is open:                    %d %% of hours, pauses of %d hours\n",
                Percent(_eventHours, _hours), _longestPause);
    std::printf("one that isn't won yet:                     %d %% of hours\n", Percent(_raceableHours, _hours));
    std::printf("dice games won to the last prize:           %d of %d\n", past.DiceGamesWon, past.DiceGames);
    // One line for each box, in order of its id, with a column for each month that RollBonuses has
    // added.
    for (const auto& [box, percents] : _bonuses) {
        std::printf("bonus for an advertisement, %-15s ", (box + ":").c_str());
        for (const int percent : percents)
            std::printf(" %d", percent);
        std::puts(" %");
    }
}

}
