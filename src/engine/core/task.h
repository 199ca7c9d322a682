#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <optional>
#include <source_location>
#include <utility>
#include <vector>

#include "engine/core/error.h"

// Waiting, on the main thread only.
//
// A task starts at once and runs until its first wait that is really pending; awaiting something finished goes on
// without a pause. What finishes wakes its waiters there and then, in the order in which they began to wait.
// A task is a shared handle: copy it, keep it, let many await it. Dropping the handle never stops the flow.
namespace Engine {

enum class TaskStatus { Pending, Done, Failed, Canceled };

// Told about every error that nobody waits for: started flows, subscribers, callbacks. Canceled ones are left out.
void ReportUnhandled(const std::exception_ptr& error, std::source_location where = std::source_location::current());
void ReportUnhandled(const std::exception_ptr& error, const std::string& where);
using UnhandledHandler = std::function<void(const ErrorText& error, const std::string& where)>;
// Replaces what ReportUnhandled does and returns the earlier handler; by default it writes an error to the log.
UnhandledHandler SetUnhandledHandler(UnhandledHandler handler);

// Whose memory a running member coroutine needs: scene behaviours are kept by each of their flows.
class FlowHost {
public:
    virtual void BeginFlow() = 0;
    virtual void EndFlow() = 0;

protected:
    ~FlowHost() = default;
};

namespace Detail {

// A suspended flow, or a callback when there is no flow.
struct Waiter {
    Waiter* Previous = nullptr;
    Waiter* Next = nullptr;
    std::coroutine_handle<> Flow;

    Waiter() = default;
    Waiter(const Waiter&) = delete;
    Waiter& operator=(const Waiter&) = delete;
    ~Waiter() { Unlink(); }
    void Unlink() {
        if (!Previous) return;
        Previous->Next = Next;
        Next->Previous = Previous;
        Previous = Next = nullptr;
    }
};

class TaskState {
public:
    TaskState() { _waiters.Previous = _waiters.Next = &_waiters; }
    virtual ~TaskState();

    void AddRef() { ++_references; }
    void Release();

    TaskStatus Status() const { return _status; }
    const std::exception_ptr& Failure() const { return _failure; }
    void MarkObserved() { _observed = true; }
    // From now on a failure is reported as one of that place.
    void ReportFailureAs(std::source_location where);
    // The first finish counts; later ones change nothing and give false.
    bool Finish(TaskStatus status, std::exception_ptr failure = nullptr);
    void Add(Waiter& waiter);
    void Add(std::function<void()> callback);
    void ThrowUnlessDone() const;

private:
    int _references = 0;
    TaskStatus _status = TaskStatus::Pending;
    bool _observed = false;
    bool _reported = false;
    std::source_location _where;
    std::exception_ptr _failure;
    Waiter _waiters;
};

template <class T>
class TypedTaskState final : public TaskState {
public:
    std::optional<T> Value;
};
template <>
class TypedTaskState<void> final : public TaskState {};

template <class T>
class StateRef {
public:
    StateRef() = default;
    explicit StateRef(TypedTaskState<T>* state) : _state(state) {
        if (_state) _state->AddRef();
    }
    StateRef(const StateRef& other) : StateRef(other._state) {}
    StateRef(StateRef&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
    StateRef& operator=(StateRef other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~StateRef() {
        if (_state) _state->Release();
    }
    TypedTaskState<T>* operator->() const { return _state; }
    TypedTaskState<T>& operator*() const { return *_state; }
    explicit operator bool() const { return _state != nullptr; }

private:
    TypedTaskState<T>* _state = nullptr;
};

// Every running flow stands in one list, oldest first, so that a world can drop them at its end.
class FlowNode {
public:
    FlowNode(const FlowNode&) = delete;
    FlowNode& operator=(const FlowNode&) = delete;

protected:
    explicit FlowNode(FlowHost* host);
    ~FlowNode();
    void SetFlow(std::coroutine_handle<> flow) { _flow = flow; }

private:
    friend class FlowList;
    FlowNode* _previous = nullptr;
    FlowNode* _next = nullptr;
    FlowHost* _host = nullptr;
    std::coroutine_handle<> _flow;
};

template <class T, class Flow>
struct Promise;

}

template <class T = void>
class [[nodiscard]] Task {
public:
    using promise_type = Detail::Promise<T, Task>;

    // A finished task. Flows that wait for a default one go on at once.
    Task()
        requires std::is_void_v<T>
        : _state(new Detail::TypedTaskState<T>) {
        _state->Finish(TaskStatus::Done);
    }
    template <class V>
        requires(!std::is_void_v<T> && std::convertible_to<V, T> && !std::same_as<std::remove_cvref_t<V>, Task>)
    Task(V&& value) : _state(new Detail::TypedTaskState<T>) {
        _state->Value.emplace(std::forward<V>(value));
        _state->Finish(TaskStatus::Done);
    }
    explicit Task(Detail::StateRef<T> state) : _state(std::move(state)) {}

    TaskStatus Status() const { return _state->Status(); }
    bool IsFinished() const { return Status() != TaskStatus::Pending; }
    bool IsDone() const { return Status() == TaskStatus::Done; }
    std::exception_ptr Failure() const {
        _state->MarkObserved();
        return _state->Failure();
    }
    // What a finished task gave; raises its failure, and an invalid operation while it is pending.
    std::add_lvalue_reference_t<const T> Result() const {
        _state->MarkObserved();
        _state->ThrowUnlessDone();
        if constexpr (!std::is_void_v<T>) return *_state->Value;
    }
    // Called once, in line with the waiters; at once when the task has finished. The callback may take the task: one
    // that captured it instead would keep it in memory if the world ended first.
    template <class F>
    void OnFinished(F callback) const {
        _state->MarkObserved();
        if constexpr (std::invocable<F&, const Task&>)
            _state->Add([state = &*_state, callback = std::move(callback)]() mutable {
                callback(Task(Detail::StateRef<T>(state)));
            });
        else
            _state->Add(std::move(callback));
    }

    // Awaits the end without raising what went wrong.
    auto Settled() const {
        struct Awaiter : AwaiterBase {
            void await_resume() const {}
        };
        _state->MarkObserved();
        return Awaiter{{_state, {}}};
    }

    auto operator co_await() const {
        struct Awaiter : AwaiterBase {
            using AwaiterBase::State;
            T await_resume() {
                State->ThrowUnlessDone();
                if constexpr (!std::is_void_v<T>) {
                    if constexpr (std::is_copy_constructible_v<T>)
                        return *State->Value;
                    else
                        return std::move(*State->Value);
                }
            }
        };
        _state->MarkObserved();
        return Awaiter{{_state, {}}};
    }

    // Says that nobody will wait for this flow; see Start.
    void Detach(std::source_location where) const { _state->ReportFailureAs(where); }

private:
    struct AwaiterBase {
        Detail::StateRef<T> State;
        Detail::Waiter Waiter;

        bool await_ready() const { return State->Status() != TaskStatus::Pending; }
        void await_suspend(std::coroutine_handle<> flow) {
            Waiter.Flow = flow;
            State->Add(Waiter);
        }
    };

    Detail::StateRef<T> _state;
};

// A task that has finished when it is returned. The compiler sees to it: a flow that returns a Ready can await nothing
// but others. So a change of what the player owns that is a Ready happens in one piece, whatever it calls.
//
//   Engine::Ready<int> CountAsync() { co_return int((co_await _carService->ListAsync(false)).size()); }
template <class T = void>
class [[nodiscard]] Ready final : public Task<T> {
public:
    using promise_type = Detail::Promise<T, Ready>;

    Ready()
        requires std::is_void_v<T>
    = default;
    template <class V>
        requires(!std::is_void_v<T> && std::convertible_to<V, T> && !std::derived_from<std::remove_cvref_t<V>, Task<T>>)
    Ready(V&& value) : Task<T>(std::forward<V>(value)) {}

private:
    friend promise_type;
    explicit Ready(Detail::StateRef<T> state) : Task<T>(std::move(state)) {}
};

// Lets a flow run on its own: its failure goes to ReportUnhandled, and everything else goes on.
template <class T>
void Start(const Task<T>& flow, std::source_location where = std::source_location::current()) {
    flow.Detach(where);
}

// Drops all running flows, outermost first; nothing that they wake runs any more. For the end of a world.
void DropAllFlows();
int CountRunningFlows();

// A result that arrives once, from wherever the code happens to be. Later ones are ignored and give false.
template <class T = void>
class Completion {
public:
    Completion() : _state(new Detail::TypedTaskState<T>) { _state->MarkObserved(); }

    Engine::Task<T> Task() const { return Engine::Task<T>(_state); }
    bool IsFinished() const { return _state->Status() != TaskStatus::Pending; }

    bool Succeed() const
        requires std::is_void_v<T>
    {
        return _state->Finish(TaskStatus::Done);
    }
    template <class V>
    bool Succeed(V&& value) const
        requires(!std::is_void_v<T>)
    {
        if (IsFinished()) return false;
        _state->Value.emplace(std::forward<V>(value));
        return _state->Finish(TaskStatus::Done);
    }
    bool Fail(std::exception_ptr error) const { return _state->Finish(TaskStatus::Failed, std::move(error)); }
    template <class E>
        requires std::derived_from<E, std::exception>
    bool Fail(E error) const {
        return Fail(std::make_exception_ptr(std::move(error)));
    }
    bool Cancel() const { return _state->Finish(TaskStatus::Canceled); }

private:
    Detail::StateRef<T> _state;
};

// Waits for each; fails with the first failure in the list's order, after all have finished.
Task<> WhenAll(std::vector<Task<>> tasks);
template <class T>
Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
    for (const Task<T>& task : tasks)
        co_await task.Settled();
    std::vector<T> results;
    results.reserve(tasks.size());
    for (const Task<T>& task : tasks)
        results.push_back(task.Result());
    co_return results;
}

namespace Detail {
struct CancellationState;
}

// Says whether a result is still wanted. A default token never cancels.
class CancellationToken {
public:
    CancellationToken() = default;
    bool CanBeCanceled() const { return _state != nullptr; }
    bool IsCancellationRequested() const;
    void ThrowIfCancellationRequested() const;
    // Called once, at the cancellation; at once when it was already requested. The returned function forgets it.
    std::function<void()> Register(std::function<void()> callback) const;

private:
    friend class CancellationSource;
    std::shared_ptr<Detail::CancellationState> _state;
};

class CancellationSource {
public:
    CancellationSource();
    CancellationToken Token() const;
    bool IsCancellationRequested() const;
    void Cancel() const;

private:
    std::shared_ptr<Detail::CancellationState> _state;
};

// Runs its function on every way out of a scope, also when a flow is dropped.
template <class F>
class ScopeGuard {
public:
    explicit ScopeGuard(F leave) : _leave(std::move(leave)) {}
    ScopeGuard(const ScopeGuard&) = delete;
    ScopeGuard& operator=(const ScopeGuard&) = delete;
    ~ScopeGuard() { _leave(); }

private:
    F _leave;
};

namespace Detail {

// A member coroutine hands in its object first, a lambda itself: the flow keeps the memory of the first host among
// them.
template <class First, class... Others>
FlowHost* HostOf(First& first, Others&... others) {
    if constexpr (std::derived_from<std::remove_const_t<First>, FlowHost>)
        return const_cast<std::remove_const_t<First>*>(&first);
    else if constexpr (sizeof...(Others) > 0)
        return HostOf(others...);
    else
        return nullptr;
}

template <class T>
struct FlowResult {
    StateRef<T> State{new TypedTaskState<T>};

    template <class V>
    void return_value(V&& value) {
        State->Value.emplace(std::forward<V>(value));
    }
};
template <>
struct FlowResult<void> {
    StateRef<void> State{new TypedTaskState<void>};

    void return_void() const {}
};

// What a flow may await, by what it returns.
template <class Flow>
struct AwaitRule {};
template <class T>
struct AwaitRule<Ready<T>> {
    template <class U>
    const Ready<U>& await_transform(const Ready<U>& other) const {
        return other;  // NOLINT(bugprone-return-const-ref-from-parameter): it lives until the flow goes on.
    }
};

template <class T, class Flow>
struct Promise final : FlowNode, FlowResult<T>, AwaitRule<Flow> {
    Promise() : FlowNode(nullptr) {}
    template <class... Arguments>
        requires(sizeof...(Arguments) > 0)
    explicit Promise(Arguments&... arguments) : FlowNode(HostOf(arguments...)) {}

    struct FinalAwaiter {
        bool await_ready() const noexcept { return false; }
        // The frame goes first, so that its locals are gone when the waiters run.
        void await_suspend(std::coroutine_handle<Promise> flow) const noexcept {
            const StateRef<T> state = flow.promise().State;
            std::exception_ptr failure = std::move(flow.promise().FailureValue);
            const TaskStatus status = flow.promise().Outcome;
            flow.destroy();
            state->Finish(status, std::move(failure));
        }
        void await_resume() const noexcept {}
    };

    std::suspend_never initial_suspend() const noexcept { return {}; }
    FinalAwaiter final_suspend() const noexcept { return {}; }
    Flow get_return_object() {
        this->SetFlow(std::coroutine_handle<Promise>::from_promise(*this));
        return Flow(this->State);
    }
    void unhandled_exception() {
        try {
            throw;
        } catch (const CanceledException&) {
            Outcome = TaskStatus::Canceled;
        } catch (...) {
            Outcome = TaskStatus::Failed;
            FailureValue = std::current_exception();
        }
    }

    TaskStatus Outcome = TaskStatus::Done;
    std::exception_ptr FailureValue;
};

}

}
