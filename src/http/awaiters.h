/*
 * Declares the awaiters for the different kinds of results, and a template that wraps each in a
 * factory of the same shape. Those that send requests only say how to start the operation and how
 * to map its outcome; the base class drives them in that order. A result that exists already takes
 * a path of its own, without any operation.
 */
#pragma once

#include "http/base_host_awaiter.h"

namespace Engine {
class AssetBundle;
}

namespace Webbo {

// Bytes, texts, JSON, response codes and headers.
class HostWebRequestAwaiter final : public BaseHostAwaiter {
public:
    HostWebRequestAwaiter(RequestPtr chain, const ResultType& type);

protected:
    OperationPtr StartOperation(const IRequest& chain) override;
    Engine::Any Map(const IRequest& chain, const IAsyncOperation& operation) override;

private:
    // Members are initialized in the order of their declaration, and _isResponseCodeOnly is read
    // from _headers, so _headers has to stay above it.
    const HeaderList _headers;
    const std::string _body;
    const bool _isResponseCodeOnly;
};

class HostWebRequestTextureAwaiter final : public BaseHostAwaiter {
public:
    using BaseHostAwaiter::BaseHostAwaiter;

protected:
    OperationPtr StartOperation(const IRequest& chain) override;
    Engine::Any Map(const IRequest& chain, const IAsyncOperation& operation) override;
};

// Downloads into files are described, but not built.
class HostWebRequestFileAwaiter final : public BaseHostAwaiter {
public:
    using BaseHostAwaiter::BaseHostAwaiter;

protected:
    OperationPtr StartOperation(const IRequest& chain) override;
    Engine::Any Map(const IRequest& chain, const IAsyncOperation& operation) override;
};

// Bundles go through the engine's bundle cache, never through the disk cache.
class HostWebRequestAssetBundleAwaiter final : public BaseHostAwaiter {
public:
    using BaseHostAwaiter::BaseHostAwaiter;

protected:
    OperationPtr StartOperation(const IRequest& chain) override;
    Engine::Any Map(const IRequest& chain, const IAsyncOperation& operation) override;

private:
    std::shared_ptr<Engine::AssetBundle> MapAssetBundle(const std::string& url, const IAsyncOperation* operation) const;

    // Written by StartOperation and read by Map, which therefore relies on having run second.
    std::string _currentBundleUrl;
};

// Has its result from the start.
class CompleteAwaiter final : public IAwaiter {
public:
    // The type isn't kept: the result goes out as the chain holds it, without conversion.
    CompleteAwaiter(RequestPtr chain, const ResultType& type) : _chain(std::move(chain)) {}
    // Lets Await go straight to GetResult without suspending.
    bool IsCompleted() override { return true; }
    // Calls back at once, for a caller that registers without asking IsCompleted first; an empty
    // continuation is ignored.
    void OnCompleted(std::function<void()> continuation) override {
        if (continuation) continuation();
    }
    Engine::Any GetResult() override;

private:
    const RequestPtr _chain;
};

// Awaiter needs a constructor that takes a chain and a result type. Each call of the factory makes
// a new awaiter, since one awaiter carries out one request.
template <class Awaiter>
AwaiterFactory FactoryOf() {
    return [](RequestPtr chain, const ResultType& type) -> AwaiterPtr {
        return std::make_shared<Awaiter>(std::move(chain), type);
    };
}

}
