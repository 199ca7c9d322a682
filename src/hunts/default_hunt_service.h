/*
 * Declares the implementation of IHuntService, which works through six other services and has no
 * field for the hunt itself. The public methods are those of the interface, so callers don't
 * depend on this class. The private ones pass a hunt record around, answer questions about time
 * and turn boxes into sockets.
 */
#pragma once

#include "hunts/hunt_service.h"

namespace Lumo {
/* Declaring the names is enough here, since they appear only as references; code that calls them
   must include their own headers. */
class IAnalyticsService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IBoxesService;
struct ICollectablesService;
struct IVirtualTimeService;

class DefaultHuntService final : public IHuntService {
public:
    DefaultHuntService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                       IBoxesService& boxesService, IVirtualTimeService& timeService,
                       Lumo::IAnalyticsService& analyticsService, ICollectablesService& collectablesService);

    Engine::Task<> StartKeysAsync() override;
    Engine::Task<> StartIdolsAsync() override;
    Engine::Task<> StepCompleteAsync() override;
    Engine::Task<> CompleteAsync() override;
    Engine::Task<> ResetAsync() override;
    Engine::Task<> OpenBoxAsync(std::string socketId, Engine::Vector3 target) override;
    Engine::Task<> PayAsync(std::string socketId, Models::Shared<Models::BoxResult> result) override;
    Engine::Task<> ResumeAsync() override;
    Engine::Task<bool> HasEnoughAsync() override;
    Engine::Task<Models::Shared<Models::Box>> IdolBoxAsync() override;
    Engine::Task<Models::Shared<Models::Box>> SpecialBoxAsync() override;
    Engine::Task<Engine::Duration> TimeLeftAsync() override;
    Engine::Task<Models::Shared<Models::HuntSocket>> CreateSocket(Models::Shared<Models::Box> box) override;

private:
    Models::Shared<Models::HuntIndex> Hunt() const;
    Engine::Duration TimeLeft() const;
    bool IsStepDue() const;
    Engine::Task<> SaveAsync(Models::Shared<Models::HuntIndex> hunt);
    Engine::Task<Models::List<Models::HuntSocket>> RollAsync(Models::List<Models::Box> boxes);

    /* None of the six services is owned: they must outlive this object, and as references they
       can't be bound to others later. */
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IBoxesService& _boxesService;
    IVirtualTimeService& _timeService;
    Lumo::IAnalyticsService& _analyticsService;
    ICollectablesService& _collectablesService;
};

}
