/*
 * Ties the track records to their field names and derives from them what a race needs. One string
 * holds up to three colon-separated parts, and each accessor cuts out its own part anew, so
 * nothing is cached. The helpers shorten such ids, test and sum surface spans, and turn grid
 * places into distances, divided first by the spline's length and then by the raced share.
 */
#include "model/track.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "model/compact_text.h"
#include "model/road_data.h"

namespace Tavren::Models {

RECORD(TrackSurface, "Tavren.Models.Engine.TrackSurface, Tavren.Models") {
    type.Field("startsAt", &TrackSurface::StartsAt).Field("endsAt", &TrackSurface::EndsAt);
}

RECORD(Surface, "Tavren.Models.Engine.Surface, Tavren.Models") {
    // The member Value goes by "factor" in the data; the string doesn't follow the member's name.
    type.Field("type", &Surface::Type).Field("factor", &Surface::Value);
}

RECORD(Track, "Tavren.Models.Engine.Track, Tavren.Models") {
    type.Field("indexedTrackId", &Track::IndexedTrackId).Field("poolId", &Track::PoolId);
    type.Field("trackLength", &Track::TrackLength).Field("startsAt", &Track::StartsAt);
    type.Field("timeOffsetMultiplier", &Track::TimeOffsetMultiplier);
    type.Field("useDynamicBalance", &Track::UseDynamicBalance);
    type.Field("plainSurfaces", &Track::PlainSurfaces).Field("offroadSurfaces", &Track::OffRoadSurfaces);
    type.Field("icySurfaces", &Track::IcySurfaces).Field("rainySurfaces", &Track::RainySurfaces);
}

RECORD(TrackPool, "Tavren.Models.Engine.TrackPool, Tavren.Models") {
    type.Field("id", &TrackPool::Id).Field("cupsFactor", &TrackPool::CupsFactor);
    type.Field("requiredBaseMetaScore", &TrackPool::RequiredBaseMetaScore);
    type.Field("requiredCarLevel", &TrackPool::RequiredCarLevel);
    type.Field("gradientFactor", &TrackPool::GradientFactor);
    type.Field("minMetaScoreDeviation", &TrackPool::MinMetaScoreDeviation);
    type.Field("maxMetaScoreDeviation", &TrackPool::MaxMetaScoreDeviation);
    type.Field("poolStrategy", &TrackPool::PoolStrategy).Field("targetPlace", &TrackPool::TargetPlace);
}

std::string Track::TrackId() const {
    const std::size_t colon = IndexedTrackId.find(':');
    if (colon == std::string::npos) return IndexedTrackId;
    return std::string(Engine::Trim(std::string_view(IndexedTrackId).substr(0, colon)));
}

std::optional<int> Track::RequiredRaceIndex() const {
    const std::size_t colon = IndexedTrackId.find(':');
    if (colon == std::string::npos) return std::nullopt;
    const std::size_t end = IndexedTrackId.find(':', colon + 1);
    // Without a second colon end is npos and the count is huge, which substr cuts at the end of
    // the text: "greenValleyDay:3" has its colon at 14 and gives "3".
    return CompactText::ParseInt(std::string_view(IndexedTrackId).substr(colon + 1, end - colon - 1));
}

std::optional<int> Track::RepeatsAfter() const {
    const std::vector<std::string> pieces = Engine::Split(IndexedTrackId, ':');
    const auto races = pieces.size() < 3 ? std::nullopt : Engine::ParseInteger(pieces[2]);
    // A zero, negative or unreadable number means no repeat, and a huge one is capped at the int
    // limit.
    return races && *races > 0 ? std::optional(Engine::SaturateToInt32(double(*races))) : std::nullopt;
}

namespace TrackExtensions {

std::string AsBaseTrackId(const Track& track) {
    std::string id = track.TrackId();
    // Starting at the full size keeps an id without a variant whole. A missing variant gives npos,
    // which min ignores, so the earliest match wins: "greenValleyDay" is cut at 11.
    std::size_t end = id.size();
    for (const std::string_view variant : {"Day", "Night", "Cloudy", "Sunset"})
        end = std::min(end, id.find(variant));
    id.resize(end);
    return id;
}

std::string NonReplicatedId(std::string_view trackId) {
    constexpr std::string_view Mark = ".replica";
    std::string result;
    while (!trackId.empty()) {
        const std::size_t mark = trackId.find(Mark);
        result += trackId.substr(0, mark);
        if (mark == std::string_view::npos) break;
        CompactText::Cursor behind{trackId.substr(mark + Mark.size())};
        // A mark without digits is kept as ordinary text. Digits has to run before Rest is read,
        // since it moves the cursor: "oval.replica2Day" becomes "ovalDay".
        if (behind.Digits().empty()) result += Mark;
        trackId = behind.Rest;
    }
    return result;
}

bool DynamicSurfaces(const Track& track) {
    return track.PlainSurfaces.empty() && track.OffRoadSurfaces.empty() && track.IcySurfaces.empty() &&
           track.RainySurfaces.empty();
}

}

float TrackSurfaceExtensions::AsLengthSafe(const std::vector<TrackSurface>& surfaces) {
    float length = 0.0f;
    for (const TrackSurface& surface : surfaces)
        length += surface.Length();
    return length;
}

namespace RoadCarsOffsets {

float GetStartOffsetPercent(int carPlace, int carsInRace, bool duel, const Track& track) {
    // In a race of four, place 4 gets 1.0 and place 1 gets 3 * 0.7 + 1 = 3.1. A duel ignores the
    // places, so its cars start level.
    const float distance = duel ? BaseStartOffset : float(carsInRace - carPlace) * StepStartOffset + BaseStartOffset;
    const RoadData* road = RoadDataByTrack::GetRoadData(track);
    if (!road) Engine::Log::Warning("RoadData is null for " + track.TrackId());
    // The result is a fraction, not a percentage. A missing road is only logged, and 240 stands in
    // for its length.
    return distance / (road ? road->SplineLenght() : 240.0f);
}

// Needs a TrackLength above 0. On half a lap, 0.5, the same distance is twice the share.
float GetStartOffsetTrackPercent(int carPlace, int carsInRace, bool duel, const Track& track) {
    return GetStartOffsetPercent(carPlace, carsInRace, duel, track) / track.TrackLength;
}

}

}
