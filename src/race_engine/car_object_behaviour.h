#pragma once

#include "model/track.h"
#include "race_engine/car_object.h"

namespace Tumble {

struct SurfaceFloatPair {
    Tavren::Models::SurfaceType SurfaceType = Tavren::Models::SurfaceType::Plain;
    float Value = 0.0f;
};

// At the top of every car's template, beside the CarVariantScript: dresses the car and shows it outside of races.
class CarObjectBehaviour final : public Engine::Behaviour {
public:
    CarObjectBehaviour();
    ~CarObjectBehaviour() override;
};

}
