/*
 * Implements the operations that requests and caches are built from: ones completed by hand, one
 * around an engine request, and a queue that runs factories in turn. Each signals its end through
 * a stream and keeps its outcome for later, so callers check Done before they subscribe.
 */
#include "http/async_operation.h"

#include "engine/core/error.h"
#include "engine/core/type_name.h"
#include "engine/web/web_request.h"

using namespace Engine;

namespace Webbo {

void FailResultCast(const IAsyncOperation& operation, const std::type_info& wanted) {
    // Indexed by the number of the kind that the result holds, so the order has to match that
    // enumeration.
    static constexpr const char* kinds[] = {"null", "bool", "integer", "real",  "text",
                                            "list", "map",  "record",  "object"};
    throw InvalidCastException("can't cast operation " + ShortTypeName(typeid(operation)) + " result of type " +
                               kinds[int(operation.Result().Holds())] + " to " + ShortTypeName(wanted));
}

void MutableAsyncOperation::Complete(Any result) {
    _progress = 1.0f;
    _result = std::move(result);
    // Set before the signal, so a subscriber that looks at the operation from its callback finds
    // it finished.
    _isDone = true;
    _completed.Emit();
}

CompleteAsyncOperation::CompleteAsyncOperation(Any result, const std::function<void()>& onComplete) {
    Complete(std::move(result));
    if (onComplete) onComplete();
}

HostAsyncOperation::HostAsyncOperation(WebRequestPtr request)
    : _request(std::move(request)), _completed(std::make_shared<Subject<Unit>>()) {
    // The callback holds the subject and not this, so it stays valid when the operation is let go
    // before the transfer ends.
    _request->Send().OnFinished([completed = _completed] { completed->Emit(); });
}

bool HostAsyncOperation::Done() const {
    return _request->IsDone();
}

float HostAsyncOperation::Progress() const {
    // Upload progress counts while a request with a body is under way, download progress in all
    // other cases.
    return _request->HasBody() && !_request->IsDone() ? _request->UploadProgress() : _request->DownloadProgress();
}

AsyncOperationQueue::AsyncOperationQueue(std::deque<Factory> factories)
    : _factories(std::move(factories)), _completed(std::make_shared<Subject<Unit>>()) {
    Continue();
}

void AsyncOperationQueue::Continue() {
    try {
        while (!_factories.empty()) {
            const Factory next = std::move(_factories.front());
            _factories.pop_front();
            _current = next(_current);
            // An operation that is done already won't signal again, so the loop goes on instead of
            // subscribing.
            if (_current->Done()) continue;
            _waiting = _current->OnComplete().Subscribe([this] { Continue(); });
            return;
        }
        // Only the last operation's failure becomes the queue's. An earlier one reaches the next
        // factory through the operation it is given.
        if (_current) _failure = _current->Failure();
    } catch (...) {
        // A factory that throws ends the queue: the remaining factories don't run, and _current is
        // still the operation before it.
        _failure = std::current_exception();
    }
    _isDone = true;
    // A subscriber may let go of this queue.
    const auto completed = _completed;
    completed->Emit();
}

}
