/*
 * Finishes tasks, wakes what waits for them, and keeps account of running flows and cancellations.
 * TaskState counts its references and holds a ring of waiters; Finish sets the outcome once, then
 * resumes flows and calls stored functions in order. Failures that nobody observed go through
 * ReportUnhandled to one replaceable handler. A flow's promise enters FlowList on creation and
 * leaves it on destruction, which lets DropAllFlows destroy the frames while Finish wakes nobody.
 */
#include "engine/core/task.h"

#include <memory>

#include "engine/core/log.h"

namespace Engine {

namespace {

UnhandledHandler& Handler() {
    static UnhandledHandler handler = [](const ErrorText& error, const std::string& where) {
        Log::Error("[" + error.Kind + "]: " + error.Message + " (unhandled in " + where + ")");
    };
    return handler;
}

// While this is set, Finish still records the outcome but leaves the waiters unwoken, since their
// frames may be next to go.
bool dropping = false;

// "Tavren::Ui::SettingsOverlay::OnSoundToggled" out of the compiler's full signature.
std::string ShortName(std::string_view signature) {
    // "void A::B(int)" is cut to "void A::B" and then, after the last space, to "A::B".
    const std::size_t end = signature.find('(');
    const std::string_view name = signature.substr(0, end);
    const std::size_t start = name.rfind(' ');
    return std::string(start == std::string_view::npos ? name : name.substr(start + 1));
}

}

void ReportUnhandled(const std::exception_ptr& error, std::source_location where) {
    ReportUnhandled(error, ShortName(where.function_name()) + ", line " + std::to_string(where.line()));
}

void ReportUnhandled(const std::exception_ptr& error, const std::string& where) {
    if (!error) return;
    const ErrorText text = Describe(error);
    if (text.Kind != "CanceledException") Handler()(text, where);
}

UnhandledHandler SetUnhandledHandler(UnhandledHandler handler) {
    return std::exchange(Handler(), std::move(handler));
}

namespace Detail {

namespace {
struct CallbackWaiter final : Waiter {
    explicit CallbackWaiter(std::function<void()> call) : Call(std::move(call)) {}
    std::function<void()> Call;
};

void Wake(Waiter& waiter) {
    if (waiter.Flow) return waiter.Flow.resume();
    // A waiter without a flow comes from Add with a callback, so the cast holds; the pointer frees
    // it after the call, even when that throws.
    const std::unique_ptr<CallbackWaiter> callback(&static_cast<CallbackWaiter&>(waiter));
    try {
        callback->Call();
    } catch (...) {
        ReportUnhandled(std::current_exception());
    }
}
}

TaskState::~TaskState() {
    // Flows that still wait keep this state alive, so only callbacks can be left.
    while (_waiters.Next != &_waiters)
        delete static_cast<CallbackWaiter*>(_waiters.Next);
}

void TaskState::Release() {
    if (--_references > 0) return;
    if (_status == TaskStatus::Failed && !_observed) ReportUnhandled(_failure);
    delete this;
}

void TaskState::ReportFailureAs(std::source_location where) {
    // Counts as observed so that Release doesn't report the failure again; a pending task keeps
    // the place for Finish.
    _observed = true;
    if (_status == TaskStatus::Failed) return ReportUnhandled(_failure, where);
    _reported = true;
    _where = where;
}

bool TaskState::Finish(TaskStatus status, std::exception_ptr failure) {
    if (_status != TaskStatus::Pending) return false;
    _status = status;
    _failure = std::move(failure);
    // A woken flow may drop the last handle to this very state.
    AddRef();
    if (_reported && _status == TaskStatus::Failed) ReportUnhandled(_failure, _where);
    // The head is read anew each turn because a woken waiter may destroy others, which unlink
    // themselves. Unlinking comes before Wake, as a resumed flow may free the memory that holds
    // its waiter.
    while (_waiters.Next != &_waiters && !dropping) {
        Waiter& first = *_waiters.Next;
        first.Unlink();
        Wake(first);
    }
    Release();
    return true;
}

void TaskState::Add(Waiter& waiter) {
    // _waiters closes the ring, so inserting before it appends; when empty it is its own
    // neighbour, and no null check is needed.
    waiter.Previous = _waiters.Previous;
    waiter.Next = &_waiters;
    waiter.Previous->Next = &waiter;
    _waiters.Previous = &waiter;
}

void TaskState::Add(std::function<void()> callback) {
    if (_status != TaskStatus::Pending) return callback();
    Add(*new CallbackWaiter(std::move(callback)));
}

void TaskState::ThrowUnlessDone() const {
    switch (_status) {
        case TaskStatus::Done:
            return;
        case TaskStatus::Failed:
            std::rethrow_exception(_failure);
        case TaskStatus::Canceled:
            throw CanceledException("A task was canceled.");
        case TaskStatus::Pending:
            throw InvalidOperationException("The task has not finished.");
    }
}

class FlowList {
public:
    static FlowList& Instance() {
        static FlowList list;
        return list;
    }

    void Add(FlowNode& node) {
        node._previous = _last;
        (_last ? _last->_next : _first) = &node;
        _last = &node;
        ++_count;
    }
    void Remove(FlowNode& node) {
        (node._previous ? node._previous->_next : _first) = node._next;
        (node._next ? node._next->_previous : _last) = node._previous;
        --_count;
    }
    void DropAll() {
        // Destroying a frame runs ~FlowNode, which takes it off the list and so moves _first on.
        while (_first)
            _first->_flow.destroy();
    }
    int Count() const { return _count; }

private:
    FlowNode* _first = nullptr;
    FlowNode* _last = nullptr;
    int _count = 0;
};

FlowNode::FlowNode(FlowHost* host) : _host(host) {
    if (_host) _host->BeginFlow();
    FlowList::Instance().Add(*this);
}

FlowNode::~FlowNode() {
    FlowList::Instance().Remove(*this);
    if (_host) _host->EndFlow();
}

struct CancellationState {
    bool Requested = false;
    int NextId = 0;
    std::map<int, std::function<void()>> Callbacks;
};

}

void DropAllFlows() {
    dropping = true;
    Detail::FlowList::Instance().DropAll();
    dropping = false;
}

int CountRunningFlows() {
    return Detail::FlowList::Instance().Count();
}

Task<> WhenAll(std::vector<Task<>> tasks) {
    // Settled doesn't raise, so all tasks finish before Result raises the first failure by
    // position: if the second fails late and the third early, the second's comes out.
    for (const Task<>& task : tasks)
        co_await task.Settled();
    for (const Task<>& task : tasks)
        task.Result();
}

bool CancellationToken::IsCancellationRequested() const {
    return _state && _state->Requested;
}

void CancellationToken::ThrowIfCancellationRequested() const {
    if (IsCancellationRequested()) throw CanceledException("The operation was canceled.");
}

std::function<void()> CancellationToken::Register(std::function<void()> callback) const {
    if (!_state) return [] {};
    if (_state->Requested) {
        callback();
        return [] {};
    }
    // Ids grow and the map is sorted by them, so Cancel calls back in the order of registering.
    const int id = _state->NextId++;
    _state->Callbacks.emplace(id, std::move(callback));
    return [state = std::weak_ptr(_state), id] {
        if (const auto alive = state.lock()) alive->Callbacks.erase(id);
    };
}

CancellationSource::CancellationSource() : _state(std::make_shared<Detail::CancellationState>()) {}

CancellationToken CancellationSource::Token() const {
    CancellationToken token;
    token._state = _state;
    return token;
}

bool CancellationSource::IsCancellationRequested() const {
    return _state->Requested;
}

void CancellationSource::Cancel() const {
    if (_state->Requested) return;
    // The copy keeps the state alive if a callback destroys the source. Each callback leaves the
    // map before it runs, so it may forget itself or others; one registered meanwhile runs at
    // once, as Requested is already set.
    const auto state = _state;
    state->Requested = true;
    while (!state->Callbacks.empty()) {
        const auto first = state->Callbacks.extract(state->Callbacks.begin());
        first.mapped()();
    }
}

}
