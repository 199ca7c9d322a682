#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/any.h"
#include "engine/core/clock.h"
#include "engine/core/task.h"

// A request is a chain of small links, each around the next one. The innermost says what is asked for and where; around
// it stand a verb and whatever else the request needs; awaiting the outermost gives the answer, already in its type:
//
//   std::string table = co_await Text("assets://strings/strings-en.json").Get().As<std::string>();
//   ParamsPtr params = co_await Json(url).Get().With<Group>(group).Cache(Storage::Disk).As<ParamsPtr>();
namespace Engine {
class WebRequest;
}

namespace Webbo {

// Instructions for the client itself travel as headers whose names begin with "X-Webbo-"; they are never sent.
using Header = std::pair<std::string, Engine::Any>;
using HeaderList = std::vector<Header>;

class IRequest;
using RequestPtr = std::shared_ptr<const IRequest>;

class IRequest {
public:
    virtual ~IRequest() = default;
    // "Json", "Get": what the tables of the context know the link by.
    virtual std::string_view Kind() const = 0;
    virtual const RequestPtr& Next() const = 0;  // null for the innermost
    // Empty means none.
    virtual std::string Verb() const = 0;
    virtual std::string Url() const = 0;
    virtual std::string Body() const = 0;
    virtual HeaderList Headers() const = 0;
};

// Answers everything with what the next link says.
class BaseRequest : public IRequest {
public:
    explicit BaseRequest(RequestPtr next) : _next(std::move(next)) {}
    const RequestPtr& Next() const final { return _next; }
    std::string Verb() const override { return _next ? _next->Verb() : ""; }
    std::string Url() const override { return _next ? _next->Url() : ""; }
    std::string Body() const override { return _next ? _next->Body() : ""; }
    HeaderList Headers() const override { return _next ? _next->Headers() : HeaderList(); }

private:
    const RequestPtr _next;
};

// Hears how far a transfer is, from 0 to 1, once for each physics step. The client keeps only a weak reference.
using Progress = std::function<void(float)>;
using ProgressPtr = std::shared_ptr<const Progress>;

enum class Storage { Memory = 0, Disk = 1, Native = 2 };
enum class If { Match = 0, NoneMatch = 1, UnmodifiedSince = 2, ModifiedSince = 3 };

// Asks only for what has changed: an unchanged answer raises NotModifiedException.
struct Condition {
    If Type = If::NoneMatch;
    std::string Value;
    std::function<void(const std::string& tag)> OnValueChanged;
};

// Sees the request just before it is sent, and when its answer is taken. The client has only the engine's request to
// show; awaiting a chain with a hook for another type raises an invalid-cast error.
template <class TRequest = Engine::WebRequest, class TResponse = TRequest>
struct Callback {
    std::function<void(TRequest&)> OnBeforeRequestSent;
    std::function<void(TResponse&)> OnResponseReceived;
};

class Request;
template <class T>
class As;

// Puts further links around a chain.
class Fluent {
public:
    virtual ~Fluent() = default;
    virtual RequestPtr Share() const = 0;

    // Any link, with what its constructor takes behind the next link.
    template <std::derived_from<IRequest> Link, class... Arguments>
    Request With(Arguments&&... arguments) const;

    Request Get(ProgressPtr progress = {}) const;
    Request Post(ProgressPtr progress = {}) const;
    Request Put(ProgressPtr progress = {}) const;
    Request Patch(ProgressPtr progress = {}) const;
    Request Delete(ProgressPtr progress = {}) const;
    Request Create(ProgressPtr progress = {}) const;

    Request Basic(const std::string& userName, const std::string& password) const;
    Request Bearer(const std::string& token) const;
    // Without a time the cache's own limit holds.
    Request Cache(Storage storage, Engine::Duration maxAge = {}) const;
    Request Cancel(Engine::CancellationToken token) const;
    Request Code() const;  // the result is the response code
    Request Match(Condition condition) const;
    Request Hook(Callback<> callback) const;

    template <class T>
    Webbo::As<T> As() const;
};

class Request final : public Fluent {
public:
    explicit Request(RequestPtr link) : _link(std::move(link)) {}
    RequestPtr Share() const override { return _link; }

private:
    RequestPtr _link;
};

template <std::derived_from<IRequest> Link, class... Arguments>
Request Fluent::With(Arguments&&... arguments) const {
    return Request(std::make_shared<const Link>(Share(), std::forward<Arguments>(arguments)...));
}

template <class T>
Webbo::As<T> Fluent::As() const {
    return Webbo::As<T>(Share());
}

}

#include "http/as.h"
