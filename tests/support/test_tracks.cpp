/*
 * Loads a road's spline and attributes from its template folder, and pairs them with a small
 * visual made in code.
 */
#include "support/test_tracks.h"

#include "model/track.h"

using namespace Engine;

Ready<Tavren::Services::TrackObjectResources> TestTracks::LoadResourcesAsync(std::string trackId) {
    const std::string folder =
        "tracks/" + Tavren::Models::TrackExtensions::AsBaseTrackId({.IndexedTrackId = trackId}) + "/";
    // Keyed by folder, so track ids with the same base track share one visual, parsed on first
    // use.
    std::unique_ptr<Template>& visual = _visuals[folder];
    if (!visual)
        visual = Templates::Parse("<TrackVisual><TrackSpline name='_road' template='" + folder +
                                  "Spline'/><RoadBed/></TrackVisual>");
    co_return Tavren::Services::TrackObjectResources{Templates::Load(folder + "Spline"),
                                                     Templates::Load(folder + "Attributes"), visual.get()};
}
