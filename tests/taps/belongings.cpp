/*
 * Checks each change of the player's properties against the one before and collects what looks
 * like a loss in Faults. Saw and Agreed supply the evidence beforehand: which numbers were on the
 * screen, and when a button that spends was last tapped. Change then compares the amounts with
 * that evidence, and Lost finds what may not shrink in any case. The states that came in are also
 * kept with their times, from which Safe picks the one that the next start has to find.
 */
#include "taps/belongings.h"

#include <algorithm>

#include "engine/scene/world.h"
#include "model/car.h"
#include "model/pilot.h"
#include "model/progress.h"

using namespace Tavren::Models;

namespace {

constexpr std::size_t RememberedScreens = 12;
constexpr double WriteSeconds = 7.0;   // until a change is on the disk, in the hub
constexpr double SpendSeconds = 30.0;  // from a tap until what it takes is gone, with the screens between

bool IsRacing() {
    return Engine::Scenes::Active() && Engine::Scenes::Active()->Name() == "Core";
}

std::string Fell(const std::string& what, int before, int after) {
    return what + " fell from " + std::to_string(before) + " to " + std::to_string(after);
}

}

void Belongings::Saw(std::set<int> numbers) {
    _seen.push_back(std::move(numbers));
    if (_seen.size() > RememberedScreens) _seen.pop_front();
}

// A spin of the fortune wheel takes its price and gives its prize in one change.
bool Belongings::WasSeen(int price) const {
    // The price here is the net fall. If a spin costs 50 and gives 20, the amount falls by 30; no
    // 30 need be on the screen, but 20 and 50 must be there together, on the same remembered
    // screen.
    return std::ranges::any_of(_seen, [price](const std::set<int>& numbers) {
        return numbers.contains(price) ||
               std::ranges::any_of(numbers, [&](int prize) { return prize > 0 && numbers.contains(price + prize); });
    });
}

// What no rule of the game ever takes.
std::string Belongings::Lost(const Properties& before, const Properties& after) {
    // Returns at the first loss it finds. What is new in after, such as another car, is no matter.
    for (const Shared<Car>& car : before.Cars) {
        const auto now = std::ranges::find(after.Cars, car->Id, [](const auto& one) { return one->Id; });
        if (now == after.Cars.end()) return "the car " + car->Id + " is gone";
        if ((*now)->Level < car->Level) return Fell("the level of " + car->Id, car->Level, (*now)->Level);
        // Fewer cards are a loss only at the same level, because a higher level may have used them
        // up.
        if ((*now)->Count < car->Count && (*now)->Level == car->Level)
            return Fell("the cards of " + car->Id, car->Count, (*now)->Count);
    }
    for (const auto& item : before.Unlockables)
        if (std::ranges::none_of(after.Unlockables,
                                 [&](const auto& one) { return one->ResearchId == item->ResearchId; }))
            return "the research " + item->ResearchId + " is gone";
    if (after.MaxCups < before.MaxCups) return Fell("the most cups", before.MaxCups, after.MaxCups);
    if (after.BoxSerialNumber < before.BoxSerialNumber) return "a box was never received";
    // Skills can be compared only when both states have a pilot.
    if (before.Pilot && after.Pilot)
        for (const auto& [name, skill] : {std::pair("plain", &Pilot::Plain),
                                          {"off-road", &Pilot::OffRoad},
                                          {"icy", &Pilot::Icy},
                                          {"rainy", &Pilot::Rainy}})
            if ((*after.Pilot).*skill < (*before.Pilot).*skill) return std::string("skill is gone: ") + name;
    return {};
}

// After quitting, the last state counts. After a crash it is the newest one older than
// WriteSeconds: with states from seconds 0, 5 and 12 and a crash at 14, the one from second 5.
// During a race, or when none is old enough, it is the oldest one kept. Null means that no state
// ever came in.
Shared<Properties> Belongings::Safe(bool hasQuit) const {
    if (_latest.empty()) return nullptr;
    if (hasQuit) return _latest.back().Player;
    Shared<Properties> safe = _latest.front().Player;
    for (const Moment& moment : _latest)
        if (!IsRacing() && moment.Time < Engine::Time::Real() - WriteSeconds) safe = moment.Player;
    return safe;
}

void Belongings::Change(const Shared<Properties>& player) {
    const double now = Engine::Time::Real();
    _latest.push_back({now, player});
    // Drops the front only when the next one is old enough too, so the front stays a state that
    // should be on the disk. With times 1, 4 and 12 at second 13, only the first goes. Nothing is
    // dropped in a race, as Safe then falls back on the front.
    while (!IsRacing() && _latest.size() > 1 && _latest[1].Time < now - WriteSeconds)
        _latest.pop_front();
    const Shared<Properties> before = std::exchange(_player, player);
    // The first state has nothing to be compared with.
    if (!before || before == player) return;
    if (std::string loss = Lost(*before, *player); !loss.empty()) Faults.push_back(std::move(loss));
    // A fall from 1000 to 750 needs a 250 on one of the remembered screens, or a price and a prize
    // that differ by it.
    for (const CollectableType type : {CollectableType::Soft, CollectableType::Hard}) {
        const int had = before->Collectables.Safe(type);
        const int has = player->Collectables.Safe(type);
        if (has < had && !WasSeen(had - has))
            Faults.push_back(Fell(Engine::EnumText(type), had, has) + ", and nothing on the screen said so");
    }
    using enum CollectableType;
    // A second condition, apart from the price: Agreed must have been called within SpendSeconds.
    // One fall of Soft or Hard can thus add two faults.
    for (const CollectableType type : {Soft, Hard, Tickets, SimpleDumbbell, Keys, SimpleDice, MagicDice}) {
        const int had = before->Collectables.Safe(type);
        const int has = player->Collectables.Safe(type);
        if (has < had && now - _agreedAt > SpendSeconds)
            Faults.push_back(Fell(Engine::EnumText(type), had, has) +
                             ", and no button that was tapped spends anything");
    }
    for (const Collectable& one : player->Collectables)
        if (one.Amount < 0) Faults.push_back("less than nothing: " + ToText(one));
    const int cups = player->Collectables.Safe(CollectableType::Cups);
    const int hadCups = before->Collectables.Safe(CollectableType::Cups);
    // Cups may fall only together with a new RaceIndex.
    if (cups < hadCups && player->RaceIndex == before->RaceIndex)
        Faults.push_back(Fell("cups", hadCups, cups) + " without a race");
}
