#pragma once

#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"
#include "race_engine/tracks/track_road_builder.h"

namespace Tavren::Services {

// Names a surface on the miniature. An element of the screen: its pivot is the tip.
class SurfacePin final : public Engine::Behaviour {
public:
    void Show(Engine::Vector2 screenPosition, const std::string& sprite);

private:
    FIELD(Engine::Image, _spriteRenderer);
};

// Lays a track's surfaces along a short straight road, with a pin where each of them first comes.
class PreviewRoadBuilder final : public Engine::Behaviour, public IRoadBuilderStrategy {
public:
    // Takes away the road that was there. Never raises: what goes wrong is logged, and what could be built stays.
    void BuildRoad(IRoadBuilderService& roadBuilder, Lumo::ILoggerService& logger, const Models::Track& track);

    int MeshCountPer100Units() const override { return _meshCountPer100Units; }
    float TransitionLen() const override { return _transitionLen; }
    Engine::SceneObject& InstantiateTransform() override { return *_road; }
    // Also between pieces that don't touch: the road has two ends.
    bool SkipTransition(const PlainStretch& current, const PlainStretch& next) const override;
    const Engine::Template& AsRoadPart(Models::SurfaceType roadType) const override;
    const Engine::Template& AsTransitionPart(Models::SurfaceType typeFrom, Models::SurfaceType typeTo) const override;
    void SetupPlainMesh(RoadPart& container, Models::SurfaceType, Lumo::ILoggerService&) override;
    void SetupTransitionMesh(RoadPart& container, Models::SurfaceType typeFrom, Models::SurfaceType typeTo,
                             Lumo::ILoggerService& logger) override;

private:
    void CreateSurfaceIndicators(const std::vector<std::shared_ptr<RoadPartInfo>>& parts);

    FIELD(Engine::SplineBehaviour, _sourceSpline);
    LIST_FIELD(RoadPartMaterial, _roadPartsData);
    LIST_FIELD(RoadTransitionMaterial, _roadTransitionsData);
    TEMPLATE_FIELD(SurfacePin, _pin);
    FIELD(Engine::SceneObject, _pinsParent);
    VALUE(std::vector<std::string>, _pinSprites);  // for Plain, OffRoad, Icy and Rainy
    VALUE(Engine::Vector3, _pinsOffset);           // from the middle of the road
    VALUE(float, _transitionLen, 1.0f);
    VALUE(int, _meshCountPer100Units, 10);
    VALUE(Engine::Layer, _uiLayer, Engine::Layer::UiModel);

    RoadTemplates _templates;
    Engine::Ref<Engine::SceneObject> _road;
    std::vector<Engine::Ref<SurfacePin>> _pins;
};

// The road of the track that the player is about to race on, in miniature.
class TrackPreviewRenderer final : public Lumo::InjectContextBehaviour {
public:
    Engine::Task<> InitTrackPreviewAsync(Models::Shared<Models::Track> track);
    void Disable() { _root->SetActive(false); }

private:
    FIELD(PreviewRoadBuilder, _previewRoadBuilder);
    FIELD(Engine::SceneObject, _root);
    INJECT(IRoadBuilderService, _roadBuilderService);
};

}
