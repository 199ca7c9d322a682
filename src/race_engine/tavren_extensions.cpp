/*
 * Copies the spline, the attributes and the visual of a track from its resources and ties the
 * copies together.
 */
#include "race_engine/tavren_extensions.h"

#include "engine/scene/template.h"
#include "race_engine/tracks/track_assets_service.h"
#include "race_engine/tracks/track_elements.h"

namespace Tumble {

using namespace Tavren::Services;

TrackElements TavrenExtensions::Instantiate(const TrackObjectResources& resources) {
    TrackElements elements;
    elements.Spline = Engine::Copy<TrackSpline>(resources.Spline);
    elements.Attributes = Engine::Copy<RoadAttributes>(resources.Attributes);
    elements.Visual = Engine::Copy<TrackVisual>(resources.Visual);
    // Sets the copied attributes on the spline made just now, rather than on whatever they
    // referred to before.
    elements.Attributes->TrackSpline = elements.Spline;
    return elements;
}

}
