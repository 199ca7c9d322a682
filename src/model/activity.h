#pragma once

#include "model/record_builder.h"

namespace Tavren::Models {

enum class ActivityType {
    None = 0,
    OpenBox = 2,
    PilotLevelUp = 3,  // only in old player records
};
ENUM_NAMES(ActivityType, None, OpenBox, PilotLevelUp)

enum class ActivityState { None, Active, Pause, Completed };
ENUM_NAMES(ActivityState, None, Active, Pause, Completed)

enum class ActivityPriorityType {
    All,  // only for listing
    Low,
    High,
};
ENUM_NAMES(ActivityPriorityType, All, Low, High)

// A timer that a feature started for a subject. Each step of its life gives a changed copy; which step may follow which
// is for the queue to know.
struct IActivity : Engine::PolymorphicRecord {
    std::string Id;
    ActivityType Type = ActivityType::None;
    ActivityState State = ActivityState::None;
    ActivityPriorityType Priority = ActivityPriorityType::All;
    Engine::DateTime CreatedAt;      // of the present stretch: scheduled or resumed
    Engine::DateTime EndsAt;         // when it is due
    Engine::Duration Duration;       // of the present stretch
    Engine::Duration StartDuration;  // as scheduled; never changes
    Engine::Duration Passed;         // of the stretch that was paused last

    // One that was due while the game was closed is still active until somebody completes it.
    bool HasEnded(Engine::DateTime now) const {
        return State == ActivityState::Completed || (State == ActivityState::Active && now > EndsAt);
    }

    Shared<IActivity> Accelerate(Engine::DateTime endsAt) const;
    Shared<IActivity> Pause(Engine::DateTime startAt) const;
    Shared<IActivity> Resume(Engine::DateTime startAt) const;
    Shared<IActivity> Complete() const;

    virtual std::shared_ptr<IActivity> Copy() const = 0;

protected:
    template <class T>
    static void DescribeBase(Engine::Description<T>& type) {
        type.Field("id", &T::Id).Field("type", &T::Type).Field("state", &T::State).Field("priority", &T::Priority);
        type.Field("createdAt", &T::CreatedAt).Field("endsAt", &T::EndsAt).Field("duration", &T::Duration);
        type.Field("startDuration", &T::StartDuration).Field("passed", &T::Passed);
    }
};

// The subjects in use are registered in activity.cpp.
template <class TSubject>
struct Activity final : IActivity {
    Shared<TSubject> Subject;

    class Builder;
    std::shared_ptr<IActivity> Copy() const override { return std::make_shared<Activity>(*this); }
    static void Describe(Engine::Description<Activity>& type) {
        DescribeBase(type);
        type.Field("subject", &Activity::Subject);
    }
};

template <class TSubject>
class Activity<TSubject>::Builder : public RecordBuilder<Activity<TSubject>> {
    using Record = Activity<TSubject>;

public:
    using RecordBuilder<Record>::RecordBuilder;
    SETTERS(Id, Type, State, Priority, CreatedAt, EndsAt, Duration, StartDuration, Passed, Subject)
};

}
