/*
 * Indexes the catalogue's car levels by car and level number, and works out what a level does on
 * the track the first time it is asked for. The constructor builds the index once. After that
 * Level throws where Find returns null, and CarOf throws for an unknown car. Surfaces and Factor
 * both read from SlicesOf, which fills the cache they share.
 */
#include "services/race/track_cars.h"

#include <algorithm>

namespace Tavren::Services {

TrackCars::TrackCars(Models::Shared<Models::ParamsWrapper> params, Models::Shared<Models::Track> track)
    : _params(std::move(params)), _track(std::move(track)), _road(Models::RoadDataByTrack::GetRoadData(*_track)) {
    for (const Models::Shared<Models::CarLevel>& level : _params->Cars->Levels) {
        // An existing entry stays as it is, so a car's first level seeds Min and Max and later
        // ones widen them: levels 3, 1 and 5 give 1 and 5. The key is a view of the level's Id,
        // which lives as long as _params holds the catalogue.
        Car& car = _cars.try_emplace(level->Id, Car{level->Level, level->Level, {}}).first->second;
        car.Min = std::min(car.Min, level->Level);
        car.Max = std::max(car.Max, level->Level);
        car.Levels.try_emplace(level->Level, level.get());
    }
}

const Models::Base& TrackCars::Base() const {
    return *_params->Cars->Base;
}

const TrackCars::Car& TrackCars::CarOf(std::string_view carId) const {
    const auto found = _cars.find(carId);
    if (found == _cars.end())
        throw Engine::InvalidOperationException("The car " + std::string(carId) + " has no levels.");
    return found->second;
}

const Models::CarLevel* TrackCars::Find(std::string_view carId, int level) const {
    const auto car = _cars.find(carId);
    if (car == _cars.end()) return nullptr;
    const auto found = car->second.Levels.find(level);
    return found == car->second.Levels.end() ? nullptr : found->second;
}

const Models::CarLevel& TrackCars::Level(std::string_view carId, int level) const {
    if (const Models::CarLevel* found = Find(carId, level)) return *found;
    throw Engine::InvalidOperationException("The car " + std::string(carId) + " has no level " + std::to_string(level) +
                                            ".");
}

const TrackCars::Slices& TrackCars::SlicesOf(const Models::CarLevel& level) const {
    const auto found = _slices.find(&level);
    if (found != _slices.end()) return found->second;
    Models::Surfaces surfaces(level, *_track, Base().BaseBuffFactor, 0.0f);
    const float factor = Models::Cars::AsBaseCarFactor(surfaces.BaseTimes());
    // The key is the level's address, so an equal copy of a level would be cut again. Growth of
    // the map does not move its nodes, so references returned earlier stay valid.
    return _slices.emplace(&level, Slices{std::move(surfaces), factor}).first->second;
}

const Models::Surfaces& TrackCars::Surfaces(const Models::CarLevel& level) const {
    return SlicesOf(level).Surfaces;
}

float TrackCars::Factor(const Models::CarLevel& level) const {
    return SlicesOf(level).Factor;
}

}
