/*
 * Declares the service that places the player on the cups road and answers what he has reached
 * there. It keeps lists built from the parameters between calls, but takes the player's cups from
 * the user service whenever they are needed, so a change of cups needs no reset of the rank cache.
 */
#pragma once

#include "services/progress/progress_service.h"

namespace Lumo {
class IAnalyticsService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct ITutorialService;

class DefaultProgressService final : public IProgressService {
public:
    // The group of the event that the research road highlights.
    static constexpr std::string_view SpecialActiveGroupId = "secondMainGroup";

    DefaultProgressService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                           Lumo::IAnalyticsService& analyticsService, ITutorialService& tutorialService);

    // default_progress_service.cpp
    Engine::Ready<Models::List<Models::Rank>> ListRanksAsync(bool isFiltered) override;
    Engine::Ready<Models::List<Models::League>> ListLeaguesAsync() override;
    // A null league stands for the player's current one.
    Engine::Ready<std::vector<std::string>> ListUnlockedCarsAsync(Models::Shared<Models::League> current) override;
    // Has to run before cups are lost again: a rise to 120 that falls back to 90 between two calls
    // leaves no trace in the maximum.
    Engine::Ready<> UpdateMaxCupsAsync() override;
    Engine::Ready<Models::Shared<Models::League>> CurrentLeagueAsync() override;
    Engine::Ready<Models::Shared<Models::Rank>> CurrentRankAsync() override;
    Engine::Ready<Models::Shared<Models::Rank>> RankByCupsAsync(int cups) override;
    // Throws if the track has no research or no rank unlocks it.
    Engine::Ready<Models::Shared<Models::Rank>> RankByTrackAsync(Models::Shared<Models::Track> track) override;
    // Progress is a fraction, 1 when no further reward is left, and comes with the reward it leads
    // to.
    Engine::Ready<Models::Shared<Models::ProgressDetails>> ProgressDetailsAsync() override;
    Engine::Ready<bool> HasUnlockedTab(Models::TabType type) override;

    // research_road.cpp
    Engine::Ready<Models::List<Models::Banner>> ListBannersAsync() override;
    Engine::Ready<Models::List<Models::Training>> ListTrainingsAsync() override;
    Engine::Ready<Models::List<Models::Event>> ListEventsAsync() override;
    Engine::Ready<Models::List<Models::IUnlockable>> ListUnlockablesAsync() override;
    Engine::Ready<Models::List<Models::ResearchEffectDetails>> ListEffectDetailsAsync(int amount) override;
    Engine::Ready<std::vector<std::string>> ListUnlockedRivalsAsync() override;
    Engine::Ready<std::vector<std::string>> ListUnlockedTracksAsync() override;
    Engine::Ready<Models::Shared<Models::ResearchDetails>> ResearchDetailsAsync() override;
    Engine::Ready<Models::Shared<Models::ResearchDetails>> MaxResearchDetailsAsync() override;
    Engine::Ready<int> CountAvailableUnlockablesAsync() override;
    Engine::Ready<Models::Shared<Models::IUnlockable>> ResearchAsync(std::string researchId) override;

private:
    int CurrentCups() const;
    // Every milestone of the road, by cups.
    Engine::Ready<Models::Shared<Models::List<Models::IResearchable>>> MilestonesAsync();
    Engine::Ready<Models::Shared<Models::ResearchDetails>> DetailAsync(int cups);

    // These are references, so the services must outlive this object.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::IAnalyticsService& _analyticsService;
    ITutorialService& _tutorialService;
    // Without a value until the first build, which tells "not built" from an empty list. It is set
    // after the filtered list, so once it has a value both can be read.
    std::optional<Models::List<Models::Rank>> _cachedRanks;
    Models::List<Models::Rank> _cachedFilteredRanks;  // those with a reward on the road
    Models::Shared<Models::List<Models::IResearchable>> _cachedMilestones;
};

}
