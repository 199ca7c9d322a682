/*
 * Turns registrations into living services on demand. Resolve remembers the finished pointer for
 * each interface, while Make remembers shared objects by implementation, so several interfaces can
 * lead to one object. Building a service calls back into the container for its constructor's
 * arguments, and the stack of types under construction reveals rings. Finished objects are listed
 * in the order of completion, which the destructor follows backwards.
 */
#include "engine/core/container.h"

#include <ranges>

#include "engine/core/type_name.h"

namespace Engine {

namespace {
std::string NameOf(std::type_index type) {
    // type_index gives only the mangled name; a type_info can't be had back from it.
    struct Named : std::type_info {
        explicit Named(const char* name) : std::type_info(name) {}
    };
    return ShortTypeName(Named(type.name()));
}
}

// The maps let go first, so that the list holds the container's last reference and popping it from
// the back really destroys each service before those its constructor asked for.
Container::~Container() {
    _resolved.clear();
    _instances.clear();
    while (!_built.empty())
        _built.pop_back();
}

void Container::AddSingle(std::type_index interface, Registration registration) {
    if (!_singles.emplace(interface, std::move(registration)).second)
        throw InvalidOperationException(NameOf(interface) + " is registered twice.");
    _order.push_back(interface);
}

// Unlike a single one, an interface may come again here; it enters the order just once for its
// collection.
void Container::AddMember(std::type_index interface, Registration registration) {
    if (!_collections.contains(interface)) _order.push_back(interface);
    _collections[interface].push_back(std::move(registration));
}

std::shared_ptr<void> Container::Make(std::type_index interface, const Registration& registration) {
    if (!registration.IsFresh)
        if (const auto made = _instances.find(registration.Implementation); made != _instances.end())
            return registration.Cast(made->second);
    // Meeting a type that is still under construction means its constructor needs itself by some
    // detour. The message lists the whole stack, so it may begin with types that only lead to the
    // ring.
    if (std::ranges::find(_building, registration.Implementation) != _building.end()) {
        std::string ring;
        for (const std::type_index type : _building)
            ring += NameOf(type) + " -> ";
        throw InvalidOperationException("Services need each other in a ring: " + ring +
                                        NameOf(registration.Implementation) +
                                        ". One of them has to take a Lazy or a Many.");
    }
    _building.push_back(registration.Implementation);
    std::shared_ptr<void> instance;
    try {
        instance = registration.Build(*this);
    } catch (...) {
        // Without this, a later attempt after a failure would find the type still on the stack and
        // report a ring.
        _building.pop_back();
        throw;
    }
    _building.pop_back();
    const std::shared_ptr<void> cast = registration.Cast(instance);
    // Checked before anything is stored, so a factory that gave null is asked again next time.
    if (!cast.get()) throw InvalidOperationException("The factory of " + NameOf(interface) + " gave nothing.");
    if (!registration.IsFresh) {
        _instances.emplace(registration.Implementation, instance);
        // Whatever the constructor asked for was added during Build, so it stands before this
        // instance.
        _built.push_back(instance);
    }
    return cast;
}

void* Container::Resolve(std::type_index interface) {
    if (const auto known = _resolved.find(interface); known != _resolved.end()) return known->second.get();
    const auto found = _singles.find(interface);
    if (found == _singles.end()) {
        std::string message = "Nothing is registered for " + NameOf(interface);
        if (!_building.empty()) message += ", which " + NameOf(_building.back()) + " needs";
        throw InvalidOperationException(message + ".");
    }
    // The pointer is already cast to the interface, which Get relies on when it casts from void.
    // The container keeps the ownership.
    return _resolved.emplace(interface, Make(interface, found->second)).first->second.get();
}

std::vector<std::shared_ptr<void>> Container::ResolveAll(std::type_index interface) {
    std::vector<std::shared_ptr<void>> members;
    if (const auto found = _collections.find(interface); found != _collections.end())
        for (const Registration& registration : found->second) {
            std::shared_ptr<void> member = Make(interface, registration);
            // Shared ones belong to the container alone: it decides in which order they go.
            members.push_back(registration.IsFresh ? std::move(member)
                                                   : std::shared_ptr<void>(std::shared_ptr<void>(), member.get()));
        }
    return members;
}

void Container::Verify() {
    for (const std::type_index interface : _order) {
        // An interface with only a collection would make Resolve throw; one without a collection
        // just gives an empty list below. Fresh members built here are dropped at once.
        if (_singles.contains(interface)) Resolve(interface);
        ResolveAll(interface);
    }
}

}
