/*
 * Loads the local user from storage, or creates one with a new GUID and the current Unix seconds.
 * InitializeAsync runs AuthorizeAsync, which fills _current; Latest() reads that cell and
 * UpdateAsync replaces its value. Users are shared as pointers to const, so a change means a new
 * object with the same id and creation time.
 */
#include "base/local_user_service.h"

#include "engine/core/clock.h"
#include "engine/core/text.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/storage_service.h"

namespace Lumo {

using UserPtr = std::shared_ptr<const IReadOnlyUser>;

RECORD(LocalUser, "Lumo.User.LocalUser, Lumo.User") {
    type.Field("id", &LocalUser::Id).Field("createdAt", &LocalUser::CreatedAt);
    type.Field("properties", &LocalUser::_properties);
}

LocalUser::LocalUser(std::string id, std::int64_t createdAt, std::shared_ptr<const IUserProperties> properties) {
    Id = std::move(id);
    CreatedAt = createdAt;
    _properties = std::move(properties);
}

std::shared_ptr<const LocalUser> LocalUser::Copy(std::shared_ptr<const IUserProperties> properties) const {
    return std::make_shared<const LocalUser>(Id, CreatedAt, std::move(properties));
}

LocalUserService::LocalUserService(ILoggerService& loggerService, IStorageService& storageService,
                                   ISerializeService& serializeService)
    : _loggerService(loggerService), _storageService(storageService), _serializeService(serializeService) {}

// Null until the first AuthorizeAsync has finished.
UserPtr LocalUserService::Latest() const {
    return _current.HasValue() ? _current.Value() : nullptr;
}

Engine::Ready<UserPtr> LocalUserService::AuthorizeAsync() {
    _loggerService.Info("[User]: Authorize...");
    std::shared_ptr<const LocalUser> user = co_await _storageService.GetOneAsync<LocalUser>(LocalUserKey);
    if (!user) {
        _loggerService.Info("[User]: No local user found. Creating a new one...");
        user = std::make_shared<const LocalUser>(Engine::NewGuid(), Engine::Clock::UtcNow().UnixSeconds(), nullptr);
        // A new user is stored before it is published, so a write that throws leaves _current as
        // it was.
        co_await _storageService.SetOneAsync(LocalUserKey, user);
    }
    _loggerService.Info("[User]: " + _serializeService.AsStringUnsafe(user));
    _current.Set(user);
    co_return user;
}

Engine::Ready<UserPtr> LocalUserService::UpdateAsync(std::shared_ptr<const IUserProperties> properties) {
    // The downcast holds because _current is only ever set to a LocalUser here; a null pointer
    // stays null and is caught below.
    const auto latest = std::static_pointer_cast<const LocalUser>(Latest());
    if (!latest) throw Engine::InvalidOperationException("There is no user yet.");
    // The given properties replace the old ones as a whole; nothing is merged.
    const std::shared_ptr<const LocalUser> updated = latest->Copy(std::move(properties));
    co_await _storageService.SetOneAsync(LocalUserKey, updated);
    _current.Set(updated);
    co_return updated;
}

// Acts on storage alone: _current keeps the user it holds.
Engine::Ready<> LocalUserService::RemoveAsync() {
    return _storageService.DeleteAsync(LocalUserKey);
}

Engine::Task<> LocalUserService::InitializeAsync() {
    _loggerService.Info("[User]: Bootstrapping user service...");
    co_await AuthorizeAsync();
    // Reached only if authorizing didn't throw.
    _isInitialized = true;
}

}
