/*
 * Strews props along both edges of a road, surface by surface. BuildTrackProps makes one random
 * generator and PlaceProps draws from it for part after part, so a draw added or left out changes
 * what is placed after it.
 */
#include "race_engine/tracks/track_props_generator.h"

#include "engine/core/random.h"
#include "engine/scene/template.h"
#include "race_engine/tracks/road_parts.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(RoadPropMaterial)
BEHAVIOUR(TrackPropsGenerator)

void TrackPropsGenerator::BuildTrackProps(const TrackElements& elements,
                                          const std::vector<std::shared_ptr<RoadPartInfo>>& roadPartsInfos) {
    // The seed comes from the road's length, so the same road gets the same props: 250.5 units
    // give 250500.
    Random random(std::int64_t(elements.Spline->Spline->Curve().Length() * 1000.0f));
    for (const auto& part : roadPartsInfos)
        PlaceProps(elements, *part, random);
}

void TrackPropsGenerator::PlaceProps(const TrackElements& elements, const RoadPartInfo& part, Random& random) {
    std::vector<const RoadPropMaterial*> choice;
    for (const RoadPropMaterial* prop : _props)
        if (prop->Type == part.RoadType && prop->Prefab) choice.push_back(prop);
    if (choice.empty()) return;

    const auto between = [&random](float low, float high) { return Lerp(low, high, float(random.Unit())); };
    const Spline& road = elements.Spline->Spline->Curve();
    const float length = road.Length();
    // What makes a road narrow stands there already.
    const auto isNarrow = [&](float percent) {
        const float reach = _clearance / length;
        return elements.Attributes->Limits->IsNarrowAt(percent - reach) ||
               elements.Attributes->Limits->IsNarrowAt(percent + reach);
    };
    // A length of zero or less gets a whole lap added: -0.8 becomes 0.2, and 0 the whole road.
    const float share = part.Len() > 0.0f ? part.Len() : part.Len() + 1.0f;
    const float end = share * length - _clearance;
    // With a clearance of 6, a part of 12 units or less gets nothing. The offsets must be above
    // zero, or the loop wouldn't move on.
    for (float at = _clearance + between(0.0f, minZOffset); at < end; at += between(minZOffset, maxZOffset)) {
        const SplineSample sample = road.Evaluate(part.RoadStartPercent + at / length);
        if (isNarrow(sample.Percent)) continue;
        const float side = random.Below(2) == 0 ? -_roadWidth : _roadWidth;
        const Ref<TrackProps> prop = choice[std::size_t(random.Below(int(choice.size())))]->Prefab.Copy(&Object());
        prop->Object().SetPosition(sample.Position + sample.Right() * side + sample.Up * yOffset);
        // Multiplied from the right, so the turn is about the road's own up axis, also on a slope.
        prop->Object().SetRotation(sample.Rotation() * Quaternion::Euler({0.0f, between(-40.0f, 40.0f), 0.0f}));
    }
}

}
