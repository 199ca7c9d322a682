#pragma once

#include <string_view>
#include <vector>

namespace Tavren::Models {

// A profile's points lie at equal steps; their places are summed up in single precision.
struct RoadDataRow {
    std::string_view BaseTrackId;
    float SplineLenght;  // world units
    float FirstPercent;
    float Step;
    std::vector<float> GoodSpeedMults;
};

const std::vector<RoadDataRow>& RoadDataRows();

}
