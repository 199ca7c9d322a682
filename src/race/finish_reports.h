#pragma once

#include "model/race.h"

namespace Tavren::Services {

// Who has crossed the finish line, in the order of arrival, and what that makes of the race as it was planned.
class FinishReports {
public:
    explicit FinishReports(Models::List<Models::RaceSubject> planned) : _planned(std::move(planned)) {}

    // A rival stands for the planned one with the same car that hasn't arrived yet. A place is given once.
    void Add(Models::CarRenderResultContext report);
    const std::vector<Models::CarRenderResultContext>& All() const { return _reports; }
    int CarCount() const { return int(_planned.size()); }
    bool HasPlayer() const;
    bool IsOnlyPlayerMissing() const { return int(_reports.size()) == CarCount() - 1 && !HasPlayer(); }

    // Everybody with a new place: those who have arrived first, behind them the others as planned.
    Models::List<Models::RaceSubject> FinishingOrder() const;
    // Reports for all who haven't arrived, in that order and without a time.
    void FillIn(const Models::List<Models::RaceSubject>& finishingOrder);

private:
    Models::List<Models::RaceSubject> _planned;
    std::vector<Models::CarRenderResultContext> _reports;
};

}
