#pragma once

#include <map>

#include "http/request.h"
#include "http/result_type.h"

namespace Webbo {

// Carries one request out. Used once: IsCompleted starts it, OnCompleted tells when it has ended, GetResult gives the
// result or raises what went wrong.
class IAwaiter {
public:
    virtual ~IAwaiter() = default;
    virtual bool IsCompleted() = 0;
    virtual void OnCompleted(std::function<void()> continuation) = 0;
    virtual Engine::Any GetResult() = 0;
};
using AwaiterPtr = std::shared_ptr<IAwaiter>;

// The awaiter that the current context has for the chain.
AwaiterPtr MakeAwaiter(const RequestPtr& chain, const ResultType& type);
// Waits for one awaiter.
Engine::Task<Engine::Any> Await(AwaiterPtr awaiter);

// A whole chain, ready to be sent. Each awaiting sends it anew.
template <class T>
class [[nodiscard]] Awaitable {
public:
    explicit Awaitable(RequestPtr chain) : _chain(std::move(chain)) {}

    const RequestPtr& Chain() const { return _chain; }
    AwaiterPtr GetAwaiter() const { return MakeAwaiter(_chain, ResultTypeOf<T>()); }
    Engine::Task<T> Send() const { return Unwrap(GetAwaiter()); }
    auto operator co_await() const { return Send().operator co_await(); }

private:
    static Engine::Task<T> Unwrap(AwaiterPtr awaiter) { co_return Unbox<T>(co_await Await(std::move(awaiter))); }

    RequestPtr _chain;
};

class AsLink final : public BaseRequest {
public:
    using BaseRequest::BaseRequest;
    std::string_view Kind() const override { return "As"; }
};

template <class T>
class As final : public Awaitable<T> {
public:
    explicit As(RequestPtr next) : Awaitable<T>(std::make_shared<AsLink>(std::move(next))) {}
};

// Names in canonical case.
using HeaderMap = std::map<std::string, std::string>;

// Asks only for the headers of an address.
class Head final : public Awaitable<HeaderMap> {
public:
    explicit Head(std::string url);
};
class Length final : public Awaitable<std::int64_t> {
public:
    explicit Length(std::string url);
};
class ContentType final : public Awaitable<std::string> {
public:
    explicit ContentType(std::string url);
};

}
