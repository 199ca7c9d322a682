#pragma once

#include "engine/motion/curve.h"
#include "race_engine/car/local_transform_ignorer.h"

namespace Tumble {

// The legs of one side outside of a race: they stay planted, and step one at a time once the body has moved too far.
class MetaLegsController final : public Engine::Behaviour {
public:
    void Initialize();
    void Reset();   // plants all feet where they are
    void Gather();  // below the body, and plants them there

private:
    void OnLateStep() override;
    Engine::Routine PerformStep(std::size_t legIndex);

    LIST_FIELD(Engine::SceneObject, legTargets);
    VALUE(float, toStepDist, 0.5f);  // from its place, local
    VALUE(float, stepTime, 0.2f);    // seconds
    VALUE(Engine::Curve, stepHeightCurve);
    VALUE(float, stepDist, 0.3f);  // how far forward a step lands

    std::vector<Engine::Vector3> _defaultLegLocalPoss;
    std::vector<Engine::Vector3> _lastLegPositions;  // in the world
    std::optional<std::size_t> _steppingIndex;
};

}
