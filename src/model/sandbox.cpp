/*
 * Turns a hand-written race description into the car, track, pilot and rivals that a race is made
 * of, and names the fields under which a description is stored. AsDefaultContext works the other
 * way round: it fills a description from the first entries of the parameters. The remaining
 * functions only read the description and build new records, in any order and with no state
 * between them. AsTrack and AsRivals also look into the parameters, for what a description leaves
 * out or gets wrong.
 */
#include "model/sandbox.h"

#include <algorithm>

#include "engine/core/text.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/race.h"
#include "model/values.h"

namespace Tavren::Models {

// The text keys are separate from the member names, so a member can be renamed without touching
// stored descriptions, while a changed key breaks with them.
RECORD(RivalBase, "Tavren.Models.RivalBase, Tavren.Models") {
    type.Field("plain", &RivalBase::Plain).Field("offRoad", &RivalBase::OffRoad);
    type.Field("icy", &RivalBase::Icy).Field("rainy", &RivalBase::Rainy);
    type.Field("carId", &RivalBase::CarId).Field("carLevel", &RivalBase::CarLevel);
    type.Field("coreValues", &RivalBase::CoreValues);
}

RECORD(SandboxContext, "Tavren.Models.SandboxContext, Tavren.Models") {
    type.Field("plain", &SandboxContext::Plain).Field("offRoad", &SandboxContext::OffRoad);
    type.Field("icy", &SandboxContext::Icy).Field("rainy", &SandboxContext::Rainy);
    type.Field("carId", &SandboxContext::CarId).Field("carLevel", &SandboxContext::CarLevel);
    type.Field("cups", &SandboxContext::Cups);
    // The key differs from the member it fills, so a search for one name won't find the other.
    type.Field("randomizeRaceIndex", &SandboxContext::AutoIncrementRaceIndex);
    type.Field("raceIndex", &SandboxContext::RaceIndex).Field("trackId", &SandboxContext::TrackId);
    type.Field("trackLength", &SandboxContext::TrackLength).Field("trackStartsAt", &SandboxContext::TrackStartsAt);
    type.Field("useDynamicBalance", &SandboxContext::UseDynamicBalance);
    type.Field("trackPoolId", &SandboxContext::TrackPoolId).Field("poolStrategy", &SandboxContext::PoolStrategy);
    type.Field("plainSurfaces", &SandboxContext::PlainSurfaces);
    type.Field("offRoadSurfaces", &SandboxContext::OffRoadSurfaces);
    type.Field("icySurfaces", &SandboxContext::IcySurfaces).Field("rainySurfaces", &SandboxContext::RainySurfaces);
    type.Field("rivals", &SandboxContext::Rivals).Field("randomCardsActive", &SandboxContext::RandomCardsActive);
    type.Field("finalPlacingActive", &SandboxContext::FinalPlacingActive);
    // The switch and the place are stored apart: a target place can be present while its override
    // is off, as in the default description.
    type.Field("overrideTargetPlace", &SandboxContext::OverrideTargetPlace);
    type.Field("optionalTargetPlace", &SandboxContext::OptionalTargetPlace);
    type.Field("playerStartPlace", &SandboxContext::PlayerStartPlace);
    type.Field("rivalsCount", &SandboxContext::RivalsCount).Field("duel", &SandboxContext::Duel);
}

namespace SandboxContextExtensions {

// Car level, track and pool are each the first of their own list, so the pool is chosen without
// regard to the track. The lists mustn't be empty: at(0) raises instead of reading past the end.
Shared<SandboxContext> AsDefaultContext(const ParamsWrapper& params) {
    const BaseValuesWrapper& values = *params.Values->Default;
    const CarLevel& level = *params.Cars->Levels.at(0);
    const Track& track = *params.Races->Tracks.at(0);
    // Five rivals and the player make six, so start place 6 is the last one. Rivals stays empty,
    // for which AsRivals returns an empty list. The target place of 1 is filled in, but
    // OverrideTargetPlace stays false; FinalPlacingActive is true because the builder begins that
    // way.
    return SandboxContext::Builder()
        .Plain(values.BootstrapPlainValue)
        .OffRoad(values.BootstrapOffRoadValue)
        .Icy(values.BootstrapIcyValue)
        .Rainy(values.BootstrapRainyValue)
        .CarId(level.Id)
        .CarLevel(level.Level)
        .TrackId(track.TrackId())
        .TrackLength(track.TrackLength)
        .TrackStartsAt(track.StartsAt)
        .PlainSurfaces(track.PlainSurfaces)
        .OffRoadSurfaces(track.OffRoadSurfaces)
        .IcySurfaces(track.IcySurfaces)
        .RainySurfaces(track.RainySurfaces)
        .TrackPoolId(params.Races->Pools.at(0)->Id)
        .UseDynamicBalance(true)
        .RivalsCount(5)
        .OptionalTargetPlace(1)
        .PlayerStartPlace(6)
        .Build();
}

// The level is passed on exactly as written, with no look at the parameters; only rivals have
// theirs replaced when it doesn't exist. Blue tells the player's car from the red ones of
// AsRivals.
Shared<Car> AsCar(const SandboxContext& context) {
    return Car::Builder()
        .Id(context.CarId)
        .Level(context.CarLevel)
        .SkinId(CarSkin::Default()->SkinId)
        .Color(ColorType::Blue)
        .Build();
}

// Length, start and surfaces come from the description even when the id belongs to a known track,
// so a developer can alter a real track without changing the parameters.
Shared<Track> AsTrack(const SandboxContext& context, const ParamsWrapper& params) {
    const List<Track>& tracks = params.Races->Tracks;
    // The one thing a description can't hold is the time offset multiplier, so it is looked up by
    // track id. An unknown id is allowed: both a missing track and a track without a multiplier
    // give 1.
    const auto known = FindBy(tracks, &Track::TrackId, context.TrackId);
    return Track::Builder()
        .IndexedTrackId(context.TrackId)
        .PoolId(context.TrackPoolId)
        .TrackLength(context.TrackLength)
        .StartsAt(context.TrackStartsAt)
        .UseDynamicBalance(context.UseDynamicBalance)
        .TimeOffsetMultiplier(known ? known->TimeOffsetMultiplier.value_or(1.0f) : 1.0f)
        .PlainSurfaces(context.PlainSurfaces)
        .OffRoadSurfaces(context.OffRoadSurfaces)
        .IcySurfaces(context.IcySurfaces)
        .RainySurfaces(context.RainySurfaces)
        .Build();
}

// Skills are whole numbers in the description and floats in a pilot; the conversion is exact up to
// 16777216.
Shared<Pilot> AsPilot(const SandboxContext& context) {
    return Pilot::Builder()
        .Name("Sandbox Pilot")
        .Plain(float(context.Plain))
        .OffRoad(float(context.OffRoad))
        .Icy(float(context.Icy))
        .Rainy(float(context.Rainy))
        .Build();
}

// Gives one subject for each written rival, in the same order. RivalsCount isn't consulted: three
// written rivals give three subjects even where the count says 5.
List<RaceSubject> AsRivals(const Shared<SandboxContext>& context, const ParamsWrapper& params) {
    List<RaceSubject> rivals;
    if (!context) return rivals;
    const List<CarLevel>& levels = params.Cars->Levels;
    for (const Shared<RivalBase>& rival : context->Rivals) {
        // Raises for a car without levels, so one rival with such a car ends the whole call and no
        // partial list is returned.
        const int lowest = CarExtensions::Min(levels, rival->CarId);
        // A level that the car doesn't have falls back to the lowest, not to the nearest: with
        // levels 3 to 8, a written 12 becomes 3.
        const int level = CarExtensions::HasLevel(levels, rival->CarId, rival->CarLevel) ? rival->CarLevel : lowest;
        const Shared<Car> car = Car::Builder()
                                    .Id(rival->CarId)
                                    .Level(level)
                                    .SkinId(CarSkin::Default()->SkinId)
                                    .Color(ColorType::Red)
                                    .Build();
        const Shared<Pilot> pilot = Pilot::Builder()
                                        .Name("Sandbox Rival")
                                        .Plain(float(rival->Plain))
                                        .OffRoad(float(rival->OffRoad))
                                        .Icy(float(rival->Icy))
                                        .Rainy(float(rival->Rainy))
                                        .Build();
        // The new id on each call keeps two identical rivals apart, but it also means that a
        // second call gives the same rivals other ids. The core values go to the subject, beside
        // the pilot that holds the four skills.
        rivals.push_back(RaceSubject::Builder()
                             .Id("sandbox-" + Engine::NewGuid())
                             .Type(RaceSubjectType::Rival)
                             .Car(car)
                             .Pilot(pilot)
                             .PilotCoreValues(rival->CoreValues)
                             .Build());
    }
    return rivals;
}

}

}
