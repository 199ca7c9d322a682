#pragma once

#include <string>

#include "engine/core/record.h"
#include "engine/core/stream.h"

namespace Lumo {

// What a game keeps about its player.
struct IUserProperties : Engine::PolymorphicRecord {};

struct IReadOnlyUser : Engine::PolymorphicRecord {
    std::string Id;              // a GUID, fixed at creation
    std::int64_t CreatedAt = 0;  // Unix seconds, UTC

    // A fresh record when there is none yet; raises an invalid cast for one of another type.
    template <class T>
    std::shared_ptr<const T> Properties() const {
        if (!_properties) return std::make_shared<const T>();
        std::shared_ptr<const T> properties = std::dynamic_pointer_cast<const T>(_properties);
        if (!properties) throw Engine::InvalidCastException("The player record is of another type.");
        return properties;
    }

protected:
    std::shared_ptr<const IUserProperties> _properties;
};

// The local user. To change the player, build a changed copy of the latest record and hand it to UpdateAsync; the last
// one wins, so await nothing but Readys between reading and updating.
struct IUserService {
    virtual ~IUserService() = default;
    // Gives the present user at once, then each new one.
    virtual Engine::Stream<std::shared_ptr<const IReadOnlyUser>>& UpdateListener() = 0;
    virtual std::shared_ptr<const IReadOnlyUser> Latest() const = 0;
    virtual Engine::Ready<std::shared_ptr<const IReadOnlyUser>> AuthorizeAsync() = 0;
    virtual Engine::Ready<std::shared_ptr<const IReadOnlyUser>> UpdateAsync(
        std::shared_ptr<const IUserProperties> properties) = 0;
    virtual Engine::Ready<> RemoveAsync() = 0;
};

}
