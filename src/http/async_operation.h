#pragma once

#include <deque>
#include <exception>
#include <functional>
#include <memory>

#include "engine/core/any.h"
#include "engine/core/stream.h"
#include "http/result_type.h"

namespace Engine {
class WebRequest;
}

// The inner steps of requests and caches: operations that are begun at once and can be looked at at any time. Main
// thread only.
namespace Webbo {

class IAsyncOperation {
public:
    virtual ~IAsyncOperation() = default;
    virtual Engine::Stream<Engine::Unit>& OnComplete() = 0;
    virtual Engine::Any Result() const = 0;
    virtual bool Done() const = 0;
    virtual float Progress() const = 0;  // 0 to 1
    // What kept the operation from its result. A failed transfer is none: its request tells.
    virtual std::exception_ptr Failure() const { return nullptr; }
};
using OperationPtr = std::shared_ptr<IAsyncOperation>;
using WebRequestPtr = std::shared_ptr<Engine::WebRequest>;

// An invalid-cast error that names the operation, what it gave and what was wanted.
[[noreturn]] void FailResultCast(const IAsyncOperation& operation, const std::type_info& wanted);

// Raises that error for a result of another type.
template <class T>
T SafeResult(const IAsyncOperation& operation) {
    const Engine::Any result = operation.Result();
    if (result.IsNothing()) return T();
    const auto value = TryUnbox<T>(result);
    if (!value) FailResultCast(operation, typeid(T));
    return *value;
}
// The default value for no operation, no result or one of another type.
template <class T>
T UnsafeResult(const IAsyncOperation* operation) {
    const auto value = operation ? TryUnbox<T>(operation->Result()) : nullptr;
    return value ? *value : T();
}

// Filled by its owner.
class MutableAsyncOperation : public IAsyncOperation {
public:
    Engine::Stream<Engine::Unit>& OnComplete() final { return _completed; }
    Engine::Any Result() const final { return _result; }
    bool Done() const final { return _isDone; }
    float Progress() const final { return _progress; }

    void SetProgress(float progress) { _progress = progress; }
    // Sets everything and tells the subscribers.
    void Complete(Engine::Any result = {});

private:
    Engine::Subject<Engine::Unit> _completed;
    Engine::Any _result;
    bool _isDone = false;
    float _progress = 0.0f;
};

// Finished from the start; whoever subscribes later hears nothing.
class CompleteAsyncOperation final : public MutableAsyncOperation {
public:
    explicit CompleteAsyncOperation(Engine::Any result = {}, const std::function<void()>& onComplete = {});
};

// Sends a request of the engine; the result is that request.
class HostAsyncOperation final : public IAsyncOperation {
public:
    explicit HostAsyncOperation(WebRequestPtr request);
    Engine::Stream<Engine::Unit>& OnComplete() override { return *_completed; }
    Engine::Any Result() const override { return Box(_request); }
    bool Done() const override;
    float Progress() const override;

private:
    const WebRequestPtr _request;
    const std::shared_ptr<Engine::Subject<Engine::Unit>> _completed;
};

// One operation after the other. Each factory gets the operation before, or null, and may hand it on; the result is
// that of the last one.
class AsyncOperationQueue final : public IAsyncOperation {
public:
    using Factory = std::function<OperationPtr(const OperationPtr& previous)>;

    explicit AsyncOperationQueue(std::deque<Factory> factories);
    Engine::Stream<Engine::Unit>& OnComplete() override { return *_completed; }
    Engine::Any Result() const override { return _isDone && _current ? _current->Result() : Engine::Any(); }
    bool Done() const override { return _isDone; }
    float Progress() const override { return _current ? _current->Progress() : 1.0f; }
    std::exception_ptr Failure() const override { return _failure; }

private:
    void Continue();

    std::deque<Factory> _factories;
    OperationPtr _current;
    Engine::SubscriptionSlot _waiting;
    bool _isDone = false;
    std::exception_ptr _failure;
    const std::shared_ptr<Engine::Subject<Engine::Unit>> _completed;
};

}
