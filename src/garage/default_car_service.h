/*
 * Declares the car service behind ICarService: finding, selecting, acquiring and levelling up
 * cars, and ranking them for a track. Its calls hand back tasks, so a caller has to await them for
 * a result. The only members are references to six other services, set once by the constructor; no
 * car data is held in the object itself.
 */
#pragma once

#include "garage/car_service.h"

namespace Lumo {
// Declaring the names is enough here, as the header only uses references to them; code that calls
// these services needs their full definitions.
class IAnalyticsService;
struct ILocalizationService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IProgressService;
struct ITracksService;

class DefaultCarService final : public ICarService {
public:
    static constexpr int RecommendCount = 3;  // one recommended car for so many
    static constexpr int MaxRecommended = 4;

    // Nothing is owned: all six services must outlive this object and any of its tasks that still
    // use them. As references they can't be exchanged later, and the object can't be assigned to.
    DefaultCarService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                      Lumo::ILocalizationService& localizationService, Lumo::IAnalyticsService& analyticsService,
                      IProgressService& progressService, ITracksService& tracksService);

    Engine::Task<Models::List<Models::Car>> ListAsync(bool includeLocked) override;
    Engine::Task<Models::List<Models::CarDetails>> ListDetailsAsync(bool includeLocked) override;
    // The id comes by value, here and in the other calls that take one, so a task that is still
    // waiting needn't rely on the caller's string.
    Engine::Task<CarPtr> FindAsync(std::string carId) override;
    Engine::Task<CarPtr> FindByIndexAsync(int index) override;
    Engine::Task<Models::Shared<Models::CarLevelDetails>> DescribeLevelAsync(CarPtr car) override;
    Engine::Task<std::string> TitleAsync(CarPtr car) override;
    Engine::Task<CarPtr> SelectedAsync() override;
    Engine::Task<> SelectAsync(std::string carId) override;
    Engine::Task<> AcquireAsync(std::string carId) override;
    Engine::Task<Models::Shared<Models::CarLevelUpResult>> LevelUpAsync(std::string carId) override;
    Engine::Task<int> LevelUpAvailableCountAsync() override;
    Engine::Task<bool> LevelUpAvailableAsync(CarPtr car) override;
    Engine::Task<Models::Surface> SurfaceAsync(CarPtr car) override;
    Engine::Task<std::vector<Models::Surface>> SurfacesAsync(std::string carId, int level) override;
    Engine::Task<Models::GradeType> GradeAsync(CarPtr car) override;
    Engine::Task<> MarkNotNewAsync(std::string carId) override;
    Engine::Task<std::vector<Models::CarChance>> RankAsync(Models::List<Models::Car> cars,
                                                           Models::Shared<Models::Track> track,
                                                           Models::Shared<Models::Chain> chain) override;
    // The optional keeps a list that wasn't given apart from one that is empty.
    Engine::Task<bool> VerifyRecommendedAsync(std::optional<Models::List<Models::Car>> filteredCars,
                                              Models::Shared<Models::Track> track,
                                              Models::Shared<Models::Chain> chain) override;
    // An empty optional stands apart from every id, even an empty string, so test it before
    // reading the value. The generator is a bare pointer: a given one stays the caller's and has
    // to live until the task has ended.
    Engine::Task<std::optional<std::string>> CarRewardAsync(Models::Shared<Models::CarPoolValue> carValue,
                                                            std::string excludeId, Engine::Random* seed) override;

private:
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::ILocalizationService& _localizationService;
    Lumo::IAnalyticsService& _analyticsService;
    IProgressService& _progressService;
    ITracksService& _tracksService;
};

}
