#pragma once

#include "engine/scene/object.h"

namespace Tavren::Services {

// What cars drive on, whatever the road above it looks like: a smooth strip along the road of the TrackVisual above.
class RoadBed final : public Engine::Behaviour {
private:
    void OnWake() override;

    VALUE(float, _halfWidth, 3.4f);  // farther out than cars get
    VALUE(int, _pieces, 480);
};

}
