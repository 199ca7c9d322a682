/*
 * Declares the concrete race service, which puts three operations on a race behind IRaceService:
 * simulating it, adjusting a result and persisting one. Simulation returns the same shared result
 * type that adjustment takes and returns and that persisting takes, so one result can pass through
 * all three. The class keeps no race data of its own, just references to the services it works
 * with.
 */
#pragma once

#include "services/race/race_service.h"

namespace Lumo {
// Declarations are enough here, because the class stores these types by reference and its inline
// constructor only binds them.
class IAnalyticsService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct IUserService;
}

namespace Tavren::Services {

struct IBoxesService;
struct ICarService;
struct IRivalsService;
struct ITracksService;

class DefaultRaceService final : public IRaceService {
public:
    static constexpr int DefaultRivalsCount = 5;
    static constexpr int WinStreakPlace = 3;  // the worst one that keeps a streak going

    DefaultRaceService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService, ICarService& carService,
                       Lumo::ILoggerService& logger, Lumo::ISerializeService& serializer, IRivalsService& rivalsService,
                       ITracksService& tracksService, IBoxesService& boxesService, Lumo::IAnalyticsService& analytics)
        : _userService(userService),
          _paramsService(paramsService),
          _carService(carService),
          _logger(logger),
          _serializer(serializer),
          _rivalsService(rivalsService),
          _tracksService(tracksService),
          _boxesService(boxesService),
          _analytics(analytics) {}

    Engine::Ready<Models::Shared<Models::RaceResult>> SimulateAsync(Models::Shared<Models::RaceBase> raceBase,
                                                                    RaceOptions options) override;
    Engine::Ready<Models::Shared<Models::RaceResult>> AdjustAsync(Models::Shared<Models::RaceResult> raceResult,
                                                                  AdjustResultOptions options) override;
    Engine::Task<> PersistAsync(Models::Shared<Models::RaceResult> result) override;

private:
    // References own nothing and cannot be rebound, so every service has to outlive this object,
    // and the object cannot be assigned to.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    ICarService& _carService;
    Lumo::ILoggerService& _logger;
    Lumo::ISerializeService& _serializer;
    IRivalsService& _rivalsService;
    ITracksService& _tracksService;
    IBoxesService& _boxesService;
    Lumo::IAnalyticsService& _analytics;
};

}
