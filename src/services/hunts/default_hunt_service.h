/*
 * Declares the hunt rules as operations on the hunt in the player's record. The start methods fill
 * it with rolled boxes, opening and paying carry a box through its unpaid state, and the
 * completing methods and the reset close the step and the hunt. The object itself holds only
 * references to services, so ResumeAsync can go on from the record alone.
 */
#pragma once

#include "services/hunts/hunt_service.h"

namespace Lumo {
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

    Engine::Ready<> StartKeysAsync() override;
    Engine::Ready<> StartIdolsAsync() override;
    Engine::Ready<> StepCompleteAsync() override;
    Engine::Ready<> CompleteAsync() override;
    Engine::Ready<> ResetAsync() override;
    Engine::Task<> OpenBoxAsync(std::string socketId, Engine::Vector3 target) override;
    Engine::Ready<> PayAsync(std::string socketId, Models::Shared<Models::BoxResult> result) override;
    Engine::Ready<> ResumeAsync() override;
    Engine::Ready<bool> HasEnoughAsync() override;
    Engine::Ready<Models::Shared<Models::Box>> IdolBoxAsync() override;
    Engine::Ready<Models::Shared<Models::Box>> SpecialBoxAsync() override;
    Engine::Ready<Engine::Duration> TimeLeftAsync() override;
    Engine::Ready<Models::Shared<Models::HuntSocket>> CreateSocket(Models::Shared<Models::Box> box) override;

private:
    /* Gives the hunt as it is at the time of the call and is never null. A result kept across an
       await may be out of date. */
    Models::Shared<Models::HuntIndex> Hunt() const;
    Engine::Duration TimeLeft() const;
    bool IsStepDue() const;
    Engine::Ready<> SaveAsync(Models::Shared<Models::HuntIndex> hunt);
    Engine::Ready<Models::List<Models::HuntSocket>> RollAsync(Models::List<Models::Box> boxes);

    /* None of these services is owned, so they must outlive this object. */
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IBoxesService& _boxesService;
    IVirtualTimeService& _timeService;
    Lumo::IAnalyticsService& _analyticsService;
    ICollectablesService& _collectablesService;
};

}
