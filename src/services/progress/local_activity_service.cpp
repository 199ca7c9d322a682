/*
 * Runs timed activities out of the player record. Beginning an activity stamps its times and saves
 * it, a repeating timer completes those whose end has come, and a completion may wake a waiting
 * one of low priority. Methods read the list anew, build a changed activity and save it before
 * listeners hear of it. Priority decides who runs: a high one pauses active low ones, and a low
 * one begins paused while anything is active. The timer does nothing until InitializeAsync has
 * run.
 */
#include "services/progress/local_activity_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Hands an event to those who listen now.
void Tell(Engine::ReplaySubject<Shared<IActivity>>& listeners, const Shared<IActivity>& activity) {
    // Emitting alone would leave the activity in the replay subject for later subscribers, so it
    // is cleared at once. ResumeLowAsync leaves this step out for _begun.
    listeners.Emit(activity);
    listeners.Clear();
}

std::string NameOf(const IActivity& activity) {
    return Engine::Format("{0}/{1}", activity.Id, activity.Type);
}

}

LocalActivityService::LocalActivityService(Lumo::IUserService& userService, IVirtualTimeService& timeService,
                                           Lumo::ILoggerService& loggerService)
    : _userService(userService), _timeService(timeService), _loggerService(loggerService) {
    _loop =
        Engine::Every(LoopInterval, [this] { Engine::Start(CompleteDueAsync()); }, false, Engine::TimerClock::Unscaled);
}

Engine::Task<> LocalActivityService::InitializeAsync() {
    const List<IActivity> activities = Stored();
    _loggerService.Info(Engine::Format("[Activity]: Initialize... {0} activities.", activities.size()));
    for (const ActivityPtr& activity : activities)
        _loggerService.Info(Engine::Format("[Activity]: {0}:{1}({2})", activity->Type, activity->State, activity->Id));
    _isInitialized = true;
    co_return;
}

// Returned by value, so ListAsync can erase from the list and loops can go on across a save
// without touching the record.
List<IActivity> LocalActivityService::Stored() const {
    return PlayerOf(_userService)->Activities;
}

LocalActivityService::ActivityPtr LocalActivityService::Find(std::string_view activityId) const {
    for (const ActivityPtr& activity : Stored())
        if (activity->Id == activityId) return activity;
    throw Engine::ArgumentException("[Activity]: Not found... " + std::string(activityId));
}

Engine::Ready<> LocalActivityService::SaveAsync(ActivityPtr activity) {
    // Builds on the record as it is now, so that several saves in a row, as in PauseLowAsync,
    // don't undo each other.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).Activity(activity).Build());
}

Engine::Ready<bool> LocalActivityService::HasAnyActiveAsync(ActivityPriorityType priority) {
    const List<IActivity> activities = co_await ListAsync(priority);
    co_return std::ranges::any_of(activities, [](const auto& one) { return one->State == ActivityState::Active; });
}

Engine::Ready<List<IActivity>> LocalActivityService::ListAsync(ActivityPriorityType priority) {
    List<IActivity> activities = Stored();
    if (priority != ActivityPriorityType::All)
        std::erase_if(activities, [&](const ActivityPtr& activity) { return activity->Priority != priority; });
    co_return activities;
}

Engine::Ready<LocalActivityService::ActivityPtr> LocalActivityService::BeginAsync(std::shared_ptr<IActivity> activity) {
    // An activity that runs now keeps a new one of low priority waiting, even if it is paused itself in a moment.
    const bool isPaused =
        activity->Priority == ActivityPriorityType::Low && co_await HasAnyActiveAsync(ActivityPriorityType::All);
    // By now isPaused is settled, from the state before anything is paused. Only a high priority
    // pauses others; whatever is neither high nor low starts beside the ones that run.
    if (activity->Priority == ActivityPriorityType::High) co_await PauseLowAsync();

    // The caller's own object is filled in, whatever it held before: 30 minutes begun at 12:00 end
    // at 12:30. One that must wait gets its times too, as ResumeLowAsync picks by CreatedAt.
    activity->Id = Engine::NewGuid();
    activity->State = ActivityState::Active;
    activity->CreatedAt = _timeService.Current();
    activity->EndsAt = activity->CreatedAt + activity->Duration;
    const ActivityPtr begun = isPaused ? activity->Pause(_timeService.Current()) : activity;

    const std::string text = NameOf(*begun) + " for " + Engine::ToText(begun->Duration);
    _loggerService.Info("[Activity]: Scheduling... " + text);
    if (isPaused) _loggerService.Info("[Activity]: Pause... " + text);
    co_await SaveAsync(begun);
    Tell(_begun, begun);
    co_return begun;
}

Engine::Ready<LocalActivityService::ActivityPtr> LocalActivityService::AccelerateAsync(std::string activityId,
                                                                                       Engine::DateTime endsAt) {
    const ActivityPtr accelerated = Find(activityId)->Accelerate(endsAt);
    // An end that has already come skips the accelerated copy: CompleteAsync looks up the stored
    // activity again, and only the completion is told.
    if (_timeService.Current() >= endsAt) co_return co_await CompleteAsync(activityId);
    co_await SaveAsync(accelerated);
    Tell(_accelerated, accelerated);
    co_return accelerated;
}

// Saves the completed activity before it turns to a waiting one, because ResumeLowAsync does
// nothing while this one still counts as active. With an end at 10:00 noticed at 10:05, the next
// one resumes as of 10:00; completed early at 9:50, as of 9:50.
Engine::Ready<LocalActivityService::ActivityPtr> LocalActivityService::CompleteAsync(std::string activityId) {
    const ActivityPtr activity = Find(activityId);
    // A second call for a finished activity saves nothing and tells nobody.
    if (activity->State == ActivityState::Completed) co_return activity;
    const ActivityPtr completed = activity->Complete();
    _loggerService.Info("[Activity]: Completing... " + NameOf(*activity));
    co_await SaveAsync(completed);
    Tell(_completed, completed);
    // Noticed late, it costs the next one no time.
    co_await ResumeLowAsync(std::min(_timeService.Current(), activity->EndsAt));
    co_return completed;
}

Engine::Ready<> LocalActivityService::RemoveAsync(std::string activityId) {
    const Shared<Properties> player = PlayerOf(_userService);
    List<IActivity> activities = player->Activities;
    const auto isMeant = [&](const ActivityPtr& activity) { return activity->Id == activityId; };
    const auto found = std::ranges::find_if(activities, isMeant);
    // Copied out before erase_if, which leaves the iterator useless. An unknown id is no error:
    // the list is saved as it was and listeners get a null activity.
    const ActivityPtr removed = found == activities.end() ? nullptr : *found;
    std::erase_if(activities, isMeant);
    _loggerService.Info("[Activity]: Remove if exists... " + activityId);
    co_await _userService.UpdateAsync(Properties::Builder(player).Activities(std::move(activities)).Build());
    Tell(_removed, removed);
}

Engine::Task<> LocalActivityService::CompleteDueAsync() {
    if (!_isInitialized) co_return;
    // Goes through a copy taken at the start. An activity that a completion resumes meanwhile
    // still shows as paused in it and waits for a later tick, even if it is due.
    for (const ActivityPtr& activity : Stored())
        if (activity->State == ActivityState::Active && activity->EndsAt <= _timeService.Current())
            co_await CompleteAsync(activity->Id);
}

Engine::Ready<> LocalActivityService::PauseLowAsync() {
    for (const ActivityPtr& activity : co_await ListAsync(ActivityPriorityType::Low)) {
        // What is due already is completed at the next turn.
        if (activity->State != ActivityState::Active || activity->EndsAt < _timeService.Current()) continue;
        const ActivityPtr paused = activity->Pause(_timeService.Current());
        _loggerService.Info("[Activity]: Pause... " + NameOf(*paused) + " left " +
                            Engine::ToText(paused->Duration - paused->Passed));
        co_await SaveAsync(paused);
    }
}

// The oldest one that waits, when nothing runs any more.
Engine::Ready<> LocalActivityService::ResumeLowAsync(Engine::DateTime at) {
    // One still active, whatever its priority, keeps all the waiting ones paused.
    if (co_await HasAnyActiveAsync(ActivityPriorityType::All)) co_return;
    ActivityPtr oldest;
    for (const ActivityPtr& activity : co_await ListAsync(ActivityPriorityType::Low))
        if (activity->State == ActivityState::Pause && (!oldest || activity->CreatedAt < oldest->CreatedAt))
            oldest = activity;
    if (!oldest) co_return;
    const ActivityPtr resumed = oldest->Resume(at);
    _loggerService.Info("[Activity]: Resume... " + NameOf(*resumed) + " left " + Engine::ToText(resumed->Duration));
    co_await SaveAsync(resumed);
    // Stays for those who come later, until the next activity is scheduled.
    _begun.Emit(resumed);
}

}
