/*
 * Merges the cars that arrive with the race as it was planned. The reports form one list in two
 * parts: up to _arrivedCount stand real arrivals, behind them the entries from FillIn, which have
 * no time. FinishingOrder turns arrivals and plan into places, FillIn appends whoever is missing,
 * and an Add after that corrects the filled-in part instead of appending.
 */
#include "screens/race/scene/finish_reports.h"

#include <algorithm>
#include <ranges>

namespace Tavren::Services {

using namespace Models;

namespace {

// Two nulls don't count as the same, so cars that nobody planned never match each other or a
// filled-in entry.
bool IsSame(const Shared<RaceSubject>& one, const Shared<RaceSubject>& other) {
    return one && other && one->Id == other->Id;
}

}

// Null for a car that nobody planned.
Shared<RaceSubject> FinishReports::FindPlanned(const CarRenderResultContext& report) const {
    // The player is found by type, whatever id the report carries; rivals are found by id.
    const auto found = std::ranges::find_if(_planned, [&](const Shared<RaceSubject>& subject) {
        return report.Player ? subject->Type == RaceSubjectType::Player : IsSame(subject, report.RaceSubject);
    });
    return found == _planned.end() ? nullptr : *found;
}

std::vector<CarRenderResultContext> FinishReports::Add(CarRenderResultContext report) {
    report.RaceSubject = FindPlanned(report);
    const auto filledIn = std::views::drop(_reports, _arrivedCount);
    const auto own =
        std::ranges::find_if(filledIn, [&](const auto& one) { return IsSame(one.RaceSubject, report.RaceSubject); });
    if (own != filledIn.end()) {
        // Say B and C were filled in at places 1 and 2, and C arrives first. B's entry is the
        // first without a time, so the subjects swap: C now has place 1 with his time, B has place
        // 2, and both entries are returned. The player keeps his place and only gets his time.
        const auto next = report.Player ? own : std::ranges::find_if(filledIn, [](const auto& one) {
            return !one.Player && one.RaceTimeSeconds == 0.0f;
        });
        if (next == filledIn.end()) return {};
        std::swap(next->RaceSubject, own->RaceSubject);
        next->RaceTimeSeconds = report.RaceTimeSeconds;
        return next == own ? std::vector{*own} : std::vector{*next, *own};
    }
    if (std::ranges::count(_reports, report.Place, &CarRenderResultContext::Place) > 0) return {};
    _reports.push_back(report);
    _arrivedCount = _reports.size();
    return {report};
}

bool FinishReports::HasPlayer() const {
    return std::ranges::count(_reports, true, &CarRenderResultContext::Player) > 0;
}

List<RaceSubject> FinishReports::FinishingOrder() const {
    List<RaceSubject> left = _planned;
    List<RaceSubject> order;
    for (std::size_t i = 0; i < _planned.size() && !left.empty(); ++i) {
        const Shared<RaceSubject> arrived = i < _reports.size() ? _reports[i].RaceSubject : nullptr;
        // Whoever nobody planned takes the place of the next one.
        const auto next = std::ranges::find(left, arrived);
        const auto taken = next == left.end() ? left.begin() : next;
        order.push_back(RaceSubject::Builder(*taken).ResultPlace(int(i) + 1).Build());
        left.erase(taken);
    }
    return order;
}

void FinishReports::FillIn(const List<RaceSubject>& finishingOrder) {
    // Goes on counting from the reports there are: after two arrivals the next entry has place 2.
    // _arrivedCount stays as it is, which marks the new ones as filled in.
    int place = int(_reports.size());
    for (const Shared<RaceSubject>& subject : finishingOrder) {
        const bool hasArrived = std::ranges::any_of(
            _reports, [&](const CarRenderResultContext& report) { return IsSame(report.RaceSubject, subject); });
        if (!hasArrived) _reports.push_back({subject->Type == RaceSubjectType::Player, place++, 0.0f, subject});
    }
}

}
