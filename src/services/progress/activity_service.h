#pragma once

#include "engine/core/stream.h"
#include "model/activity.h"

namespace Tavren::Services {

// The player's timed activities. While one of high priority runs, those of low priority wait.
class IActivityService {
public:
    using ActivityPtr = Models::Shared<Models::IActivity>;

    virtual ~IActivityService() = default;
    virtual Engine::Stream<ActivityPtr>& BeginListener() = 0;       // scheduled and resumed ones
    virtual Engine::Stream<ActivityPtr>& AccelerateListener() = 0;  // when the new end is still ahead
    virtual Engine::Stream<ActivityPtr>& CompleteListener() = 0;
    virtual Engine::Stream<ActivityPtr>& RemoveListener() = 0;  // null when there was none of that id

    virtual Engine::Ready<bool> HasAnyActiveAsync(Models::ActivityPriorityType priority) = 0;
    virtual Engine::Ready<Models::List<Models::IActivity>> ListAsync(Models::ActivityPriorityType priority) = 0;
    template <class TSubject>
    Engine::Ready<Models::Shared<Models::Activity<TSubject>>> ScheduleAsync(Models::ActivityType type,
                                                                            Models::ActivityPriorityType priority,
                                                                            Engine::Duration duration,
                                                                            Models::Shared<TSubject> subject) {
        auto activity = std::make_shared<Models::Activity<TSubject>>();
        activity->Type = type;
        activity->Priority = priority;
        activity->Duration = activity->StartDuration = duration;
        activity->Subject = std::move(subject);
        co_return std::static_pointer_cast<const Models::Activity<TSubject>>(co_await BeginAsync(std::move(activity)));
    }
    // Completes it when the new end isn't ahead. Raises an argument error for an unknown id, like CompleteAsync.
    virtual Engine::Ready<ActivityPtr> AccelerateAsync(std::string activityId, Engine::DateTime endsAt) = 0;
    virtual Engine::Ready<ActivityPtr> CompleteAsync(std::string activityId) = 0;
    virtual Engine::Ready<> RemoveAsync(std::string activityId) = 0;

protected:
    // Gives it an id, a state and its times.
    virtual Engine::Ready<ActivityPtr> BeginAsync(std::shared_ptr<Models::IActivity> activity) = 0;
};

}
