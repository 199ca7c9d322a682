#pragma once

#include <string>

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// Where the player stands on the research road, and what that unlocks.
struct IProgressService {
    virtual ~IProgressService() = default;
    // Filtered: only the ranks with a reward on the road.
    virtual Engine::Ready<Models::List<Models::Rank>> ListRanksAsync(bool isFiltered) = 0;
    virtual Engine::Ready<Models::List<Models::League>> ListLeaguesAsync() = 0;
    virtual Engine::Ready<Models::List<Models::Banner>> ListBannersAsync() = 0;
    virtual Engine::Ready<Models::List<Models::Training>> ListTrainingsAsync() = 0;
    virtual Engine::Ready<Models::List<Models::Event>> ListEventsAsync() = 0;
    virtual Engine::Ready<Models::List<Models::IUnlockable>> ListUnlockablesAsync() = 0;
    // The bars to animate after a change of cups, in the order to play them.
    virtual Engine::Ready<Models::List<Models::ResearchEffectDetails>> ListEffectDetailsAsync(int amount) = 0;
    virtual Engine::Ready<std::vector<std::string>> ListUnlockedRivalsAsync() = 0;
    virtual Engine::Ready<std::vector<std::string>> ListUnlockedTracksAsync() = 0;
    // Null stands for the current league.
    virtual Engine::Ready<std::vector<std::string>> ListUnlockedCarsAsync(
        Models::Shared<Models::League> current = {}) = 0;
    virtual Engine::Ready<> UpdateMaxCupsAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::ResearchDetails>> ResearchDetailsAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::ResearchDetails>> MaxResearchDetailsAsync() = 0;
    virtual Engine::Ready<int> CountAvailableUnlockablesAsync() = 0;
    // Notes that the player has come past it. Currencies are paid and boxes owed in the same change; cars are acquired.
    virtual Engine::Ready<Models::Shared<Models::IUnlockable>> ResearchAsync(std::string researchId) = 0;
    virtual Engine::Ready<Models::Shared<Models::League>> CurrentLeagueAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::Rank>> CurrentRankAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::Rank>> RankByCupsAsync(int cups) = 0;
    virtual Engine::Ready<Models::Shared<Models::Rank>> RankByTrackAsync(Models::Shared<Models::Track> track) = 0;
    virtual Engine::Ready<Models::Shared<Models::ProgressDetails>> ProgressDetailsAsync() = 0;
    virtual Engine::Ready<bool> HasUnlockedTab(Models::TabType type) = 0;
};

}
