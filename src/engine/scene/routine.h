#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

// Frame by frame work of one object. Unlike a task it ends with its object, nobody awaits it, and it runs on game time.
//
//   Routine Wheel::Wobble() {
//       while (true) {
//           Object().SetLocalAngles({0, 0, Angle()});
//           co_await NextFrame();
//       }
//   }
//   _wobble = StartRoutine(Wobble());
namespace Engine {

namespace Detail {
struct RoutineState;
}

// What a routine waits for.
struct RoutineWait {
    enum class Kind { Frame, Seconds, EndOfFrame, PhysicsStep, Until } For;
    float Duration = 0.0f;
    std::function<bool()> Condition = {};
};
inline RoutineWait NextFrame() {
    return {RoutineWait::Kind::Frame};
}
inline RoutineWait GameSeconds(float seconds) {
    return {RoutineWait::Kind::Seconds, seconds};
}
inline RoutineWait EndOfFrame() {
    return {RoutineWait::Kind::EndOfFrame};
}
inline RoutineWait NextPhysicsStep() {
    return {RoutineWait::Kind::PhysicsStep};
}
// Asked once a frame.
inline RoutineWait Until(std::function<bool()> condition) {
    return {RoutineWait::Kind::Until, 0.0f, std::move(condition)};
}
inline RoutineWait While(std::function<bool()> condition) {
    return Until([condition = std::move(condition)] { return !condition(); });
}

class Routine {
public:
    struct promise_type {
        RoutineWait Wait{RoutineWait::Kind::Frame};
        std::exception_ptr Failure;

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        void return_void() const {}
        void unhandled_exception() { Failure = std::current_exception(); }
        std::suspend_always await_transform(RoutineWait wait) {
            Wait = std::move(wait);
            return {};
        }
    };

    Routine(Routine&& other) noexcept : _flow(std::exchange(other._flow, nullptr)) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() {
        if (_flow) _flow.destroy();
    }
    std::coroutine_handle<promise_type> Release() { return std::exchange(_flow, nullptr); }

private:
    explicit Routine(std::coroutine_handle<promise_type> flow) : _flow(flow) {}
    std::coroutine_handle<promise_type> _flow;
};

class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<Detail::RoutineState> state) : _state(std::move(state)) {}
    bool IsRunning() const;
    // Also from inside the routine: it then ends at its next wait.
    void Stop() const;

private:
    std::shared_ptr<Detail::RoutineState> _state;
};

}
