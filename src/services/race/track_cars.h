#pragma once

#include <string_view>
#include <unordered_map>

#include "model/params.h"
#include "model/scores.h"

namespace Tavren::Services {

// The catalogue's cars on one track. A line-up asks for the same car levels thousands of times, so each is looked up
// and cut into slices once.
class TrackCars {
public:
    TrackCars(Models::Shared<Models::ParamsWrapper> params, Models::Shared<Models::Track> track);

    const Models::ParamsWrapper& Params() const { return *_params; }
    const Models::Base& Base() const;
    const Models::Shared<Models::Track>& Track() const { return _track; }
    const Models::RoadData* Road() const { return _road; }  // null: the layout has no profile

    // Raise an invalid operation for a car without levels.
    int MinLevel(std::string_view carId) const { return CarOf(carId).Min; }
    int MaxLevel(std::string_view carId) const { return CarOf(carId).Max; }
    bool Has(std::string_view carId, int level) const { return Find(carId, level) != nullptr; }
    // Raises an invalid operation when there is no such level.
    const Models::CarLevel& Level(std::string_view carId, int level) const;

    // Without a place on the grid.
    const Models::Surfaces& Surfaces(const Models::CarLevel& level) const;
    // What the boosts save, as a share of the track's time; above 0 a car beats the unboosted one.
    float Factor(const Models::CarLevel& level) const;

private:
    struct Car {
        int Min;
        int Max;
        std::unordered_map<int, const Models::CarLevel*> Levels;
    };
    struct Slices {
        Models::Surfaces Surfaces;
        float Factor;
    };
    const Car& CarOf(std::string_view carId) const;
    const Models::CarLevel* Find(std::string_view carId, int level) const;
    const Slices& SlicesOf(const Models::CarLevel& level) const;

    Models::Shared<Models::ParamsWrapper> _params;
    Models::Shared<Models::Track> _track;
    const Models::RoadData* _road;
    std::unordered_map<std::string_view, Car> _cars;
    mutable std::unordered_map<const Models::CarLevel*, Slices> _slices;
};

}
