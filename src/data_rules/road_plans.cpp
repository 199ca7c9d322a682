#include <algorithm>

#include "data_rules/plans.h"
#include "engine/core/error.h"
#include "model/progress.h"

using namespace Tavren::Models;

namespace Tavren::Data {

// A stop of the research road: a rank with what it gives, as in "car badger", "track hayTrailDay", "box silver",
// "Soft 500".
struct RoadStop {
    int Cups = 0;
    int Every = 0;  // with it, each gift has a stop of its own, so many cups after the one before
    std::vector<std::string> Gives;

    static void Describe(Engine::Description<RoadStop>& type);
};

RECORD(RoadStop, "Tavren.Data.RoadStop, Tavren.Data") {
    type.Field("cups", &RoadStop::Cups).Field("every", &RoadStop::Every).Field("gives", &RoadStop::Gives);
}

namespace {

// Reads "car badger". Players keep the ids of what they have taken: a box or an amount may come more than once, so its
// id has the cups of its stop.
Research AsResearch(const std::string& gift, int cups, const std::string& place) {
    const std::size_t blank = gift.find(' ');
    if (blank == std::string::npos)
        throw Engine::FormatException(place + ": '" + gift + "' is not a kind, a blank and a value.");
    const std::string kind = gift.substr(0, blank);
    const std::string value = gift.substr(blank + 1);
    if (kind == "car") return {"car." + value, ResearchType::Car, value};
    if (kind == "track") return {"track." + value, ResearchType::Track, value};
    const std::string id = "cups" + std::to_string(cups) + "." + kind;
    if (kind == "box") return {id, ResearchType::Box, value};
    long long number = 0;
    if (!Engine::TryParseEnum(EnumNamesOf(CollectableType{}), kind, number))
        throw Engine::FormatException(place + ": '" + kind + "' is no car, track, box or currency.");
    return {id, ResearchType::Collectable, kind + "." + value};
}

RankRenderType RenderTypeOf(const std::vector<Research>& researches, int cups) {
    if (cups == 0) return RankRenderType::Empty;
    switch (researches.front().Type) {
        case ResearchType::Car:
            return RankRenderType::Car;
        case ResearchType::Track:
            return RankRenderType::Track;
        case ResearchType::Collectable:
            return RankRenderType::Collectables;
        default:
            return RankRenderType::Box;
    }
}

}

void ApplyRoadPlans(GroupSource& progress) {
    int level = 0;
    const auto addRank = [&](int cups, const std::vector<std::string>& gifts, const std::string& place) {
        std::vector<Research> researches;
        for (const std::string& gift : gifts)
            researches.push_back(AsResearch(gift, cups, place));
        RankLevel rank{.Level = ++level, .Cups = cups, .RenderType = RenderTypeOf(researches, cups)};
        for (const Research& research : researches) {
            rank.UnlocksResearches.push_back(research.Id);
            progress.AddRow("researches", Engine::ToJson(research), place);
        }
        progress.AddRow("ranks", Engine::ToJson(rank), place);
    };
    for (const auto& [stop, place] : ReadPlans<RoadStop>(progress.TakeRows("road"))) {
        if (stop.Gives.empty()) throw Engine::FormatException(place + ": this stop gives nothing.");
        if (stop.Every == 0) {
            addRank(stop.Cups, stop.Gives, place);
            continue;
        }
        int cups = stop.Cups;
        for (const std::string& gift : stop.Gives) {
            addRank(cups, {gift}, place);
            cups += stop.Every;
        }
    }
}

}
