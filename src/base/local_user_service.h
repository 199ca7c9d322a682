/*
 * Declares the user record and the service that holds the current one. Storage keeps the user
 * between runs under a single key, while a cell in memory serves both Latest() and the listeners.
 */
#pragma once

#include "framework/bootstrap_service.h"
#include "framework/user_service.h"

namespace Lumo {

struct ILoggerService;
class ISerializeService;
class IStorageService;

struct LocalUser final : IReadOnlyUser {
    LocalUser() = default;
    LocalUser(std::string id, std::int64_t createdAt, std::shared_ptr<const IUserProperties> properties);
    /* Leaves this object untouched, so readers that still hold it see no change. */
    std::shared_ptr<const LocalUser> Copy(std::shared_ptr<const IUserProperties> properties) const;

    static void Describe(Engine::Description<LocalUser>& type);
};

class LocalUserService final : public IUserService, public IBootstrapService {
public:
    /* Reading, writing and deleting share this key. With another value, users stored under the old
       one would no longer be found. */
    static constexpr const char* LocalUserKey = "lumo.user.local";

    LocalUserService(ILoggerService& loggerService, IStorageService& storageService,
                     ISerializeService& serializeService);

    Engine::Stream<std::shared_ptr<const IReadOnlyUser>>& UpdateListener() override { return _current; }
    std::shared_ptr<const IReadOnlyUser> Latest() const override;
    Engine::Ready<std::shared_ptr<const IReadOnlyUser>> AuthorizeAsync() override;
    Engine::Ready<std::shared_ptr<const IReadOnlyUser>> UpdateAsync(
        std::shared_ptr<const IUserProperties> properties) override;
    Engine::Ready<> RemoveAsync() override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(InitializeLevelType::Essential); }

private:
    ILoggerService& _loggerService;
    IStorageService& _storageService;
    ISerializeService& _serializeService;
    /* Empty until AuthorizeAsync sets it. UpdateListener() hands out this same cell, so each Set
       goes through what the listeners subscribed to. */
    Engine::Cell<std::shared_ptr<const IReadOnlyUser>> _current;
    bool _isInitialized = false;
};

}
