/*
 * Gives the game one shared, read-only parameter record. Initialization picks the source and fills
 * the record, and reading it before that has finished throws. An answer from the network is
 * checked and written to the cache before it is handed on, and a cached copy has to pass the same
 * check when it is read back. The cache provider at the end keeps that copy in the storage
 * service.
 */
#pragma once

#include "base/params_requests.h"
#include "framework/bootstrap_service.h"
#include "framework/logger_service.h"
#include "framework/params_check.h"
#include "framework/params_service.h"
#include "framework/storage_service.h"
#include "http/http_exception.h"
#include "http/request_types.h"

namespace Lumo {

// Loads the parameters once, at the start: from the network, else the last copy that came from there, else the one that
// the game was delivered with.
template <class T>
class UrlParamsService final : public IParamsService, public IBootstrapService {
public:
    double Timeout = 10.0;  // seconds; the player looks at the loading screen meanwhile

    UrlParamsService(ILoggerService& loggerService, IParamsUrlProvider& urlProvider,
                     IParamsCacheProvider<T>& cacheProvider, IParamsCheck<T>& check)
        : _loggerService(loggerService), _urlProvider(urlProvider), _cacheProvider(cacheProvider), _check(check) {}

    Engine::Task<> InitializeAsync() override {
        // The flag is set only after a load has succeeded, so a later call does nothing then,
        // while a failed start can be tried again.
        if (_isInitialized) co_return;
        const std::string url = _urlProvider.RemoteUrl();
        _loggerService.Info("[Params]: Initializing " + url + " ...");
        _current = co_await LoadAsync(url, _urlProvider.LocalUrl(), _urlProvider.Group().value_or(""));
        _isInitialized = true;
    }
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(InitializeLevelType::Default); }

protected:
    Engine::Any CurrentRecord() const override {
        if (!_isInitialized)
            throw Engine::InvalidOperationException("[Params]: can't access params before initialization");
        return _current;
    }

private:
    using Document = std::shared_ptr<const T>;

    // An address such as "params/main.json" has no "://" and leads straight to the delivered file.
    // Any other tries the network, then the cache, then the delivered file.
    Engine::Task<Document> LoadAsync(std::string url, std::string fallbackUrl, std::string group) {
        // A build without a host has nobody to ask.
        if (url.find("://") == std::string::npos) co_return co_await LoadDeliveredAsync(fallbackUrl);
        // The failure is carried out of the handler because C++ allows no co_await inside a catch
        // block, and the fallbacks below have to wait.
        std::exception_ptr failure;
        try {
            // An answer that the game can't run with counts as a failed request, and is never kept.
            const Document document = co_await ParamsRequest(url, group, Timeout).template As<Document>();
            if (const std::string objection = _check.Objection(document); !objection.empty())
                throw Webbo::HttpException(objection, url, 200);
            // A write that throws is treated like a failed request, as it stands in the same try
            // block.
            co_await _cacheProvider.WriteAsync(document);
            co_return document;
        } catch (const Engine::CanceledException&) {
            // Cancelling ends the load instead of starting the fallbacks. This handler has to
            // stand before the general one, since the first that matches wins.
            throw;
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
        const Engine::ErrorText error = Engine::Describe(failure);
        _loggerService.Warning("[Params]: [" + error.Kind + "]: " + error.Message);
        if (const Document cached = co_await ReadCacheAsync()) co_return cached;
        _loggerService.Warning("[Params]: Can't load params at " + url + ". Fallback to ... " + fallbackUrl);
        co_return co_await LoadDeliveredAsync(fallbackUrl);
    }

    Engine::Task<Document> LoadDeliveredAsync(std::string url) {
        // Nothing is left to fall back to after this, so a failure here goes up to whoever started
        // the initialization.
        co_return co_await Webbo::Json(url).Get().template As<Document>();
    }

    Engine::Task<Document> ReadCacheAsync() {
        try {
            const Document cached = co_await _cacheProvider.ReadAsync();
            // No copy at all gives no objection either, so null is returned below without a
            // warning. Only a copy that exists and fails the check is reported.
            const std::string objection = cached ? _check.Objection(cached) : std::string();
            if (objection.empty()) co_return cached;
            _loggerService.Warning("[Params]: The last copy is of no use. " + objection);
        } catch (const Engine::InvalidCastException&) {
            // A copy that can't be read as this type is logged and counts as no copy. Other
            // exceptions pass on to the caller.
            _loggerService.Error(std::current_exception());
        }
        co_return nullptr;
    }

    ILoggerService& _loggerService;
    IParamsUrlProvider& _urlProvider;
    IParamsCacheProvider<T>& _cacheProvider;
    IParamsCheck<T>& _check;
    Document _current;
    bool _isInitialized = false;
};

template <class T>
class DefaultParamsCacheProvider final : public IParamsCacheProvider<T> {
public:
    // Reading, writing and clearing share this key. Under another key, the copies that players
    // already have would no longer be found.
    static constexpr const char* CacheKey = "lumo.params.latest";

    explicit DefaultParamsCacheProvider(IStorageService& storageService) : _storageService(storageService) {}
    Engine::Task<std::shared_ptr<const T>> ReadAsync() override { return _storageService.GetOneAsync<T>(CacheKey); }
    Engine::Task<> WriteAsync(std::shared_ptr<const T> value) override {
        return _storageService.SetOneAsync(CacheKey, std::move(value));
    }
    Engine::Task<> ClearAsync() override { return _storageService.DeleteAsync(CacheKey); }

private:
    IStorageService& _storageService;
};

}
