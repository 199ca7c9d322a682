/*
 * Matches the cars that cross the line to the subjects planned for the race and derives the
 * placing from that. Add records arrivals, FinishingOrder turns those so far into a full list
 * without changing any state, and FillIn completes the reports from such a list. The order of both
 * member lists matters: arrivals decide the places, and the plan decides between rivals in the
 * same car.
 */
#include "race/finish_reports.h"

#include <algorithm>

#include "model/car.h"

namespace Tavren::Services {

using namespace Models;

namespace {

bool IsRivalWithCar(const RaceSubject& subject, const std::string& carId) {
    return subject.Type == RaceSubjectType::Rival && subject.Car && subject.Car->Id == carId;
}

}

// A second report for a place already given is dropped. With two planned rivals in the same car,
// the first report takes the first of them and the next one the other; a third finds nobody and
// keeps a null subject.
void FinishReports::Add(CarRenderResultContext report) {
    if (std::ranges::count(_reports, report.Place, &CarRenderResultContext::Place) > 0) return;
    if (report.Player) {
        const auto player =
            std::ranges::find(_planned, RaceSubjectType::Player, [](const auto& one) { return one->Type; });
        report.RaceSubject = player == _planned.end() ? nullptr : *player;
    } else if (report.RaceSubject) {
        const std::string carId = report.RaceSubject->Car ? report.RaceSubject->Car->Id : "";
        const auto found = std::ranges::find_if(_planned, [&](const Shared<RaceSubject>& subject) {
            return IsRivalWithCar(*subject, carId) &&
                   std::ranges::count(_reports, subject, &CarRenderResultContext::RaceSubject) == 0;
        });
        report.RaceSubject = found == _planned.end() ? nullptr : *found;
    }
    _reports.push_back(std::move(report));
}

// Goes by the Player flag, so a player without a planned subject counts too.
bool FinishReports::HasPlayer() const {
    return std::ranges::count(_reports, true, &CarRenderResultContext::Player) > 0;
}

// Gives each planned subject exactly one place. With A, B, C, D planned and C and A home, the
// order is C, A, B, D with places 1 to 4.
List<RaceSubject> FinishReports::FinishingOrder() const {
    List<RaceSubject> left = _planned;
    List<RaceSubject> order;
    for (std::size_t i = 0; i < _planned.size() && !left.empty(); ++i) {
        const Shared<RaceSubject> arrived = i < _reports.size() ? _reports[i].RaceSubject : nullptr;
        // Whoever nobody planned takes the place of the next one.
        const auto next = std::ranges::find(left, arrived);
        const auto taken = next == left.end() ? left.begin() : next;
        order.push_back(RaceSubject::Builder(*taken).ResultPlace(int(i) + 1).Build());
        // Erasing invalidates the iterator, so the builder has to read the subject first.
        left.erase(taken);
    }

    // Rivals in the same car look alike: they keep the order in which the player has seen them.
    List<RaceSubject> pool = _planned;
    // If R1 and R2 are planned in that order with the same car and R2 arrives first, R2 gets the
    // displayed score, level and pilot of R1, and R1 those of R2.
    for (Shared<RaceSubject>& subject : order) {
        if (subject->Type == RaceSubjectType::Player || !subject->Car) continue;
        const auto shown = std::ranges::find_if(
            pool, [&](const Shared<RaceSubject>& planned) { return IsRivalWithCar(*planned, subject->Car->Id); });
        if (shown == pool.end()) continue;
        subject = RaceSubject::Builder(subject)
                      .DisplayMetaScore((*shown)->DisplayMetaScore)
                      .DisplayLevel((*shown)->DisplayLevel)
                      .Pilot((*shown)->Pilot)
                      .Build();
        pool.erase(shown);
    }
    return order;
}

void FinishReports::FillIn(const List<RaceSubject>& finishingOrder) {
    // Places count from 0 here: after two reports the next one gets 2, which is third.
    int place = int(_reports.size());
    for (const Shared<RaceSubject>& subject : finishingOrder) {
        // Compared by Id, because the subjects from FinishingOrder are rebuilt objects and not
        // those of the plan.
        const bool hasArrived = std::ranges::any_of(_reports, [&](const CarRenderResultContext& report) {
            return report.RaceSubject && report.RaceSubject->Id == subject->Id;
        });
        if (!hasArrived) _reports.push_back({subject->Type == RaceSubjectType::Player, place++, 0.0f, subject});
    }
}

}
