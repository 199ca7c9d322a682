/*
 * Builds the road as separate meshes along one spline: a plain one for each stretch, and a
 * transition where the strategy wants one between two of them. BuildRoad first lists the
 * stretches, then cuts neighbours back to make room for the transition, and only then creates the
 * meshes, as a stretch may be cut at both ends. Places are shares of the spline's length, and a
 * stretch may run over the start, as from 0.9 to 0.1.
 */
#include "race_engine/tracks/default_road_builder_service.h"

#include "engine/scene/template.h"
#include "framework/logger_service.h"
#include "race_engine/tracks/road_part.h"
#include "race_engine/tracks/road_parts.h"

namespace Tavren::Services {

using namespace Engine;
using Models::SurfaceType;

namespace {

// What a transition lies over its neighbours, so that no gap shows. Water has nothing to hide under.
constexpr float TransitionOverlap = 0.0004f;

struct Transition {
    SurfaceType TypeFrom;
    SurfaceType TypeTo;
    float From;
    float To;
};

// Holds references to what BuildRoad was given, so it must not outlive that call.
struct RoadBuild {
    IRoadBuilderStrategy& Strategy;
    Lumo::ILoggerService& Logger;
    SplineBehaviour& Spline;
    std::vector<RoadPart*> Parts;

    SplineMesh& Create(const Template& source, float from, float to) {
        RoadPart& part = *Copy<RoadPart>(&source, &Strategy.InstantiateTransform());
        // Both Add methods rely on this: they take the part just made from Parts.back().
        Parts.push_back(&part);
        SplineMesh& mesh = part.GetSplineMesh(Logger);
        mesh.SetSpline(&Spline);
        // Repeat turns a limit of 1 into 0, so 0 as the upper limit means the end of the spline.
        mesh.SetClipRange(from, to == 0.0f ? 1.0f : to);
        return mesh;
    }
    // Made once; it never follows the spline.
    static void Finish(SplineMesh& mesh) {
        // Comes first, while the spline is still set.
        mesh.Rebuild();
        mesh.SetEnabled(false);
        mesh.SetSpline(nullptr);
    }

    void Add(const PlainStretch& stretch) {
        SplineMesh& mesh = Create(Strategy.AsRoadPart(stretch.Type), stretch.From, stretch.To);
        Strategy.SetupPlainMesh(*Parts.back(), stretch.Type, Logger);
        // From 0.9 to 0.1 is 1.1 - 0.9 = 0.2. On 500 metres, with 20 meshes per 100, that makes
        // 20.
        const float length = (stretch.From < stretch.To ? stretch.To : stretch.To + 1.0f) - stretch.From;
        const int count = RoundHalfEven(length * Spline.Length() * float(Strategy.MeshCountPer100Units()) / 100.0f);
        for (SplineMeshChannel* channel : mesh.Channels())
            channel->SetCount(count);
        Finish(mesh);
    }
    void Add(const Transition& transition) {
        const auto [typeFrom, typeTo, from, to] = transition;
        SplineMesh& mesh = Create(Strategy.AsTransitionPart(typeFrom, typeTo),
                                  typeFrom == SurfaceType::Rainy ? from : from - TransitionOverlap,
                                  typeTo == SurfaceType::Rainy ? to : to + TransitionOverlap);
        Strategy.SetupTransitionMesh(*Parts.back(), typeFrom, typeTo, Logger);
        if (const auto channels = mesh.Channels(); !channels.empty()) channels.front()->SetCount(1);
        Finish(mesh);
    }
};

}

std::vector<RoadPart*> DefaultRoadBuilderService::BuildRoad(IRoadBuilderStrategy& strategy,
                                                            Lumo::ILoggerService& logger, SplineBehaviour& spline,
                                                            const std::vector<std::shared_ptr<RoadPartInfo>>& parts,
                                                            bool isLooped) {
    RoadBuild road{strategy, logger, spline, {}};
    if (parts.size() == 1) {
        // A single part covers the whole spline, whatever its own limits are.
        road.Add(PlainStretch{parts.front()->RoadType, 0.0f, 1.0f});
        return road.Parts;
    }

    std::vector<PlainStretch> stretches;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        // In a loop, starts of 0, 0.3 and 0.7 give ends of 0.3, 0.7 and 0.
        const float end = isLooped ? parts[(i + 1) % parts.size()]->RoadStartPercent : parts[i]->RoadEndPercent;
        stretches.push_back({parts[i]->RoadType, parts[i]->RoadStartPercent, end});
    }
    // Each transition takes half its length from both sides.
    const float reach = strategy.TransitionLen() / spline.Length() * 0.5f;
    // Slot i belongs to the join after stretch i; the last slot joins the end to the first
    // stretch.
    std::vector<std::optional<Transition>> transitions(stretches.size());
    for (std::size_t i = 0; i < stretches.size(); ++i) {
        PlainStretch& current = stretches[i];
        PlainStretch& next = stretches[(i + 1) % stretches.size()];
        if (strategy.SkipTransition(current, next)) continue;
        // For 10 metres on 500 the reach is 0.01: a join at 0.3 leaves 0.29 and 0.31, and one at 0
        // leaves 0.99 and 0.01.
        current.To = Repeat(current.To - reach, 1.0f);
        next.From = Repeat(next.From + reach, 1.0f);
        transitions[i] = Transition{current.Type, next.Type, current.To, next.From};
    }
    for (std::size_t i = 0; i < stretches.size(); ++i) {
        road.Add(stretches[i]);
        if (!transitions[i]) continue;
        if (transitions[i]->TypeFrom == transitions[i]->TypeTo) {
            // Nothing after this join is built; the parts made so far are returned.
            logger.Error("Cannot build transition. Type FROM and type TO are equal");
            break;
        }
        road.Add(*transitions[i]);
    }
    return road.Parts;
}

}
