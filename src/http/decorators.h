#pragma once

#include "http/internal_headers.h"
#include "http/request.h"

// Verbs and everything else that stands around an innermost link. Fluent has a function for each.
namespace Webbo {

class BaseVerb : public BaseRequest {
public:
    std::string_view Kind() const final { return _kind; }
    std::string Verb() const final { return std::string(_verb); }
    HeaderList Headers() const final;

protected:
    BaseVerb(RequestPtr next, const ProgressPtr& progress, std::string_view kind, std::string_view verb)
        : BaseRequest(std::move(next)), _progress(progress), _hasProgress(progress), _kind(kind), _verb(verb) {}

private:
    std::weak_ptr<const Progress> _progress;
    bool _hasProgress;
    std::string_view _kind;
    std::string_view _verb;
};

struct Get final : BaseVerb {
    explicit Get(RequestPtr next, ProgressPtr progress = {}) : BaseVerb(std::move(next), progress, "Get", "GET") {}
};
struct Post final : BaseVerb {
    explicit Post(RequestPtr next, ProgressPtr progress = {}) : BaseVerb(std::move(next), progress, "Post", "POST") {}
};
struct Put final : BaseVerb {
    explicit Put(RequestPtr next, ProgressPtr progress = {}) : BaseVerb(std::move(next), progress, "Put", "PUT") {}
};
struct Patch final : BaseVerb {
    explicit Patch(RequestPtr next, ProgressPtr progress = {})
        : BaseVerb(std::move(next), progress, "Patch", "PATCH") {}
};
struct Delete final : BaseVerb {
    explicit Delete(RequestPtr next, ProgressPtr progress = {})
        : BaseVerb(std::move(next), progress, "Delete", "DELETE") {}
};
struct Create final : BaseVerb {
    explicit Create(RequestPtr next, ProgressPtr progress = {})
        : BaseVerb(std::move(next), progress, "Create", "CREATE") {}
};

// A link that only adds headers.
class Decorator : public BaseRequest {
public:
    std::string_view Kind() const final { return _kind; }
    HeaderList Headers() const override { return _headers; }

protected:
    Decorator(RequestPtr next, std::string_view kind, HeaderList headers)
        : BaseRequest(std::move(next)), _kind(kind), _headers(std::move(headers)) {}

private:
    std::string_view _kind;
    HeaderList _headers;
};

struct Basic final : Decorator {
    Basic(RequestPtr next, const std::string& userName, const std::string& password);
};
struct Bearer final : Decorator {
    Bearer(RequestPtr next, const std::string& token);
};
struct Cache final : Decorator {
    Cache(RequestPtr next, Storage storage, Engine::Duration maxAge = {});
};
struct Cancel final : Decorator {
    Cancel(RequestPtr next, Engine::CancellationToken token);
};
struct Code final : Decorator {
    explicit Code(RequestPtr next);
};
struct Match final : Decorator {
    Match(RequestPtr next, Condition condition);
    HeaderList Headers() const override;
    static std::string TypeAsString(If type);

private:
    const std::shared_ptr<Condition> _condition;
};
template <class TRequest = Engine::WebRequest, class TResponse = TRequest>
struct Hook final : Decorator {
    Hook(RequestPtr next, Callback<TRequest, TResponse> callback)
        : Decorator(std::move(next), "Hook", {{InternalHeaders::HookObject, Box(std::move(callback))}}) {}
};

}
