#pragma once

#include "model/race.h"

namespace Tavren::Services {

// Who has crossed the finish line, in the order of arrival, and what that makes of the race as it was planned.
class FinishReports {
public:
    explicit FinishReports(Models::List<Models::RaceSubject> planned) : _planned(std::move(planned)) {}

    // Gives what is new, place by place; nothing for a place that is taken. Who arrives after his place was filled in
    // moves up to the first rival without a time, and that one takes his.
    std::vector<Models::CarRenderResultContext> Add(Models::CarRenderResultContext report);
    const std::vector<Models::CarRenderResultContext>& All() const { return _reports; }
    int CarCount() const { return int(_planned.size()); }
    bool HasPlayer() const;
    bool IsOnlyPlayerMissing() const { return int(_reports.size()) == CarCount() - 1 && !HasPlayer(); }

    // Everybody with a new place: those who have arrived first, behind them the others as planned.
    Models::List<Models::RaceSubject> FinishingOrder() const;
    // Reports for all who haven't arrived, in that order and without a time.
    void FillIn(const Models::List<Models::RaceSubject>& finishingOrder);

private:
    Models::Shared<Models::RaceSubject> FindPlanned(const Models::CarRenderResultContext& report) const;

    Models::List<Models::RaceSubject> _planned;
    std::vector<Models::CarRenderResultContext> _reports;
    std::size_t _arrivedCount = 0;  // the reports behind them are filled in
};

}
