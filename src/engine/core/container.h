#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <typeindex>
#include <vector>

#include "engine/core/error.h"

// Builds every service once and hands it to whoever names its interface in a constructor.
//
//   container.Single<IBoxesService, DefaultBoxesService>();
//
// A service says what it needs in its one public constructor: references to interfaces, pointers to interfaces that may
// be missing, Many<I> for a collection and Lazy<I> for one service, both looked up when they are first used (services
// refer to each other in rings).
namespace Engine {

class Container;

template <class I>
class Many {
public:
    Many() = default;
    // A fixed collection, for tests.
    explicit Many(std::vector<std::shared_ptr<I>> members) : _members(std::move(members)) {}
    explicit Many(Container& container) : _container(&container) {}

    auto begin() const { return Iterator{Members().begin()}; }
    auto end() const { return Iterator{Members().end()}; }
    std::size_t Size() const { return Members().size(); }
    I& operator[](std::size_t index) const { return *Members().at(index); }

private:
    struct Iterator {
        typename std::vector<std::shared_ptr<I>>::const_iterator Position;
        I& operator*() const { return **Position; }
        Iterator& operator++() {
            ++Position;
            return *this;
        }
        bool operator==(const Iterator&) const = default;
    };
    const std::vector<std::shared_ptr<I>>& Members() const;

    mutable Container* _container = nullptr;
    mutable bool _isBuilt = false;
    mutable std::vector<std::shared_ptr<I>> _members;
};

template <class I>
class Lazy {
public:
    Lazy(I& service) : _service(&service) {}
    explicit Lazy(Container& container) : _container(&container) {}
    I& operator*() const;
    I* operator->() const { return &**this; }

private:
    Container* _container = nullptr;
    mutable I* _service = nullptr;
};

namespace Detail {

template <class T>
struct IsMany : std::false_type {};
template <class I>
struct IsMany<Many<I>> : std::true_type {};
template <class T>
struct IsLazy : std::false_type {};
template <class I>
struct IsLazy<Lazy<I>> : std::true_type {};

// Stands for one argument of a constructor and becomes whatever is asked for, but never the service itself: that would
// be its copy constructor.
template <class Self>
struct Argument {
    Container& From;

    template <class I>
        requires(!std::derived_from<Self, I> && !IsMany<I>::value && !IsLazy<I>::value && !std::is_const_v<I>)
    operator I&() const;
    template <class I>
        requires(!std::derived_from<Self, I>)
    operator I*() const;
    template <class I>
    operator Many<I>() const {
        return Many<I>(From);
    }
    template <class I>
    operator Lazy<I>() const {
        return Lazy<I>(From);
    }
};

template <class T, std::size_t>
using ArgumentAt = Argument<T>;

template <class T, std::size_t... Index>
constexpr bool Takes(std::index_sequence<Index...>) {
    return std::is_constructible_v<T, ArgumentAt<T, Index>...>;
}

template <class T, std::size_t Count = 0>
constexpr std::size_t CountArguments() {
    static_assert(Count <= 24, "This service has no public constructor of up to 24 services.");
    if constexpr (Takes<T>(std::make_index_sequence<Count>()))
        return Count;
    else
        return CountArguments<T, Count + 1>();
}

template <class T>
std::shared_ptr<T> Build(Container& container) {
    return [&]<std::size_t... Index>(std::index_sequence<Index...>) {
        return std::make_shared<T>(ArgumentAt<T, Index>{container}...);
    }(std::make_index_sequence<CountArguments<T>()>());
}

}

class Container {
public:
    Container() = default;
    Container(const Container&) = delete;
    Container& operator=(const Container&) = delete;
    // Services go in the opposite order of their building.
    ~Container();

    // One shared instance. Named again behind another interface or in a collection, it stays the same object.
    template <class I, class T>
    void Single() {
        static_assert(std::derived_from<T, I>);
        AddSingle(typeid(I), MemberOf<I, T>());
    }
    // One that exists already, such as a scene's object; asked for once, when it is first needed.
    template <class I>
    void Factory(std::function<I*()> make) {
        AddSingle(typeid(I), {typeid(I),
                              [make = std::move(make)](Container&) -> std::shared_ptr<void> {
                                  return std::shared_ptr<I>(std::shared_ptr<void>(), make());
                              },
                              [](const std::shared_ptr<void>& made) { return made; }, false});
    }
    // Members in this order; each call adds more.
    template <class I, class... Ts>
    void Collection() {
        (AddMember(typeid(I), MemberOf<I, Ts>()), ...);
    }
    // Built anew whenever the collection is resolved.
    template <class I, class... Ts>
    void FreshCollection() {
        (AddMember(typeid(I), FreshMemberOf<I, Ts>()), ...);
    }

    template <class I>
    I& Get() {
        return *static_cast<I*>(Resolve(typeid(I)));
    }
    // Nothing when the interface isn't registered.
    template <class I>
    I* TryGet() {
        return Has(typeid(I)) ? &Get<I>() : nullptr;
    }
    template <class I>
    std::vector<std::shared_ptr<I>> GetAll() {
        std::vector<std::shared_ptr<I>> members;
        for (const std::shared_ptr<void>& member : ResolveAll(typeid(I)))
            members.push_back(std::static_pointer_cast<I>(member));
        return members;
    }
    // By run-time type, for fields that are marked for injection.
    void* Resolve(std::type_index interface);
    bool Has(std::type_index interface) const { return _singles.contains(interface); }

    // Builds everything once and fails at the first registration that can't be built.
    void Verify();

private:
    struct Registration {
        std::type_index Implementation = typeid(void);
        std::function<std::shared_ptr<void>(Container&)> Build;
        // From the implementation's pointer to the interface's.
        std::function<std::shared_ptr<void>(const std::shared_ptr<void>&)> Cast;
        bool IsFresh = false;
    };

    template <class I, class T>
    static Registration MemberOf() {
        return {typeid(T), [](Container& container) -> std::shared_ptr<void> { return Detail::Build<T>(container); },
                [](const std::shared_ptr<void>& made) -> std::shared_ptr<void> {
                    return std::shared_ptr<I>(std::static_pointer_cast<T>(made));
                },
                false};
    }
    template <class I, class T>
    static Registration FreshMemberOf() {
        Registration registration = MemberOf<I, T>();
        registration.IsFresh = true;
        return registration;
    }

    void AddSingle(std::type_index interface, Registration registration);
    void AddMember(std::type_index interface, Registration registration);
    std::shared_ptr<void> Make(std::type_index interface, const Registration& registration);
    std::vector<std::shared_ptr<void>> ResolveAll(std::type_index interface);

    std::vector<std::type_index> _order;
    std::unordered_map<std::type_index, Registration> _singles;
    std::unordered_map<std::type_index, std::vector<Registration>> _collections;
    std::unordered_map<std::type_index, std::shared_ptr<void>> _resolved;
    std::unordered_map<std::type_index, std::shared_ptr<void>> _instances;
    std::vector<std::shared_ptr<void>> _built;
    std::vector<std::type_index> _building;
};

template <class I>
const std::vector<std::shared_ptr<I>>& Many<I>::Members() const {
    if (!_isBuilt && _container) {
        _members = _container->GetAll<I>();
        _isBuilt = true;
    }
    return _members;
}

template <class I>
I& Lazy<I>::operator*() const {
    if (!_service) _service = &_container->Get<I>();
    return *_service;
}

template <class Self>
template <class I>
    requires(!std::derived_from<Self, I> && !Detail::IsMany<I>::value && !Detail::IsLazy<I>::value &&
             !std::is_const_v<I>)
Detail::Argument<Self>::operator I&() const {
    return From.template Get<I>();
}

template <class Self>
template <class I>
    requires(!std::derived_from<Self, I>)
Detail::Argument<Self>::operator I*() const {
    return From.template TryGet<I>();
}

}
