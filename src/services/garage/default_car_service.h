/*
 * Declares a car service that works on the player record and the parameters through other
 * services. It keeps no cars of its own, so a change of either source shows in the next call.
 * Listing, selecting and recommending go through KnownCars, and level questions through
 * DescribeLevelAsync. The constants size the recommendation in VerifyRecommendedAsync.
 */
#pragma once

#include "services/garage/car_service.h"

namespace Lumo {
// Forward declarations are enough for references, which keeps the framework headers out of files
// that include this one.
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
    // Takes effect from 14 cars on, where a third would round to 5.
    static constexpr int MaxRecommended = 4;

    DefaultCarService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                      Lumo::ILocalizationService& localizationService, Lumo::IAnalyticsService& analyticsService,
                      IProgressService& progressService, ITracksService& tracksService);

    Engine::Ready<Models::List<Models::Car>> ListAsync(bool includeLocked) override;
    Engine::Ready<Models::List<Models::CarDetails>> ListDetailsAsync(bool includeLocked) override;
    Engine::Ready<CarPtr> FindAsync(std::string carId) override;
    Engine::Ready<CarPtr> FindByIndexAsync(int index) override;
    Engine::Ready<Models::Shared<Models::CarLevelDetails>> DescribeLevelAsync(CarPtr car) override;
    Engine::Ready<std::string> TitleAsync(CarPtr car) override;
    Engine::Ready<CarPtr> SelectedAsync() override;
    Engine::Ready<> SelectAsync(std::string carId) override;
    Engine::Ready<> AcquireAsync(std::string carId) override;
    Engine::Ready<Models::Shared<Models::CarLevelUpResult>> LevelUpAsync(std::string carId) override;
    Engine::Ready<int> LevelUpAvailableCountAsync() override;
    Engine::Ready<bool> LevelUpAvailableAsync(CarPtr car) override;
    Engine::Ready<Models::Surface> SurfaceAsync(CarPtr car) override;
    Engine::Ready<std::vector<Models::Surface>> SurfacesAsync(std::string carId, int level) override;
    Engine::Ready<Models::GradeType> GradeAsync(CarPtr car) override;
    Engine::Ready<> MarkNotNewAsync(std::string carId) override;
    Engine::Ready<std::vector<Models::CarChance>> RankAsync(Models::List<Models::Car> cars,
                                                            Models::Shared<Models::Track> track,
                                                            Models::Shared<Models::Chain> chain) override;
    Engine::Ready<bool> VerifyRecommendedAsync(std::optional<Models::List<Models::Car>> filteredCars,
                                               Models::Shared<Models::Track> track,
                                               Models::Shared<Models::Chain> chain) override;
    Engine::Ready<std::optional<std::string>> CarRewardAsync(Models::Shared<Models::CarPoolValue> carValue,
                                                             std::string excludeId, Engine::Random* seed) override;

private:
    // The owned cars that still have level rows, with levels cut to the highest row. Acquiring and
    // levelling up start from the raw record instead.
    Models::List<Models::Car> KnownCars() const;

    // The services aren't owned: they must outlive this object and its running coroutines.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::ILocalizationService& _localizationService;
    Lumo::IAnalyticsService& _analyticsService;
    IProgressService& _progressService;
    ITracksService& _tracksService;
};

}
