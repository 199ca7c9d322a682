#pragma once

#include "model/forward.h"

namespace Tavren::Ui {

// By how many percent a boost makes a car faster at that level; an accumulator's at its last step.
int BoostPercent(const Models::CarLevel& level, Models::SurfaceType surface);

}
