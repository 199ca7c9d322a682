#pragma once

#include <string>

#include "http/async_operation.h"
#include "http/context.h"

namespace Webbo {

// Sends one request of the engine, through the caches when the chain asks for them, and makes of its answer a value or
// an error. Derived classes say how the request is made and what its answer means.
class BaseHostAwaiter : public IAwaiter {
public:
    BaseHostAwaiter(RequestPtr chain, const ResultType& type) : _chain(std::move(chain)), _type(type) {}
    ~BaseHostAwaiter() override;

    bool IsCompleted() override;
    void OnCompleted(std::function<void()> continuation) override;
    Engine::Any GetResult() override;

protected:
    virtual OperationPtr StartOperation(const IRequest& chain) = 0;
    virtual Engine::Any Map(const IRequest& chain, const IAsyncOperation& operation) = 0;

    const IRequest& Chain() const { return *_chain; }
    const ResultType& Type() const { return _type; }
    const Webbo::Context& Context() const { return *_context; }

    // Applies the headers and sends.
    OperationPtr Send(const WebRequestPtr& request, const HeaderList& headers);
    // The same through the disk cache, when the headers ask for it.
    OperationPtr SendCached(const WebRequestPtr& request, const HeaderList& headers);

private:
    OperationPtr CreateCacheOperation(const WebRequestPtr& request, const HeaderList& headers);
    OperationPtr SendLocalCopy(const WebRequestPtr& request, const HeaderList& headers, const std::string& copy);
    Engine::Any MapInternal();
    void ThrowIfCanceled();
    void Log(const std::string& message) const;
    void TryDispose();

    const RequestPtr _chain;
    const ResultType& _type;
    std::shared_ptr<const Webbo::Context> _context;
    OperationPtr _operation;
    Engine::SubscriptionSlot _continuation;
    Engine::CancellationToken _cancelToken;
    std::string _requestId;
    bool _isStarted = false;
    bool _isMemoryCacheEnabled = false;
    int _cacheItemMaxAge = 0;  // milliseconds; 0 leaves it to the cache
    std::string _cacheKey;
    Engine::Any _cachedResult;
};

}
