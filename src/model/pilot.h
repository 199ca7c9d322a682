#pragma once

#include <array>

#include "model/car_tuning.h"

namespace Tavren::Models {

// The player's pilot, and each rival's: a name and a skill for each surface.
struct Pilot {
    int LegacySpeed = 0;  // skills of older versions
    int LegacyAcceleration = 0;
    int LegacyHandling = 0;
    std::string Name;
    float Plain = 0.0f;
    float OffRoad = 0.0f;
    float Icy = 0.0f;
    float Rainy = 0.0f;

    int DisplayMetaScore() const;  // the skills' sum, as shown
    int LegacyMetaScore() const { return LegacySpeed + LegacyAcceleration + LegacyHandling; }

    class Builder;
    static void Describe(Engine::Description<Pilot>& type);
};
BUILDER(Pilot, Name, Plain, OffRoad, Icy, Rainy)

// Points for a pilot's skills.
struct SkillGain {
    float Plain = 0.0f;
    float OffRoad = 0.0f;
    float Icy = 0.0f;
    float Rainy = 0.0f;

    void Add(SurfaceType type, float points);  // a surface that isn't one of the four gains nothing
    bool IsEmpty() const { return Plain <= 0 && OffRoad <= 0 && Icy <= 0 && Rainy <= 0; }
};

// What makes a pilot fast, as one number.
struct PilotCoreValues {
    float Value = 0.0f;

    bool operator==(const PilotCoreValues&) const = default;
    static void Describe(Engine::Description<PilotCoreValues>& type);
};

namespace PilotExtensions {
Shared<Pilot> Train(const Shared<Pilot>& pilot, const SkillGain& gain);
float BaseMetaScore(const Pilot& pilot);  // the skills' mean
// Raises an argument error for a surface that isn't one of the four.
float SurfaceMetaScore(const Pilot& pilot, SurfaceType type);
// The skills weighted by the lengths of the track's surfaces.
float AsBaseMetaScoreOnTrack(const Pilot& pilot, const Track& track);
float AsPilotCoreValue(const Pilot& pilot, const Base& base);
float AsPilotCoreValue(const Pilot& pilot, SurfaceType type, const Base& base);
PilotCoreValues AsPilotCoreValues(const Pilot& pilot, const Base& base);
bool EqualsSurfaces(const Pilot& pilot, const Pilot& other, double tolerance);
std::array<float, 4> SurfaceDiff(const Pilot& pilot, const Pilot& other);  // Icy, Rainy, OffRoad, Plain
}

namespace PilotCoreValuesExtensions {
float AsSurfaceCoreValue(const PilotCoreValues& values, SurfaceType type);
float AsPilotSpeed(const PilotCoreValues& values, SurfaceType type);  // world units a second
}

}
