/*
 * Moves a timer through its life by changing a copy and returning it, so whoever holds the old one
 * sees no change.
 */
#include "model/activity.h"

#include <algorithm>

#include "model/box_result.h"

namespace Tavren::Models {

namespace {

// What a timer may be about.
const Engine::RecordType& openBox =
    Engine::Detail::Register<Activity<BoxOpenRequest>>("Tavren.Models.Meta.Activity[BoxOpenRequest], Tavren.Models");

}

// The start stays, so the duration shrinks with the end: due at minute 20 instead of 60, it
// becomes 20.
Shared<IActivity> IActivity::Accelerate(Engine::DateTime endsAt) const {
    const std::shared_ptr<IActivity> copy = Copy();
    copy->EndsAt = endsAt;
    copy->Duration = endsAt - CreatedAt;
    return copy;
}

Shared<IActivity> IActivity::Pause(Engine::DateTime startAt) const {
    const std::shared_ptr<IActivity> copy = Copy();
    copy->State = ActivityState::Pause;
    copy->Passed = std::max(Engine::Duration(), startAt - CreatedAt);  // the clock may have gone back
    return copy;
}

// What is left becomes a new stretch: 60 minutes paused after 20 give a duration of 40, counted
// from startAt. The next pause then measures from there.
Shared<IActivity> IActivity::Resume(Engine::DateTime startAt) const {
    const std::shared_ptr<IActivity> copy = Copy();
    const Engine::Duration remaining = Duration - Passed;
    copy->State = ActivityState::Active;
    copy->CreatedAt = startAt;
    copy->EndsAt = startAt + remaining;
    copy->Duration = remaining;
    return copy;
}

Shared<IActivity> IActivity::Complete() const {
    const std::shared_ptr<IActivity> copy = Copy();
    copy->State = ActivityState::Completed;
    return copy;
}

}
