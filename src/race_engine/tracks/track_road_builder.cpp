/*
 * Finds the templates for surfaces and for the steps between them, and has a race's road laid with
 * them. BuildRoad fills RoadTemplates from the materials first, since the road builder service
 * gets this object as its strategy and the lookups read from there. RoadTemplates keeps plain
 * pointers, so the materials and their templates must outlive it.
 */
#include "race_engine/tracks/track_road_builder.h"

#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/scene/template.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

using namespace Engine;
using Models::SurfaceType;

BEHAVIOUR(RoadPartMaterial)
BEHAVIOUR(RoadTransitionMaterial)
BEHAVIOUR(TrackRoadBuilder)

int RoadTemplates::GetHash(SurfaceType typeA, SurfaceType typeB) {
    // Surfaces 1 and 3 give 3001 in either order. The numbers must stay below 1000, or two pairs
    // could share a key.
    return std::min(int(typeA), int(typeB)) + std::max(int(typeA), int(typeB)) * 1000;
}

RoadTemplates::RoadTemplates(const std::vector<RoadPartMaterial*>& parts,
                             const std::vector<RoadTransitionMaterial*>& transitions) {
    for (const RoadPartMaterial* part : parts)
        if (!_parts.emplace(part->Type, part->Prefab.Source()).second)
            throw ArgumentException("There are two road parts for " + EnumText(part->Type.Get()) + ".", "parts");
    // A step from A to B and one from B to A have the same key, so together they raise the error.
    // An empty prefab passes here; Transition raises only when that step is asked for.
    for (const RoadTransitionMaterial* step : transitions)
        if (!_transitions.emplace(GetHash(step->TypeFrom, step->TypeTo), step).second)
            throw ArgumentException("There are two steps between " + EnumText(step->TypeFrom.Get()) + " and " +
                                        EnumText(step->TypeTo.Get()) + ".",
                                    "transitions");
}

const Template& RoadTemplates::Part(SurfaceType type) const {
    const auto found = _parts.find(type);
    if (found == _parts.end() || !found->second)
        throw ArgumentException("There is no road part for " + EnumText(type) + ".", "type");
    return *found->second;
}

const RoadTransitionMaterial& RoadTemplates::Transition(SurfaceType typeFrom, SurfaceType typeTo) const {
    const auto found = _transitions.find(GetHash(typeFrom, typeTo));
    if (found == _transitions.end() || !found->second->Prefab)
        throw ArgumentException("There is no step between " + EnumText(typeFrom) + " and " + EnumText(typeTo) + ".",
                                "typeTo");
    return *found->second;
}

void RoadTemplates::TurnStep(const RoadPart& step, SurfaceType typeFrom, SurfaceType typeTo,
                             Lumo::ILoggerService& logger) const {
    // One step is found for both directions, so its own TypeFrom tells which way it was made.
    if (Transition(typeFrom, typeTo).TypeFrom == typeFrom) return;
    // Its halves change places, and its meshes turn round. The bridge lies across both halves.
    for (SplineMeshChannel* channel : step.GetSplineMesh(logger).Channels()) {
        if (channel->Channel() != "Bridge") {
            // Half a length on, and round the end: 0 to 0.5 becomes 0.5 to 1, and 0.5 to 1 becomes
            // 0 to 0.5. A start at 1 goes to 0 while an end at 1 stays, or those clips would come
            // out wrong.
            const float from = channel->ClipFrom() + 0.5f;
            const float to = channel->ClipTo() + 0.5f;
            channel->SetClip(from >= 1.0f ? 0.0f : from, to > 1.0f ? to - 1.0f : to);
            channel->SetTextureScale({channel->TextureScale().X, -channel->TextureScale().Y});
        }
        // The bridge skips the swap above but is turned like the rest.
        channel->SetMeshAngles(channel->MeshAngles() + Vector3{0.0f, 180.0f, 0.0f});
    }
}

void TrackRoadBuilder::BuildRoad(IRoadBuilderService& roadBuilder, Lumo::ILoggerService& logger,
                                 const TrackElements& elements,
                                 const std::vector<std::shared_ptr<RoadPartInfo>>& roadPartsInfos) {
    try {
        _templates = RoadTemplates(_roadPartsMaterials.All(), _roadTransitionsMaterial.All());
        roadBuilder.BuildRoad(*this, logger, *elements.Spline->Spline, roadPartsInfos, true);
        // Reached only when the road has been laid: after an error there the preview stays and no
        // props are placed.
        elements.Visual->DisablePreview();
        if (_trackPropsGenerator) _trackPropsGenerator->BuildTrackProps(elements, roadPartsInfos);
    } catch (const std::exception&) {
        Log::Error("Error building road: " + Describe(std::current_exception()).Message);
    }
}

const Template& TrackRoadBuilder::AsRoadPart(SurfaceType roadType) const {
    return _templates.Part(roadType);
}

const Template& TrackRoadBuilder::AsTransitionPart(SurfaceType typeFrom, SurfaceType typeTo) const {
    return *_templates.Transition(typeFrom, typeTo).Prefab.Source();
}

void TrackRoadBuilder::SetupTransitionMesh(RoadPart& container, SurfaceType typeFrom, SurfaceType typeTo,
                                           Lumo::ILoggerService& logger) {
    _templates.TurnStep(container, typeFrom, typeTo, logger);
}

}
