#pragma once

#include <memory>

#include "engine/scene/object.h"

namespace Engine {
class Mesh;
class Spline;
}

namespace Tavren::Services {

// A smooth strip along a road.
std::shared_ptr<Engine::Mesh> MakeRoadBed(const Engine::Spline& road, float halfWidth, int pieces);

// What cars drive on, whatever the road above it looks like: a smooth strip along the road of the TrackVisual above.
class RoadBed final : public Engine::Behaviour {
private:
    void OnWake() override;

    VALUE(float, _halfWidth, 3.4f);  // farther out than cars get
    VALUE(int, _pieces, 480);
};

}
