#pragma once

#include "model/pilot.h"
#include "model/track.h"

namespace Tavren::Models {

struct RivalBase {
    int Plain = 0;
    int OffRoad = 0;
    int Icy = 0;
    int Rainy = 0;
    std::string CarId;
    int CarLevel = 0;
    PilotCoreValues CoreValues;

    static void Describe(Engine::Description<RivalBase>& type);
};

// A race with every input written down by a developer.
struct SandboxContext {
    // The player.
    int Plain = 0;
    int OffRoad = 0;
    int Icy = 0;
    int Rainy = 0;
    std::string CarId;
    int CarLevel = 0;
    int Cups = 0;
    bool AutoIncrementRaceIndex = false;
    int RaceIndex = 0;  // seeds the line-up
    // The track.
    std::string TrackId;
    float TrackLength = 0.0f;    // share of the spline that is raced
    float TrackStartsAt = 0.0f;  // 0 to 1
    bool UseDynamicBalance = false;
    std::string TrackPoolId;
    std::optional<Models::PoolStrategy> PoolStrategy;  // in place of the pool's own
    std::vector<TrackSurface> PlainSurfaces;
    std::vector<TrackSurface> OffRoadSurfaces;
    std::vector<TrackSurface> IcySurfaces;
    std::vector<TrackSurface> RainySurfaces;
    // The race.
    List<RivalBase> Rivals;  // in place of a generated line-up
    bool RandomCardsActive = false;
    bool FinalPlacingActive = false;
    bool OverrideTargetPlace = false;  // with the following one
    int OptionalTargetPlace = 0;
    int PlayerStartPlace = 0;
    int RivalsCount = 0;
    bool Duel = false;

    class Builder;
    static void Describe(Engine::Description<SandboxContext>& type);
};
// Starts with final placing on, while a written description has to ask for it.
class SandboxContext::Builder : public RecordBuilder<SandboxContext> {
public:
    Builder() { _record.FinalPlacingActive = true; }
    SETTERS(Plain, OffRoad, Icy, Rainy, CarId, CarLevel, Cups, AutoIncrementRaceIndex, RaceIndex, TrackId, TrackLength,
            TrackStartsAt, UseDynamicBalance, TrackPoolId, PoolStrategy, PlainSurfaces, OffRoadSurfaces, IcySurfaces,
            RainySurfaces, Rivals, RandomCardsActive, FinalPlacingActive, OverrideTargetPlace, OptionalTargetPlace,
            PlayerStartPlace, RivalsCount, Duel)
};

namespace SandboxContextExtensions {
// A starting point for writing a description.
Shared<SandboxContext> AsDefaultContext(const ParamsWrapper& params);
Shared<Car> AsCar(const SandboxContext& context);
Shared<Track> AsTrack(const SandboxContext& context, const ParamsWrapper& params);
Shared<Pilot> AsPilot(const SandboxContext& context);
// Raises an invalid operation for a car that has no levels.
List<RaceSubject> AsRivals(const Shared<SandboxContext>& context, const ParamsWrapper& params);
}

}
