/*
 * Declares the progress service: tasks that tell ranks, leagues and the milestones of the research
 * road, and one that carries out a research. It works on four services handed to its constructor
 * and keeps lists of ranks between calls, so an instance carries state of its own.
 */
#pragma once

#include "progress/progress_service.h"

namespace Lumo {
// Forward declarations are enough for references and keep the services' headers out of the files
// that include this one.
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
    Engine::Task<Models::List<Models::Rank>> ListRanksAsync(bool isFiltered) override;
    Engine::Task<Models::List<Models::League>> ListLeaguesAsync() override;
    Engine::Task<std::vector<std::string>> ListUnlockedCarsAsync(Models::Shared<Models::League> current) override;
    Engine::Task<> UpdateMaxCupsAsync() override;
    Engine::Task<Models::Shared<Models::League>> CurrentLeagueAsync() override;
    Engine::Task<Models::Shared<Models::Rank>> CurrentRankAsync() override;
    Engine::Task<Models::Shared<Models::Rank>> RankByCupsAsync(int cups) override;
    Engine::Task<Models::Shared<Models::Rank>> RankByTrackAsync(Models::Shared<Models::Track> track) override;
    Engine::Task<Models::Shared<Models::ProgressDetails>> ProgressDetailsAsync() override;
    // A task as well, in spite of its name without Async: the answer has to be awaited.
    Engine::Task<bool> HasUnlockedTab(Models::TabType type) override;

    // research_road.cpp
    Engine::Task<Models::List<Models::Banner>> ListBannersAsync() override;
    Engine::Task<Models::List<Models::Training>> ListTrainingsAsync() override;
    Engine::Task<Models::List<Models::Event>> ListEventsAsync() override;
    Engine::Task<Models::List<Models::IUnlockable>> ListUnlockablesAsync() override;
    Engine::Task<Models::List<Models::ResearchEffectDetails>> ListEffectDetailsAsync(int amount) override;
    Engine::Task<std::vector<std::string>> ListUnlockedRivalsAsync() override;
    Engine::Task<std::vector<std::string>> ListUnlockedTracksAsync() override;
    Engine::Task<Models::Shared<Models::ResearchDetails>> ResearchDetailsAsync() override;
    Engine::Task<Models::Shared<Models::ResearchDetails>> MaxResearchDetailsAsync() override;
    Engine::Task<int> CountAvailableUnlockablesAsync() override;
    // Takes the id by value, so that the task can own it and the caller's string needn't outlive
    // the wait.
    Engine::Task<Models::Shared<Models::IUnlockable>> ResearchAsync(std::string researchId) override;

private:
    int CurrentCups() const;
    // Every milestone of the road, by cups.
    Engine::Task<Models::List<Models::IResearchable>> MilestonesAsync();
    // The cups come as an argument, so it can be asked about counts other than the current one.
    Engine::Task<Models::Shared<Models::ResearchDetails>> DetailAsync(int cups);

    // Borrowed, not owned: the four services must outlive this object and its unfinished tasks.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::IAnalyticsService& _analyticsService;
    ITutorialService& _tutorialService;
    // The optional tells ranks that aren't loaded yet from a loaded list that is empty; the
    // filtered list below has no such mark of its own.
    std::optional<Models::List<Models::Rank>> _cachedRanks;
    Models::List<Models::Rank> _cachedFilteredRanks;  // those with a reward on the road
};

}
