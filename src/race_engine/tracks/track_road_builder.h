#pragma once

#include <map>

#include "engine/scene/object.h"
#include "race_engine/tracks/road_builder_service.h"
#include "race_engine/tracks/road_part.h"
#include "race_engine/tracks/track_props_generator.h"

namespace Tavren::Services {

struct TrackElements;

// Which template draws a surface, and which one the step from one surface to another.
class RoadPartMaterial final : public Engine::Behaviour {
public:
    VALUE(Models::SurfaceType, Type, Models::SurfaceType::Plain);
    TEMPLATE_FIELD(RoadPart, Prefab);
};
class RoadTransitionMaterial final : public Engine::Behaviour {
public:
    VALUE(Models::SurfaceType, TypeFrom, Models::SurfaceType::Plain);
    VALUE(Models::SurfaceType, TypeTo, Models::SurfaceType::Plain);
    TEMPLATE_FIELD(RoadPart, Prefab);
};

// The templates of a road by their surfaces. A step serves both directions.
class RoadTemplates {
public:
    // Raises an argument error for a surface or a pair that comes twice.
    RoadTemplates() = default;
    RoadTemplates(const std::vector<RoadPartMaterial*>& parts, const std::vector<RoadTransitionMaterial*>& transitions);

    // Raise an argument error for what there isn't.
    const Engine::Template& Part(Models::SurfaceType type) const;
    const RoadTransitionMaterial& Transition(Models::SurfaceType typeFrom, Models::SurfaceType typeTo) const;
    // Lays a step the other way round when it was made for the other direction.
    void TurnStep(const RoadPart& step, Models::SurfaceType typeFrom, Models::SurfaceType typeTo,
                  Lumo::ILoggerService& logger) const;

    // The same for both directions.
    static int GetHash(Models::SurfaceType typeA, Models::SurfaceType typeB);

private:
    std::map<Models::SurfaceType, const Engine::Template*> _parts;
    std::map<int, const RoadTransitionMaterial*> _transitions;
};

// Lays the road of a race.
class TrackRoadBuilder final : public Engine::Behaviour, public IRoadBuilderStrategy {
public:
    // Never raises: what goes wrong is logged, and the race goes on with what there is.
    void BuildRoad(IRoadBuilderService& roadBuilder, Lumo::ILoggerService& logger, const TrackElements& elements,
                   const std::vector<std::shared_ptr<RoadPartInfo>>& roadPartsInfos);

    int MeshCountPer100Units() const override { return _meshCountPer100Units; }
    float TransitionLen() const override { return _transitionLen; }
    Engine::SceneObject& InstantiateTransform() override { return Object(); }
    bool SkipTransition(const PlainStretch& current, const PlainStretch& next) const override {
        return current.Type == next.Type;
    }
    const Engine::Template& AsRoadPart(Models::SurfaceType roadType) const override;
    const Engine::Template& AsTransitionPart(Models::SurfaceType typeFrom, Models::SurfaceType typeTo) const override;
    void SetupPlainMesh(RoadPart&, Models::SurfaceType, Lumo::ILoggerService&) override {}
    void SetupTransitionMesh(RoadPart& container, Models::SurfaceType typeFrom, Models::SurfaceType typeTo,
                             Lumo::ILoggerService& logger) override;

private:
    LIST_FIELD(RoadPartMaterial, _roadPartsMaterials);
    LIST_FIELD(RoadTransitionMaterial, _roadTransitionsMaterial);
    OPTIONAL_FIELD(TrackPropsGenerator, _trackPropsGenerator);
    VALUE(float, _transitionLen, 2.0f);
    VALUE(int, _meshCountPer100Units, 10);

    RoadTemplates _templates;
};

}
