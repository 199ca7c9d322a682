#pragma once

namespace Tavren::Services {
struct TrackElements;
struct TrackObjectResources;
}

namespace Tumble::TavrenExtensions {

// Puts the three parts of a track into the scene.
Tavren::Services::TrackElements Instantiate(const Tavren::Services::TrackObjectResources& resources);

}
