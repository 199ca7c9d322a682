#pragma once

#include <vector>

#include "model/car.h"

namespace Tavren::Services {
struct RoadPartInfo;
}

namespace Tavren::Ui {

// One span of a car's run over the miniature of a track. Places are shares of the road.
struct SequencePart {
    Models::SurfaceType RoadType = Models::SurfaceType::Plain;
    float RoadStartPercent = 0.0f;
    float RoadEndPercent = 0.0f;
    float Speed = 1.0f;
    bool Buffed = false;   // the car has its boosted form there
    float Factor = 0.0f;   // of the boost; chooses the arrows
    float YOffset = 0.0f;  // how the car lies on the span's surface

    float Len() const { return RoadEndPercent - RoadStartPercent; }
};

struct CarRunSettings {
    float DefaultSpeed = 1.0f;
    float BuffedSpeed = 1.0f;
    // An accumulator's boost grows from step to step.
    float AccumulatorStartBuff = 0.0f;
    float AccumulatorStepBuff = 0.0f;
    // Factors from which on there are two and three arrows.
    float DoubleBuffThresholdFactor = 0.0f;
    float TripleBuffThresholdFactor = 0.0f;
    // How far behind the border of a surface the car changes its form.
    float BuffEnterShift = 0.0f;
    float BuffExitShift = 0.0f;
};

namespace CarRun {
// Where the car has its boost and how fast it is there. Raises an argument error for mechanics that have no run.
std::vector<SequencePart> Plan(std::vector<SequencePart> parts, const Models::CarLevel& level,
                               Models::SurfaceType carSurface, const CarRunSettings& settings);
void ShiftBorders(std::vector<SequencePart>& parts, Models::SurfaceType carSurface, const CarRunSettings& settings);
// 0 to 3.
int ArrowsOf(const SequencePart& part, const Models::CarLevel& level, const CarRunSettings& settings);
}

}
