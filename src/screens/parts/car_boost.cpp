/*
 * Turns a boost factor into whole percent; an accumulator without steps falls back to its surface
 * factor.
 */
#include "screens/parts/car_boost.h"

#include "model/car.h"

namespace Tavren::Ui {

int BoostPercent(const Models::CarLevel& level, Models::SurfaceType surface) {
    const bool hasSteps = Models::CarExtensions::IsAccumulator(level) && !level.AccumulateSteps.empty();
    const float factor =
        hasSteps ? level.AccumulateSteps.back().AppendFactor : Models::CarExtensions::AsSurfaceFactor(level, surface);
    // Halves go to the even neighbour: 0.125 gives 12.5 and becomes 12.
    return Engine::RoundHalfEven(factor * 100.0f);
}

}
