/*
 * Declares the service that times activities: callers begin, accelerate, complete or remove one,
 * and four streams report what became of it. The object keeps no list of its own, only the timer,
 * the streams and a flag that holds the timer's work back until initialization.
 */
#pragma once

#include "framework/bootstrap_service.h"
#include "services/progress/activity_service.h"

namespace Lumo {
struct ILoggerService;
struct IUserService;
}

namespace Tavren::Services {

struct IVirtualTimeService;

// Keeps the activities in the player record and completes each one when it is due.
class LocalActivityService final : public IActivityService, public Lumo::IBootstrapService {
public:
    // A due activity is noticed at the first tick after its end, so normally up to half a second
    // late.
    static constexpr double LoopInterval = 0.5;  // seconds

    LocalActivityService(Lumo::IUserService& userService, IVirtualTimeService& timeService,
                         Lumo::ILoggerService& loggerService);
    // The timer's callback holds this object's address, so the timer must stop before the members
    // go.
    ~LocalActivityService() override { _loop.Dispose(); }

    Engine::Stream<ActivityPtr>& BeginListener() override { return _begun; }
    Engine::Stream<ActivityPtr>& AccelerateListener() override { return _accelerated; }
    Engine::Stream<ActivityPtr>& CompleteListener() override { return _completed; }
    Engine::Stream<ActivityPtr>& RemoveListener() override { return _removed; }

    Engine::Ready<bool> HasAnyActiveAsync(Models::ActivityPriorityType priority) override;
    Engine::Ready<Models::List<Models::IActivity>> ListAsync(Models::ActivityPriorityType priority) override;
    Engine::Ready<ActivityPtr> AccelerateAsync(std::string activityId, Engine::DateTime endsAt) override;
    Engine::Ready<ActivityPtr> CompleteAsync(std::string activityId) override;
    Engine::Ready<> RemoveAsync(std::string activityId) override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return 999; }

protected:
    // Writes id, state and times into the object passed in; the activity returned is the paused
    // one if it has to wait.
    Engine::Ready<ActivityPtr> BeginAsync(std::shared_ptr<Models::IActivity> activity) override;

private:
    Models::List<Models::IActivity> Stored() const;
    ActivityPtr Find(std::string_view activityId) const;  // raises an argument error
    Engine::Ready<> SaveAsync(ActivityPtr activity);
    Engine::Task<> CompleteDueAsync();
    Engine::Ready<> PauseLowAsync();
    Engine::Ready<> ResumeLowAsync(Engine::DateTime at);

    Lumo::IUserService& _userService;
    IVirtualTimeService& _timeService;
    Lumo::ILoggerService& _loggerService;
    // The only stream that may keep an activity for later subscribers, namely one that was
    // resumed.
    Engine::ReplaySubject<ActivityPtr> _begun;
    Engine::ReplaySubject<ActivityPtr> _accelerated;
    Engine::ReplaySubject<ActivityPtr> _completed;
    Engine::ReplaySubject<ActivityPtr> _removed;
    Engine::Subscription _loop;
    bool _isInitialized = false;
};

}
