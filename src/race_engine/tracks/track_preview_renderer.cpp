/*
 * Shows a track's road in miniature, with a pin for each kind of surface on it.
 * InitTrackPreviewAsync switches the root on and has the road built before it returns.
 * PreviewRoadBuilder clears the last road and pins, then hands itself to the road builder service
 * as the strategy that picks templates and sets up pieces. The pins come last, placed along the
 * same source spline.
 */
#include "race_engine/tracks/track_preview_renderer.h"

#include <set>

#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "engine/splines/spline_behaviour.h"
#include "engine/stage/stage.h"
#include "framework/logger_service.h"
#include "race_engine/tracks/road_parts.h"

namespace Tavren::Services {

using namespace Engine;
using Models::SurfaceType;

BEHAVIOUR(SurfacePin)
BEHAVIOUR(PreviewRoadBuilder)
BEHAVIOUR(TrackPreviewRenderer)

void SurfacePin::Show(Vector2 screenPosition, const std::string& sprite) {
    _spriteRenderer->SetSprite(Sprites::Load(sprite));
    Object().SetPosition(screenPosition);
}

void PreviewRoadBuilder::BuildRoad(IRoadBuilderService& roadBuilder, Lumo::ILoggerService& logger,
                                   const Models::Track& track) {
    try {
        if (_road) _road->DestroyNow();
        // The list is emptied before the first pin goes, so a failure later in the build leaves no
        // destroyed pins in it.
        for (const Ref<SurfacePin>& pin : std::exchange(_pins, {}))
            pin->Object().DestroyNow();
        _road = SceneObject::Create("RoadParent", &Object());
        _templates = RoadTemplates(_roadPartsData.All(), _roadTransitionsData.All());
        const RoadPartInfos parts = RoadPartInfoExtensions::AsInterpolatedParts(
            RoadPartInfoExtensions::AsWithCalculatedEnds(RoadPartInfoExtensions::AsRoadParts(track)), 0.0f, 1.0f);
        // Only the road gets the parts from AsCutAtFinish. The pins get them without it, so
        // CreateSurfaceIndicators must cope with a part that ends at a lower percent than it
        // starts.
        roadBuilder.BuildRoad(*this, logger, *_sourceSpline, RoadPartInfoExtensions::AsCutAtFinish(parts), false);
        CreateSurfaceIndicators(parts);
    } catch (const std::exception&) {
        logger.Error(Format("Error building road preview: {0}", Describe(std::current_exception()).Message));
    }
}

bool PreviewRoadBuilder::SkipTransition(const PlainStretch& current, const PlainStretch& next) const {
    // A stretch that ends at 1 and a next one that starts at 0 differ by 1 and get no step; 0.001
    // leaves room for rounding.
    return std::fabs(next.From - current.To) > 0.001f || next.Type == current.Type;
}

const Template& PreviewRoadBuilder::AsRoadPart(SurfaceType roadType) const {
    return _templates.Part(roadType);
}

const Template& PreviewRoadBuilder::AsTransitionPart(SurfaceType typeFrom, SurfaceType typeTo) const {
    return *_templates.Transition(typeFrom, typeTo).Prefab.Source();
}

void PreviewRoadBuilder::SetupPlainMesh(RoadPart& container, SurfaceType, Lumo::ILoggerService&) {
    container.Object().SetLayerOfTree(_uiLayer);
}

void PreviewRoadBuilder::SetupTransitionMesh(RoadPart& container, SurfaceType typeFrom, SurfaceType typeTo,
                                             Lumo::ILoggerService& logger) {
    container.Object().SetLayerOfTree(_uiLayer);
    _templates.TurnStep(container, typeFrom, typeTo, logger);
}

void PreviewRoadBuilder::CreateSurfaceIndicators(const RoadPartInfos& parts) {
    std::set<SurfaceType> named;
    for (const auto& part : parts) {
        if (!named.insert(part->RoadType).second) continue;
        // From 0.9 to 0.2 the end counts as 1.2, the middle is 1.05, and fmod brings it back to
        // 0.05.
        const float end =
            part->RoadEndPercent < part->RoadStartPercent ? part->RoadEndPercent + 1.0f : part->RoadEndPercent;
        const float middle = std::fmod((part->RoadStartPercent + end) * 0.5f, 1.0f);
        const Vector3 place = _sourceSpline->Evaluate(middle).Position + Object().ToWorld().Direction(_pinsOffset);
        _pins.push_back(_pin.Copy(_pinsParent.Get()));
        // The surface's number is the index, so _pinSprites must keep the order of the enum. A
        // list too short raises an error, which BuildRoad logs.
        _pins.back()->Show(Stage::ToScreen(Object(), place), _pinSprites->at(std::size_t(part->RoadType)));
    }
}

Task<> TrackPreviewRenderer::InitTrackPreviewAsync(Models::Shared<Models::Track> track) {
    _root->SetActive(true);
    _previewRoadBuilder->BuildRoad(*_roadBuilderService, Context().Logger(), *track);
    return {};
}

}
