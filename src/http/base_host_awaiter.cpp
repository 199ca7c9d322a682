/*
 * Drives one request chain from the first poll to the mapped result. IsCompleted does the setup
 * and starts the operation, unless the memory cache has the result; OnCompleted subscribes to its
 * end; GetResult raises what went wrong or maps and caches the value. Subclasses supply
 * StartOperation and Map and send through Send or SendCached, which can put a disk cache lookup
 * and store around the transfer. Cancellation is noticed when one of the three calls is made.
 */
#include "http/base_host_awaiter.h"

#include "engine/core/error.h"
#include "engine/core/text.h"
#include "http/disk_cache.h"
#include "http/memory_cache.h"
#include "http/progress_reporter.h"
#include "http/request_extensions.h"
#include "http/web_request_extensions.h"

using namespace Engine;

namespace Webbo {

Task<Any> Await(AwaiterPtr awaiter) {
    // An awaiter that is done at once never suspends the caller. Otherwise the callback keeps its
    // own copy of the completion and resumes the wait below.
    if (!awaiter->IsCompleted()) {
        const Completion<> completed;
        awaiter->OnCompleted([completed] { completed.Succeed(); });
        co_await completed.Task();
    }
    co_return awaiter->GetResult();
}

BaseHostAwaiter::~BaseHostAwaiter() {
    TryDispose();
}

void BaseHostAwaiter::ThrowIfCanceled() {
    if (!_cancelToken.IsCancellationRequested()) return;
    // Lets go of the transfer before the exception leaves; the token is a separate member and
    // survives the cleanup.
    TryDispose();
    _cancelToken.ThrowIfCancellationRequested();
}

bool BaseHostAwaiter::IsCompleted() {
    ThrowIfCanceled();
    if (!_cachedResult.IsNothing()) return true;
    // The operation is null again after TryDispose, so an awaiter that was started and cleaned up
    // reports false instead of starting anew.
    if (_isStarted) return _operation && _operation->Done();
    _context = Context::Instance();
    if (!_context)
        throw InvalidOperationException("request context is not set, instantiate default context before usage");
    // Log makes the same check, but only after its argument is built; this one saves turning the
    // chain into JSON for nothing.
    if (_context->Logger) Log(AsJson(*_chain));
    _requestId = NewGuid();
    _cancelToken = FetchCancelToken(*_chain);
    _isMemoryCacheEnabled = IsMemoryCacheEnabled(*_chain);
    if (_isMemoryCacheEnabled) {
        if (!_context->MemoryCache)
            throw InvalidOperationException("memory cache operation requested, but cache is not initialized");
        _cacheItemMaxAge = FetchCacheItemMaxAge(*_chain);
        // The key comes from the address alone, so chains that differ only in headers or result
        // type share one entry.
        _cacheKey = Sha256(ResolveUrl(*_chain));
        _cachedResult = _context->MemoryCache->Get(_cacheKey);
        if (!_cachedResult.IsNothing()) return true;
    }
    // The token was fetched only a few lines above, so the check at the top couldn't see it on the
    // first call. This one keeps a cancelled chain from being sent.
    ThrowIfCanceled();
    _operation = StartOperation(*_chain);
    _isStarted = true;
    return _operation->Done();
}

void BaseHostAwaiter::OnCompleted(std::function<void()> continuation) {
    ThrowIfCanceled();
    // Call this only after IsCompleted has returned false: it needs an operation, and one that is
    // finished already won't signal again.
    _continuation = _operation->OnComplete().Subscribe(std::move(continuation));
}

Any BaseHostAwaiter::GetResult() {
    ThrowIfCanceled();
    if (!_cachedResult.IsNothing()) return _cachedResult;
    // Cleans up on return and on throw alike, after the value has been mapped. Map must therefore
    // take what it needs from the request, which is disposed afterwards.
    const ScopeGuard dispose([this] { TryDispose(); });
    // Holds errors of the steps themselves, such as a factory that threw. A failed transfer shows
    // up in the request below.
    if (const std::exception_ptr failure = _operation->Failure()) std::rethrow_exception(failure);
    if (const auto request = UnsafeResult<WebRequestPtr>(_operation.get())) {
        const std::optional<HttpException> error = AsException(*request);
        // Called for failed answers too, before their error is thrown.
        CallOnResponseReceived(*_chain, *request);
        if (error) {
            Log(AsJson(*error));
            throw *error;
        }
        if (!_continuation.IsActive() && _context->Logger) Log(AsJson(*request));
    }
    return MapInternal();
}

Any BaseHostAwaiter::MapInternal() {
    const auto condition = FetchConditionObject(*_chain);
    const auto request = UnsafeResult<WebRequestPtr>(_operation.get());
    if (condition && request) {
        // Raised before mapping, so a not-modified answer is neither mapped nor put into the
        // memory cache.
        if (NotModified(*request))
            throw NotModifiedException(request->Url(), "content with given tag was not modified.",
                                       request->ResponseHeaders());
        const auto tag = request->ResponseHeaders().find("ETag");
        const std::string present = tag == request->ResponseHeaders().end() ? "" : tag->second;
        // A missing ETag counts as an empty one. With "a" in the condition, an answer tagged "b"
        // reports "b", one without a tag reports "", and one tagged "a" reports nothing.
        if (present != condition->Value && condition->OnValueChanged) condition->OnValueChanged(present);
    }
    const Any value = Map(*_chain, *_operation);
    if (_isMemoryCacheEnabled) {
        // The mapped value is stored, so a later hit skips Map. A maximum age of 0 leaves the
        // lifetime to the cache.
        if (_cacheItemMaxAge != 0)
            _context->MemoryCache->Put(_cacheKey, value, _cacheItemMaxAge);
        else
            _context->MemoryCache->Put(_cacheKey, value);
    }
    return value;
}

OperationPtr BaseHostAwaiter::Send(const WebRequestPtr& request, const HeaderList& headers) {
    CallOnBeforeRequestSent(*_chain, *request);
    // The reporter is registered under the request id, by which TryDispose removes it again.
    if (const Any progress = FindHeader(headers, InternalHeaders::ProgressObject); !progress.IsNothing())
        HostWebRequestReporter::AddReporterRef(_requestId, Unbox<std::weak_ptr<const Progress>>(progress), request);
    AppendHeaders(*request, headers);
    // Building the operation sends the request, so the callback, the reporter and the headers all
    // have to come before it.
    return std::make_shared<HostAsyncOperation>(request);
}

OperationPtr BaseHostAwaiter::SendCached(const WebRequestPtr& request, const HeaderList& headers) {
    return FetchHeader<bool>(headers, InternalHeaders::DiskCacheEnabled) ? CreateCacheOperation(request, headers)
                                                                         : Send(request, headers);
}

OperationPtr BaseHostAwaiter::CreateCacheOperation(const WebRequestPtr& request, const HeaderList& headers) {
    const auto cache = _context->DiskCache;
    if (!cache) throw InvalidOperationException("disk cache operation requested, but cache is not initialized");
    const auto condition = FindHeader(headers, InternalHeaders::ConditionObject).AsObject<Condition>();
    // Whether something has changed, only the server can tell.
    const bool isConditional = condition && !condition->Value.empty();
    const auto lookUp = [=](const OperationPtr&) { return cache->Get(request->Url()); };
    const auto send = [=, this](const OperationPtr& found) {
        // A conditional request ignores any copy. For the others, an empty string means that the
        // lookup found none, and the request goes to its own address.
        const std::string copy = isConditional ? "" : UnsafeResult<std::string>(found.get());
        return copy.empty() ? Send(request, headers) : SendLocalCopy(request, headers, copy);
    };
    const auto store = [=](const OperationPtr& sent) {
        const auto answered = UnsafeResult<WebRequestPtr>(sent.get());
        // Only a successful answer straight from the server is stored. A local copy is in the
        // cache already, and a redirect or an error isn't the content of this address; those are
        // handed on unchanged.
        const bool isFresh = answered && !LocalOrCached(*answered) && !Redirect(*answered) && Success(*answered);
        return isFresh ? cache->Put(answered) : sent;
    };
    return std::make_shared<AsyncOperationQueue>(std::deque<AsyncOperationQueue::Factory>{lookUp, send, store});
}

OperationPtr BaseHostAwaiter::SendLocalCopy(const WebRequestPtr& request, const HeaderList& headers,
                                            const std::string& copy) {
    // Saved because the first step replaces the request's address with that of the copy, and the
    // second may have to go back.
    const std::string url = request->Url();
    const auto readCopy = [=, this](const OperationPtr&) {
        request->SetUrl(copy);
        return Send(request, headers);
    };
    // The copy may have been dropped since it was looked up.
    const auto sendAfterAll = [=, this](const OperationPtr& read) {
        // Only a network error leads to the second attempt; any other outcome of reading the copy
        // stands.
        if (!request->IsNetworkError()) return read;
        // The same request is used again, so it is rewound before it gets its old address. Send
        // then runs a second time, including the callback before sending.
        request->Rewind();
        request->SetUrl(url);
        return Send(request, headers);
    };
    return std::make_shared<AsyncOperationQueue>(std::deque<AsyncOperationQueue::Factory>{readCopy, sendAfterAll});
}

void BaseHostAwaiter::Log(const std::string& message) const {
    if (_context && _context->Logger) _context->Logger->Log(message);
}

void BaseHostAwaiter::TryDispose() {
    if (!_requestId.empty()) HostWebRequestReporter::RemoveReporterRef(_requestId);
    // Cleared before the request is disposed, so that nothing signalled by the disposal can reach
    // the waiting caller.
    _continuation.Clear();
    if (const auto request = UnsafeResult<WebRequestPtr>(_operation.get())) request->Dispose();
    // Makes a repeated call harmless to the request: GetResult, a cancellation and the destructor
    // may each come here, and without an operation there is none to dispose.
    _operation = nullptr;
}

}
