#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "engine/audio/sound_plan.h"

namespace Engine {

struct SoundSamples {
    std::vector<std::int16_t> Values;  // left and right in turn, or one for both
    bool IsStereo = false;
};

// Takes a while, so call it on a worker. The same plan gives the same samples. Ends early, with nothing, once it is
// unwanted.
SoundSamples RenderSound(const SoundPlan& plan, const std::atomic<bool>* isUnwanted = nullptr);

}
