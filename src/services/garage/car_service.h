#pragma once

#include <optional>
#include <string>

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Random;
}

namespace Tavren::Services {

// The player's cars and the catalogue that they come from.
struct ICarService {
    using CarPtr = Models::Shared<Models::Car>;

    virtual ~ICarService() = default;
    // The owned cars; with the locked ones, a stub for each other car follows them.
    virtual Engine::Ready<Models::List<Models::Car>> ListAsync(bool includeLocked) = 0;
    virtual Engine::Ready<Models::List<Models::CarDetails>> ListDetailsAsync(bool includeLocked) = 0;
    virtual Engine::Ready<CarPtr> FindAsync(std::string carId) = 0;  // null: no such car
    virtual Engine::Ready<CarPtr> FindByIndexAsync(int index) = 0;   // null: past the end
    virtual Engine::Ready<Models::Shared<Models::CarLevelDetails>> DescribeLevelAsync(CarPtr car) = 0;
    virtual Engine::Ready<std::string> TitleAsync(CarPtr car) = 0;
    virtual Engine::Ready<CarPtr> SelectedAsync() = 0;
    virtual Engine::Ready<> SelectAsync(std::string carId) = 0;
    virtual Engine::Ready<> AcquireAsync(std::string carId) = 0;
    virtual Engine::Ready<Models::Shared<Models::CarLevelUpResult>> LevelUpAsync(std::string carId) = 0;
    virtual Engine::Ready<int> LevelUpAvailableCountAsync() = 0;
    virtual Engine::Ready<bool> LevelUpAvailableAsync(CarPtr car) = 0;  // whether the money is there; not the cards
    virtual Engine::Ready<Models::Surface> SurfaceAsync(CarPtr car) = 0;
    virtual Engine::Ready<std::vector<Models::Surface>> SurfacesAsync(std::string carId, int level) = 0;
    virtual Engine::Ready<Models::GradeType> GradeAsync(CarPtr car) = 0;
    virtual Engine::Ready<> MarkNotNewAsync(std::string carId) = 0;
    // By how they would do in the player's next race on the track, the best one first. An event's step is raced by its
    // own demands.
    virtual Engine::Ready<std::vector<Models::CarChance>> RankAsync(Models::List<Models::Car> cars,
                                                                    Models::Shared<Models::Track> track,
                                                                    Models::Shared<Models::Chain> chain) = 0;
    // Whether the selected car is among the best for the track, or not ranked. Without a list, the owned ones are.
    virtual Engine::Ready<bool> VerifyRecommendedAsync(std::optional<Models::List<Models::Car>> filteredCars,
                                                       Models::Shared<Models::Track> track,
                                                       Models::Shared<Models::Chain> chain) = 0;
    // The car that a reward gives; nothing when there is none. Draws at most once, and not at all from one candidate.
    virtual Engine::Ready<std::optional<std::string>> CarRewardAsync(Models::Shared<Models::CarPoolValue> carValue,
                                                                     std::string excludeId, Engine::Random* seed) = 0;
};

}
