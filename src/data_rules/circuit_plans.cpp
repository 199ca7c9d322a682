#include <algorithm>
#include <cmath>

#include "data_rules/plans.h"
#include "engine/core/error.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "model/car_tuning.h"
#include "model/find_by.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/road_data.h"

using namespace Tavren::Models;

namespace Tavren::Data {

// A layout with the times of day at which it is raced, each a track, and the surfaces of all of them, as in "plain 35,
// off_road 60, plain 100": where each span ends, in percent of the race. They take turns from one race to the next;
// each track begins one further on. None: events lend it another track's.
struct CircuitPlan {
    std::string Layout;
    std::vector<std::string> Times;
    std::vector<std::string> Surfaces;
    std::optional<float> StartsAt;  // on the spline; in the middle of the longest straight when unset
    std::optional<float> TimeOffsetMultiplier;
    std::optional<Models::PoolStrategy> PoolStrategy;
    std::optional<int> TargetPlace;

    static void Describe(Engine::Description<CircuitPlan>& type);
};

RECORD(CircuitPlan, "Tavren.Data.CircuitPlan, Tavren.Data") {
    type.Field("layout", &CircuitPlan::Layout).Field("times", &CircuitPlan::Times);
    type.Field("surfaces", &CircuitPlan::Surfaces);
    type.Field("startsAt", &CircuitPlan::StartsAt);
    type.Field("timeOffsetMultiplier", &CircuitPlan::TimeOffsetMultiplier);
    type.Field("poolStrategy", &CircuitPlan::PoolStrategy).Field("targetPlace", &CircuitPlan::TargetPlace);
}

// What races ask for at a number of cups. Between two points it grows evenly.
struct DifficultyPoint {
    int Cups = 0;
    float Skill = 0.0f;  // of the pilot, summed over the four surfaces
    float CarLevel = 0.0f;
    float Gradient = 0.0f;  // skill on one surface that makes a scenario's difference of 1
    float Swing = 0.0f;     // races ask for so much less and so much more skill in turn

    static void Describe(Engine::Description<DifficultyPoint>& type);
};

RECORD(DifficultyPoint, "Tavren.Data.DifficultyPoint, Tavren.Data") {
    type.Field("cups", &DifficultyPoint::Cups).Field("skill", &DifficultyPoint::Skill);
    type.Field("carLevel", &DifficultyPoint::CarLevel).Field("gradient", &DifficultyPoint::Gradient);
    type.Field("swing", &DifficultyPoint::Swing);
}

namespace {

// On the way to the next track, races ask for more every so many cups, in no fewer steps than these.
constexpr int CupsPerPool = 80;
constexpr int FewestPools = 4;
// While a track is new, its races ask for less than the difficulty says; before the next one for more. That is a share
// of the skill, and never more than a few days' training.
constexpr float NewTrackShare = 0.05f;
constexpr float NewTrackSkill = 60.0f;
constexpr float OldTrackShare = 0.07f;
constexpr float OldTrackSkill = 90.0f;
// What a good car adds to the pilot on a track, of its score by level.
constexpr float CarShare = 0.3f;

void AddSurfaces(Track& track, const std::string& text, const std::string& place) {
    float start = 0.0f;
    for (const std::string& piece : Engine::Split(text, ',')) {
        const std::string_view span = Engine::Trim(piece);
        const std::size_t blank = span.find(' ');
        const auto end = Engine::ParseNumber(blank == std::string_view::npos ? span : span.substr(blank));
        const std::string_view name = span.substr(0, blank);
        if (!end) throw Engine::FormatException(place + ": '" + std::string(span) + "' is not a surface with its end.");
        std::vector<TrackSurface>* spans = name == "plain"      ? &track.PlainSurfaces
                                           : name == "off_road" ? &track.OffRoadSurfaces
                                           : name == "icy"      ? &track.IcySurfaces
                                           : name == "rainy"    ? &track.RainySurfaces
                                                                : nullptr;
        if (!spans) throw Engine::FormatException(place + ": '" + std::string(name) + "' is no surface.");
        spans->push_back({start, float(*end / 100.0)});
        start = spans->back().EndsAt;
    }
}

// The middle of the longest stretch that is driven at full speed.
float LongestStraight(const Track& track, const std::string& place) {
    const RoadData* road = RoadDataByTrack::GetRoadData(track);
    if (!road)
        throw Engine::FormatException(place + ": the layout '" + TrackExtensions::AsBaseTrackId(track) +
                                      "' has no road speeds.");
    const auto points = road->SpeedPoints();
    std::size_t bestStart = 0;
    std::size_t bestLength = 0;
    for (std::size_t start = 0; start < points.size(); ++start) {
        std::size_t length = 0;
        while (length < points.size() && points[(start + length) % points.size()].GoodSpeedMult > 0.97f)
            ++length;
        if (length > bestLength) {
            bestStart = start;
            bestLength = length;
        }
    }
    const float first = points[bestStart].PathPercent;
    const float last = points[(bestStart + (bestLength > 0 ? bestLength - 1 : 0)) % points.size()].PathPercent;
    const float middle = std::fmod((first + (last < first ? last + 1.0f : last)) * 0.5f, 1.0f);
    return std::round(std::min(middle, 0.97f) * 100.0f) / 100.0f;
}

DifficultyPoint DifficultyAt(const std::vector<Placed<DifficultyPoint>>& points, float cups) {
    std::size_t next = 0;
    while (next < points.size() && float(points[next].Plan.Cups) <= cups)
        ++next;
    if (next == 0) throw Engine::FormatException(points.front().Place + ": the difficulty begins above 0 cups.");
    const DifficultyPoint& before = points[next - 1].Plan;
    if (next == points.size()) return before;
    const DifficultyPoint& after = points[next].Plan;
    const float share = (cups - float(before.Cups)) / float(after.Cups - before.Cups);
    return {.Cups = int(cups),
            .Skill = std::lerp(before.Skill, after.Skill, share),
            .CarLevel = std::lerp(before.CarLevel, after.CarLevel, share),
            .Gradient = std::lerp(before.Gradient, after.Gradient, share),
            .Swing = std::lerp(before.Swing, after.Swing, share)};
}

// Where the research road unlocks each track, in its order.
std::vector<std::pair<std::string, int>> TracksOfRoad(const GroupSource& progress) {
    std::vector<std::pair<std::string, int>> tracks;
    for (const SourceMember& member : progress.Members()) {
        if (member.Name != "ranks") continue;
        for (const SourceText& row : member.Rows) {
            const RankLevel rank = Engine::FromJson<RankLevel>(row.Json);
            for (const std::string& research : rank.UnlocksResearches)
                if (research.starts_with("track.")) tracks.emplace_back(research.substr(6), rank.Cups);
        }
    }
    return tracks;
}

std::vector<int> CarScoresByLevel(const GroupSource& cars) {
    const auto base = FindBy(cars.Members(), &SourceMember::Name, "base");
    return base ? Engine::FromJson<Base>(base->Value.Json).MetaScoreByLevel : std::vector<int>();
}

// Races ask for whole levels: the skill makes up for the rest, so that no new level is a wall.
void RoundCarLevel(DifficultyPoint& point, const std::vector<int>& scores) {
    const std::size_t below = std::size_t(point.CarLevel) - 1;
    const std::size_t above = std::min(below + 1, scores.size() - 1);
    const float score =
        std::lerp(float(scores[below]), float(scores[above]), point.CarLevel - std::floor(point.CarLevel));
    point.CarLevel = std::round(point.CarLevel);
    point.Skill += CarShare * (score - float(scores[std::size_t(point.CarLevel) - 1]));
}

void AddTrack(GroupSource& races, const Placed<CircuitPlan>& circuit, const std::string& trackId, bool isOnRoad,
              std::size_t firstTurn) {
    const CircuitPlan& plan = circuit.Plan;
    Track::Builder builder;
    builder.IndexedTrackId(trackId).TrackLength(1.0f).TimeOffsetMultiplier(plan.TimeOffsetMultiplier);
    if (isOnRoad) builder.PoolId(trackId);
    const Track bare = *builder.Build();
    builder.StartsAt(plan.StartsAt.value_or(LongestStraight(bare, circuit.Place)));
    const std::size_t turns = plan.Surfaces.size();
    if (turns == 0) races.AddRow("tracks", Engine::ToJson(*builder.Build()), circuit.Place);
    for (std::size_t turn = 0; turn < turns; ++turn) {
        Track track = *builder.Build();
        AddSurfaces(track, plan.Surfaces[(firstTurn + turn) % turns], circuit.Place);
        // The first one is what remains when it is no other's turn.
        if (turn > 0) track.IndexedTrackId += Engine::Format(":{0}:{1}", turn, turns);
        races.AddRow("tracks", Engine::ToJson(track), circuit.Place);
    }
}

// What races ask for between the track's stop of the road and the next one's.
void AddPools(GroupSource& races, const Placed<CircuitPlan>& circuit, const std::string& trackId,
              const std::vector<Placed<DifficultyPoint>>& difficulty, const std::vector<int>& carScores, float from,
              float to) {
    const int pools = std::max(FewestPools, int(to - from) / CupsPerPool);
    for (int step = 0; step < pools; ++step) {
        const float way = float(step) / float(pools);
        const float cups = std::lerp(from, to, way);
        DifficultyPoint point = DifficultyAt(difficulty, cups);
        RoundCarLevel(point, carScores);
        point.Skill += std::lerp(-std::min(point.Skill * NewTrackShare, NewTrackSkill),
                                 std::min(point.Skill * OldTrackShare, OldTrackSkill), way);
        point.Skill += int(cups / float(CupsPerPool)) % 2 == 0 ? -point.Swing : point.Swing;
        const Shared<TrackPool> pool = TrackPool::Builder()
                                           .Id(trackId)
                                           .CupsFactor(way)
                                           .RequiredBaseMetaScore(int(std::lround(point.Skill)))
                                           .RequiredCarLevel(int(point.CarLevel))
                                           .GradientFactor(std::round(point.Gradient * 100.0f) / 100.0f)
                                           .MinMetaScoreDeviation(-int(std::lround(point.Skill * 0.5f)) - 8)
                                           .MaxMetaScoreDeviation(int(std::lround(point.Skill * 0.5f)) + 24)
                                           .PoolStrategy(circuit.Plan.PoolStrategy)
                                           .TargetPlace(circuit.Plan.TargetPlace)
                                           .Build();
        races.AddRow("pools", Engine::ToJson(*pool), circuit.Place);
    }
}

}

void ApplyCircuitPlans(GroupSource& races, const GroupSource& progress, const GroupSource& cars) {
    const auto difficulty = ReadPlans<DifficultyPoint>(races.TakeRows("difficulty"));
    const auto road = TracksOfRoad(progress);
    const std::vector<int> carScores = CarScoresByLevel(cars);
    for (const auto& [point, place] : difficulty)
        if (point.CarLevel < 1.0f || point.CarLevel > float(carScores.size()))
            throw Engine::FormatException(Engine::Format("{0}: no car has the level {1}.", place, point.CarLevel));
    for (const auto& circuit : ReadPlans<CircuitPlan>(races.TakeRows("circuits"))) {
        const std::vector<std::string>& times = circuit.Plan.Times;
        for (std::size_t time = 0; time < std::max<std::size_t>(times.size(), 1); ++time) {
            const std::string id = circuit.Plan.Layout + (times.empty() ? "" : times[time]);
            const auto stop = std::ranges::find(road, id, &std::pair<std::string, int>::first);
            const bool isOnRoad = stop != road.end();
            AddTrack(races, circuit, id, isOnRoad, time);
            if (!isOnRoad) continue;
            const int next = stop + 1 != road.end() ? (stop + 1)->second : stop->second;
            AddPools(races, circuit, id, difficulty, carScores, float(stop->second), float(next));
        }
    }
}

void ApplyPlans(std::map<std::string, GroupSource>& groups) {
    ApplyCarPlans(groups["cars"]);
    ApplyRoadPlans(groups["progress"]);
    ApplyCircuitPlans(groups["races"], groups["progress"], groups["cars"]);
}

}
