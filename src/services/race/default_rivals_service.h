/*
 * Declares the rivals service that turns the description of a race into its list of subjects, with
 * no state besides references to four other services.
 */
#pragma once

#include "services/race/rivals_service.h"

namespace Lumo {
struct ILoggerService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IProgressService;

class DefaultRivalsService final : public IRivalsService {
public:
    /* Binds the services without taking ownership, so all four have to outlive this object. It
       reads nothing from them yet; that happens anew in each RivalsAsync call. */
    DefaultRivalsService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                         Lumo::ILoggerService& logger, IProgressService& progressService)
        : _userService(userService),
          _paramsService(paramsService),
          _logger(logger),
          _progressService(progressService) {}

    Engine::Ready<Models::List<Models::RaceSubject>> RivalsAsync(RivalsBase rivalsBase,
                                                                 Models::Shared<Models::RaceBase> raceBase,
                                                                 RivalsOptions options) override;

private:
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::ILoggerService& _logger;
    IProgressService& _progressService;
};

}
