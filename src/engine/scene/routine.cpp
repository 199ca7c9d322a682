/*
 * Runs routines, coroutines that belong to a behaviour. Start runs one up to its first wait and
 * lists it if it goes on; Run then resumes those whose wait fits the phase. Handles and the list
 * share one RoutineState, whose empty Flow means ended. A flow is destroyed only while it isn't on
 * the stack, so a stop from inside only sets a flag that Resume or IsDue acts on.
 */
#include "engine/scene/access.h"
#include "engine/scene/routine_list.h"
#include "engine/scene/world_data.h"

namespace Engine {

namespace Detail {

struct RoutineState {
    std::coroutine_handle<Routine::promise_type> Flow;
    const Behaviour* Owner = nullptr;
    std::int64_t Frame = 0;  // of the latest wait; a wait for a frame never ends in the same one
    double Until = 0.0;
    bool IsOnStack = false;
    bool IsStopped = false;

    void Drop() {
        // Emptied before destroying, so code that runs while the flow's locals go already finds it
        // ended.
        if (Flow) std::exchange(Flow, nullptr).destroy();
    }
    void Report(const std::exception_ptr& error) const {
        if (error) ReportUnhandled(error, "a routine of " + BehaviourAccess::ShortName(*Owner));
    }
    void Resume() {
        IsOnStack = true;
        Flow.resume();
        IsOnStack = false;
        if (Flow.done()) Report(Flow.promise().Failure);
        if (Flow.done() || IsStopped) return Drop();
        Frame = Time::Frame();
        // Counted from the moment it stopped to wait: half a second begun at 10.0 ends at 10.5.
        Until = Time::Game() + double(Flow.promise().Wait.Duration);
    }
    bool IsDue() {
        const RoutineWait& wait = Flow.promise().Wait;
        if (wait.For != RoutineWait::Kind::Until) return true;
        bool isDue = false;
        IsOnStack = true;  // the condition may stop it
        try {
            isDue = wait.Condition();
        } catch (...) {
            Report(std::current_exception());
            // A condition that throws ends its routine, or it would throw again every frame.
            IsStopped = true;
        }
        IsOnStack = false;
        if (IsStopped) Drop();
        return isDue && !IsStopped;
    }
};

}

bool RoutineHandle::IsRunning() const {
    return _state && _state->Flow && !_state->IsStopped;
}

void RoutineHandle::Stop() const {
    if (!IsRunning()) return;
    _state->IsStopped = true;
    if (!_state->IsOnStack) _state->Drop();
}

RoutineHandle Behaviour::StartRoutine(Routine routine) {
    if (!_isAlive) return {};
    // Ended handles are cleared out here, so the list doesn't grow with every start.
    std::erase_if(_routines, [](const RoutineHandle& one) { return !one.IsRunning(); });
    return Detail::CurrentWorld().Routines.Start(*this, std::move(routine));
}

RoutineHandle RoutineList::Start(Behaviour& owner, Routine routine) {
    const auto state = std::make_shared<Detail::RoutineState>();
    state->Flow = routine.Release();
    state->Owner = &owner;
    const RoutineHandle handle(state);
    // Known before it runs: it may destroy its owner at once.
    BehaviourAccess::Routines(owner).push_back(handle);
    state->Resume();
    if (handle.IsRunning()) _running.push_back(state);
    return handle;
}

void RoutineList::Run(RoutineWait::Kind phase) {
    using Kind = RoutineWait::Kind;
    // Routines started during this pass are added behind this point and wait for a later one.
    const std::size_t present = _running.size();
    if (present == 0) return;
    for (std::size_t i = 0; i < present; ++i) {
        // Holds the state by copy, since a start from inside may reallocate the list.
        const std::shared_ptr<Detail::RoutineState> state = _running[i];
        if (!state->Flow) continue;
        const Kind wait = state->Flow.promise().Wait.For;
        // The frame phase also serves waits for seconds and for conditions; the other phases
        // resume only their own kind.
        if (phase == Kind::Frame) {
            if (wait == Kind::EndOfFrame || wait == Kind::PhysicsStep || state->Frame == Time::Frame()) continue;
            if (wait == Kind::Seconds && Time::Game() + TimerList::Tolerance < state->Until) continue;
            if (!state->IsDue()) continue;
        } else if (wait != phase) {
            continue;
        }
        state->Resume();
    }
    // Removed only after the loop, so indices stay valid during it.
    std::erase_if(_running, [](const auto& state) { return !state->Flow; });
}

}
