#include "screens/research/research_road.h"

#include <algorithm>
#include <cmath>

#include "engine/core/error.h"
#include "engine/core/math.h"
#include "model/event.h"

namespace Tavren::Ui::ResearchRoad {

using namespace Models;

float ItemsHeight(const Rank& rank) {
    const bool hasTrack =
        std::ranges::any_of(rank.Researches, [](const auto& one) { return one->Type == ResearchType::Track; });
    return hasTrack && rank.Researches.size() > 1 ? 2.0f * RankHeight : RankHeight;
}

float UnlockHeight(std::size_t cars) {
    if (cars == 0) return 0.0f;
    const auto rows = float((cars + CarColumn - 1) / CarColumn);
    return LeagueUnlockHeight + rows * LeagueUnlockCarsHeight + (rows - 1.0f) * LeagueUnlockCarsSpace;
}

float LeagueHeight(const League& league, const Rank* innerRank) {
    float height = RankHeight + UnlockHeight(league.UnlocksCars.size());
    if (innerRank) height += ItemsHeight(*innerRank);
    if (league.Level < 2) height += LeagueInfoHeight;
    if (league.Cups < 1) height += LeagueFirstHeight;
    if (league.Type == LeagueType::Champion) height += LeagueLastHeight;
    return height;
}

Shared<League> LeagueOf(const List<League>& leagues, int cups) {
    for (auto league = leagues.rbegin(); league != leagues.rend(); ++league)
        if ((*league)->Cups <= cups) return *league;
    throw Engine::InvalidOperationException("No league begins at " + std::to_string(cups) + " cups or below.");
}

std::vector<ResearchViewContext> ViewMap(const Milestones& milestones) {
    std::vector<ResearchViewContext> road;
    for (const Shared<Rank>& rank : milestones.Ranks)
        if (!FindByCups(milestones.Leagues, rank->Cups))
            road.push_back({rank->Cups, ItemsHeight(*rank), 0.0f, ResearchRenderType::Rank});
    const auto isAboutCups = [](const Trigger& trigger) { return trigger.Type == TriggerType::CupsValue; };
    for (const Shared<Event>& event : milestones.Events)
        if (event->Cups > 0 && std::ranges::any_of(event->Triggers, isAboutCups))
            road.push_back({event->Cups, RankHeight, 0.0f, ResearchRenderType::Event});
    for (const Shared<Banner>& banner : milestones.Banners)
        road.push_back({banner->Cups, RankHeight, 0.0f, ResearchRenderType::Banner});
    for (const Shared<Training>& training : milestones.Trainings)
        road.push_back({training->Cups, RankHeight, 0.0f, ResearchRenderType::Training});
    for (const Shared<League>& league : milestones.Leagues) {
        const Shared<Rank> inner = FindByCups(milestones.Ranks, league->Cups);
        road.push_back({league->Cups, LeagueHeight(*league, inner.get()), 0.0f, ResearchRenderType::League});
    }
    std::ranges::stable_sort(road, {}, [](const auto& cell) { return std::pair(cell.Cups, cell.Type); });
    float posY = 0.0f;
    for (ResearchViewContext& cell : road) {
        cell.PosY = posY;
        posY += cell.Height;
    }
    return road;
}

std::vector<ResearchNavigationContext> NavMap(const Milestones& milestones,
                                              const std::vector<ResearchViewContext>& road) {
    struct Start {
        LeagueType Type;
        float PosY;
    };
    std::vector<Start> starts;
    for (const ResearchViewContext& cell : road) {
        if (cell.Type != ResearchRenderType::League) continue;
        const Shared<League> league = FindByCups(milestones.Leagues, cell.Cups);
        if (league->Level == 1) starts.push_back({league->Type, cell.PosY});
    }
    std::vector<ResearchNavigationContext> stretches;
    for (std::size_t i = 0; i < starts.size(); ++i) {
        const bool isLast = i + 1 == starts.size();
        // The road may go on for long behind the last league.
        const float to = isLast ? road.back().PosY + road.back().Height + LeagueOffset : starts[i + 1].PosY;
        stretches.push_back({starts[i].Type, starts[i].PosY - (i == 0 && !isLast ? LeagueOffset : 0.0f), to});
    }
    return stretches;
}

float Length(const std::vector<ResearchViewContext>& road) {
    return road.back().PosY + road.back().Height + PaddingTop;
}

float ScrollTarget(const std::vector<ResearchViewContext>& road, int cups, float progress) {
    const ResearchViewContext* place = &road.front();
    for (const ResearchViewContext& cell : road)
        if (cell.Cups <= cups && cell.Cups > place->Cups) place = &cell;
    const float bottom = std::max(Length(road) - ScreenHeight, 0.0f);
    return Engine::Clamp(bottom - place->PosY - place->Height * progress + ScrollOffset, 0.0f, bottom);
}

}
