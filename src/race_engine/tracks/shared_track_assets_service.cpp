/*
 * Resolves a track id by matching a layout at its beginning and a time of day in the rest. The
 * layouts are those with a spline among the template paths, listed at the first request and kept.
 * A visual template is made from text once for each layout and time, and stays owned by the
 * service, so the pointer handed out must not outlive it.
 */
#include "race_engine/tracks/shared_track_assets_service.h"

#include <algorithm>

#include "engine/core/text.h"
#include "engine/scene/template.h"
#include "model/track.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(SharedTrackAssetsService)

namespace {

constexpr std::string_view Folder = "tracks/";
constexpr std::string_view SplineFile = "/Spline";

// What stands behind the layout in a track id: nothing, or the time of day and maybe more.
std::optional<DayTime> DayTimeOf(std::string_view variant) {
    if (variant.empty()) return DayTime::Day;
    // Just the beginning has to match, so "Night2" counts as Night.
    for (const EnumName& time : EnumNamesOf(DayTime()))
        if (EqualsIgnoreCase(variant.substr(0, time.Name.size()), time.Name)) return DayTime(time.Value);
    return std::nullopt;
}

const Template* LoadPart(const std::string& layout, const char* part) {
    const std::string path = std::string(Folder) + layout + part;
    const Template* source = Templates::Load(path);
    if (!source) throw ArgumentException("There is no template " + path + ".", "trackId");
    return source;
}

}

// Both are defined here, where the definition of Template is included, since destroying the owned
// templates needs it.
SharedTrackAssetsService::SharedTrackAssetsService() = default;
SharedTrackAssetsService::~SharedTrackAssetsService() = default;

std::vector<std::string> SharedTrackAssetsService::ListLayouts() {
    std::vector<std::string> layouts;
    for (const std::string& path : Templates::AllPaths())
        if (StartsWith(path, Folder) && path.ends_with(SplineFile))
            layouts.push_back(path.substr(Folder.size(), path.size() - Folder.size() - SplineFile.size()));
    return layouts;
}

Ready<TrackObjectResources> SharedTrackAssetsService::LoadResourcesAsync(std::string trackId) {
    const std::string originId = Models::TrackExtensions::NonReplicatedId(trackId);
    if (_layouts.empty()) _layouts = ListLayouts();
    for (const std::string& layout : _layouts) {
        if (!EqualsIgnoreCase(std::string_view(originId).substr(0, layout.size()), layout)) continue;
        const std::optional<DayTime> time = DayTimeOf(std::string_view(originId).substr(layout.size()));
        // A layout can be the beginning of another's name: for greenValleyNorthNight, greenValley
        // leaves "NorthNight", which is no time of day, so the search goes on to greenValleyNorth.
        if (!time) continue;
        // If loading throws below, the slot stays empty and the next request tries again.
        std::unique_ptr<Template>& visual = _visuals[{layout, *time}];
        if (!visual) {
            // Called for its check alone: missing scenery raises the argument error before the
            // text that refers to it is parsed.
            LoadPart(layout, "/Scenery");
            visual = Templates::Parse("<TrackVisual template=\"" + std::string(Folder) + layout +
                                          "/Scenery\" dayTime=\"" + EnumText(*time) + "\"/>",
                                      layout + EnumText(*time));
        }
        co_return TrackObjectResources{LoadPart(layout, "/Spline"), LoadPart(layout, "/Attributes"), visual.get()};
    }
    throw ArgumentException("can't find resources for track " + originId, "trackId");
}

}
