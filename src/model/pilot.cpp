/*
 * Turns a pilot's four surface skills into the numbers that races and screens use. A skill, or the
 * mean of the four, goes through one saturating curve to become a core value, and the core value
 * is then placed between two speeds. Training adds points and builds a new pilot instead of
 * changing the shared one.
 */
#include "model/pilot.h"

#include "model/race_time.h"

namespace Tavren::Models {

RECORD(Pilot, "Tavren.Models.Engine.Pilot, Tavren.Models") {
    type.Field("speed", &Pilot::LegacySpeed).Field("acceleration", &Pilot::LegacyAcceleration);
    type.Field("handling", &Pilot::LegacyHandling).Field("name", &Pilot::Name);
    type.Field("plain", &Pilot::Plain).Field("offRoad", &Pilot::OffRoad);
    type.Field("icy", &Pilot::Icy).Field("rainy", &Pilot::Rainy);
}

RECORD(PilotCoreValues, "Tavren.Models.Engine.PilotCoreValues, Tavren.Models") {
    type.Field("value", &PilotCoreValues::Value);
}

// Half way cases go to the even number: a sum of 10.5 shows 10 and 11.5 shows 12.
int Pilot::DisplayMetaScore() const {
    return Engine::RoundHalfEven(Plain + OffRoad + Icy + Rainy);
}

void SkillGain::Add(SurfaceType type, float points) {
    if (type == SurfaceType::Plain) Plain += points;
    if (type == SurfaceType::OffRoad) OffRoad += points;
    if (type == SurfaceType::Icy) Icy += points;
    if (type == SurfaceType::Rainy) Rainy += points;
}

namespace PilotExtensions {

namespace {
// The more skill there is, the less each further point adds: a skill equal to CoreFactor yields
// half of CoreShiftFactor, and three times that skill yields three quarters. The cap keeps the
// result from passing CoreShiftFactor.
float CoreValue(float skill, const Base& base) {
    return std::min(base.CoreShiftFactor, base.CoreShiftFactor * (skill / (skill + base.CoreFactor)));
}
}

// The pilot must not be null. Gains are added as they are, with no upper limit here.
Shared<Pilot> Train(const Shared<Pilot>& pilot, const SkillGain& gain) {
    return Pilot::Builder(pilot)
        .Plain(pilot->Plain + gain.Plain)
        .OffRoad(pilot->OffRoad + gain.OffRoad)
        .Icy(pilot->Icy + gain.Icy)
        .Rainy(pilot->Rainy + gain.Rainy)
        .Build();
}

float BaseMetaScore(const Pilot& pilot) {
    return (pilot.Plain + pilot.OffRoad + pilot.Icy + pilot.Rainy) * 0.25f;
}

float SurfaceMetaScore(const Pilot& pilot, SurfaceType type) {
    switch (type) {
        case SurfaceType::Plain:
            return pilot.Plain;
        case SurfaceType::OffRoad:
            return pilot.OffRoad;
        case SurfaceType::Icy:
            return pilot.Icy;
        case SurfaceType::Rainy:
            return pilot.Rainy;
        default:
            throw Engine::ArgumentOutOfRangeException("type", Engine::EnumText(type) + " is no surface of a road.");
    }
}

// The sum isn't divided by the total length. With lengths of 0.6 and 0.4, skills of 10 and 20 give
// 14; a track without surfaces gives 0.
float AsBaseMetaScoreOnTrack(const Pilot& pilot, const Track& track) {
    float score = 0.0f;
    for (const RawSurface& surface : RawSurfaceExtensions::AsOrderedSurfaces(track))
        score += SurfaceMetaScore(pilot, surface.Type) * surface.Length();
    return score;
}

float AsPilotCoreValue(const Pilot& pilot, const Base& base) {
    return CoreValue(BaseMetaScore(pilot), base);
}

float AsPilotCoreValue(const Pilot& pilot, SurfaceType type, const Base& base) {
    return CoreValue(SurfaceMetaScore(pilot, type), base);
}

PilotCoreValues AsPilotCoreValues(const Pilot& pilot, const Base& base) {
    return {AsPilotCoreValue(pilot, base)};
}

std::array<float, 4> SurfaceDiff(const Pilot& pilot, const Pilot& other) {
    return {std::fabs(pilot.Icy - other.Icy), std::fabs(pilot.Rainy - other.Rainy),
            std::fabs(pilot.OffRoad - other.OffRoad), std::fabs(pilot.Plain - other.Plain)};
}

bool EqualsSurfaces(const Pilot& pilot, const Pilot& other, double tolerance) {
    // The comparison is strict, so a tolerance of 0 makes even a pilot and itself unequal.
    return std::ranges::all_of(SurfaceDiff(pilot, other), [tolerance](float diff) { return double(diff) < tolerance; });
}

}

namespace PilotCoreValuesExtensions {

// The value comes from the mean of all skills, so the surface makes no difference.
float AsSurfaceCoreValue(const PilotCoreValues& values, SurfaceType) {
    return values.Value;
}

float AsPilotSpeed(const PilotCoreValues& values, SurfaceType) {
    constexpr float Slowest = 6.0f;
    constexpr float Fastest = 7.15f;
    // A value of 0.5 gives 6.575. Values above 1 go past Fastest, because nothing clamps them.
    return Engine::LerpUnclamped(Slowest, Fastest, values.Value);
}

}

}
