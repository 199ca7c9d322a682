#pragma once

#include "engine/core/clock.h"
#include "engine/core/subscription.h"
#include "framework/bootstrap_service.h"

namespace Lumo {
struct ILoggerService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IVirtualTimeService;

// Undoes what a clock that was ahead has left behind: a stored moment further ahead than its own period allows counts
// as set now, or the game would wait for that date. Looks at start-up and whenever the clock has gone back. Each moment
// that a player record gets needs its line here.
class ClockMendingService final : public Lumo::IBootstrapService {
public:
    ClockMendingService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                        IVirtualTimeService& timeService, Lumo::ILoggerService& loggerService);
    ~ClockMendingService() override { _loop.Dispose(); }

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return 998; }  // before any timer runs

private:
    Engine::Task<> MendAsync();

    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IVirtualTimeService& _timeService;
    Lumo::ILoggerService& _loggerService;
    Engine::DateTime _latest;  // that the clock has shown
    Engine::Subscription _loop;
    bool _isInitialized = false;
};

}
