/*
 * Works out from the player's cups which rank and league he is in, which cars his leagues have
 * unlocked, how far the next reward is and which tabs are open. Ranks are joined with their
 * researches once and then kept, while leagues and the player's record are read from their
 * services on each call. Lookups by cups share one backward search, so the order of rows in the
 * parameters decides the answer. UpdateMaxCupsAsync stores the highest count, and the tabs go by
 * that stored count instead of the current one.
 */
#include "services/progress/default_progress_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "framework/params_service.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// The last one in the parameters' order that these cups reach, whatever stands behind it.
template <class T>
Shared<T> LastReached(const List<T>& milestones, int cups, std::string_view what) {
    // Searching from the end gives the highest milestone only if the rows rise by cups: with rows
    // at 0, 100 and 200, a count of 150 passes over 200 and returns 100.
    for (auto one = milestones.rbegin(); one != milestones.rend(); ++one)
        if ((*one)->Cups <= cups) return *one;
    // An empty list ends here too, as does a count below each row, so callers get an exception and
    // not a null.
    throw Engine::InvalidOperationException(Engine::Format("There is no {0} for {1} cups.", what, cups));
}

}

DefaultProgressService::DefaultProgressService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                               Lumo::IAnalyticsService& analyticsService,
                                               ITutorialService& tutorialService)
    : _userService(userService),
      _paramsService(paramsService),
      _analyticsService(analyticsService),
      _tutorialService(tutorialService) {}

int DefaultProgressService::CurrentCups() const {
    return PlayerOf(_userService)->Collectables.Safe(CollectableType::Cups);
}

Engine::Ready<List<Rank>> DefaultProgressService::ListRanksAsync(bool isFiltered) {
    // The list is put together locally and _cachedRanks is set last, so after a throw the next
    // call builds it again instead of finding half of it.
    if (!_cachedRanks) {
        const Shared<ProgressWrapper> progress = ParamsOf(_paramsService)->Progress;
        List<Rank> ranks;
        for (const Shared<RankLevel>& row : progress->Ranks) {
            Rank rank;
            rank.Cups = row->Cups;
            rank.Level = row->Level;
            rank.RenderType = row->RenderType;
            rank.Rivals = row->UnlocksRivals;
            for (const std::string& researchId : row->UnlocksResearches) {
                // One unknown research id fails the whole list, so no rank is handed out with a
                // null among its researches.
                const auto research = FindBy(progress->Researches, &Research::Id, researchId);
                if (!research)
                    throw Engine::InvalidOperationException("can't map research " + researchId +
                                                            Engine::Format(" for research rank {0}", row->Level));
                rank.Researches.push_back(research);
            }
            ranks.push_back(Share(std::move(rank)));
        }
        _cachedFilteredRanks.clear();
        // The filtered list points to the same Rank objects and keeps their order, which
        // LastReached depends on.
        std::ranges::copy_if(ranks, std::back_inserter(_cachedFilteredRanks),
                             [](const Shared<Rank>& rank) { return RankExtensions::Filtered(rank) != nullptr; });
        _cachedRanks = std::move(ranks);
    }
    co_return isFiltered ? _cachedFilteredRanks : *_cachedRanks;
}

Engine::Ready<List<League>> DefaultProgressService::ListLeaguesAsync() {
    co_return ParamsOf(_paramsService)->Progress->Leagues;
}

Engine::Ready<Shared<Rank>> DefaultProgressService::CurrentRankAsync() {
    return RankByCupsAsync(CurrentCups());
}

Engine::Ready<Shared<Rank>> DefaultProgressService::RankByCupsAsync(int cups) {
    co_return LastReached(co_await ListRanksAsync(false), cups, "rank");
}

Engine::Ready<Shared<Rank>> DefaultProgressService::RankByTrackAsync(Shared<Track> track) {
    // Ranks list researches and not tracks, so the track is first turned into the research that
    // has it as its subject.
    const Shared<Research> research = ParamsOf(_paramsService)->Progress->FetchResearchBySubjectValue(track->TrackId());
    if (!research) throw Engine::InvalidOperationException("can't find research for track " + track->TrackId());
    Shared<Rank> found;
    // The loop goes on after a match: if several ranks unlock the research, the last in the list
    // wins.
    for (const Shared<Rank>& rank : co_await ListRanksAsync(false))
        if (std::ranges::any_of(rank->Researches, [&](const auto& one) { return one->Id == research->Id; }))
            found = rank;
    if (!found) throw Engine::InvalidOperationException("No rank unlocks the track " + track->TrackId() + ".");
    co_return found;
}

Engine::Ready<Shared<League>> DefaultProgressService::CurrentLeagueAsync() {
    co_return LastReached(co_await ListLeaguesAsync(), CurrentCups(), "league");
}

Engine::Ready<std::vector<std::string>> DefaultProgressService::ListUnlockedCarsAsync(Shared<League> current) {
    if (!current) current = co_await CurrentLeagueAsync();
    std::vector<std::string> cars;
    // Leagues count by their cups and not by their position, so one with the same cups as the
    // current league is included. A car that two leagues name appears twice.
    for (const Shared<League>& league : co_await ListLeaguesAsync())
        if (league->Cups <= current->Cups)
            std::ranges::copy_if(league->UnlocksCars, std::back_inserter(cars),
                                 [](const std::string& carId) { return !carId.empty(); });
    co_return cars;
}

Engine::Ready<> DefaultProgressService::UpdateMaxCupsAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    // The stored maximum can rise but not fall: with 120 stored and 90 held it stays 120, and with
    // 150 held it becomes 150.
    const int maxCups = std::max(player->MaxCups, player->Collectables.Safe(CollectableType::Cups));
    co_await _userService.UpdateAsync(Properties::Builder(player).MaxCups(maxCups).Build());
}

// To the next reward: those that the player has reached stay his when he loses cups again.
Engine::Ready<Shared<ProgressDetails>> DefaultProgressService::ProgressDetailsAsync() {
    const Shared<ResearchDetails> details = co_await ResearchDetailsAsync();
    const int reachedCups = std::max(details->RankCups, (co_await MaxResearchDetailsAsync())->RankCups);
    const List<Rank> ranks = co_await ListRanksAsync(true);
    const Shared<Rank> rank = LastReached(ranks, reachedCups, "rank with a reward");
    // The next rank is chosen by level and not by position. If none is higher, the road is
    // finished: progress is full and the last reward is shown.
    const auto next = std::ranges::find_if(ranks, [&](const auto& one) { return one->Level > rank->Level; });
    if (next == ranks.end())
        co_return Share(ProgressDetails{details->CurrentCups, 1.0f, RankExtensions::Filtered(rank)});

    const int cups = details->CurrentCups;
    const int nextCups = (*next)->Cups;
    float progress = 1.0f;
    // From a rank at zero cups, progress is a plain share: 30 cups on the way to 120 give 0.25.
    // The inner check avoids dividing by zero.
    if (rank->Cups < 1) {
        if (nextCups > 0) progress = float(cups) / float(nextCups);
    } else if (nextCups != rank->Cups) {
        // Counts only the stretch between the two ranks: from 100 to 200, 150 cups give 1 - 50 /
        // 100 = 0.5. The rank may come from an earlier maximum, so 80 cups would give -0.2, which
        // is raised to 0. Ranks with equal cups leave the progress at 1.
        progress = std::max(0.0f, 1.0f - float(nextCups - cups) / float(nextCups - rank->Cups));
    }
    co_return Share(ProgressDetails{cups, progress, RankExtensions::Filtered(*next)});
}

Engine::Ready<bool> DefaultProgressService::HasUnlockedTab(TabType type) {
    // A completed tutorial opens each tab, whatever the cups.
    if (co_await _tutorialService.HasCompletedAsync()) co_return true;
    const Shared<BaseValuesWrapper> values = ParamsOf(_paramsService)->Values->Default;
    const int threshold = type == TabType::Shop     ? values->ShopUnlockCupsCount
                          : type == TabType::Garage ? values->GarageUnlockCupsCount
                          : type == TabType::Events ? values->EventsUnlockCupsCount
                                                    : 0;
    // A tab stays open when cups are lost, since the stored maximum is compared. Types without a
    // threshold of their own get 0.
    co_return PlayerOf(_userService)->MaxCups >= threshold;
}

}
