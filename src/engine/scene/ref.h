#pragma once

#include <concepts>
#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

// Destroyed is not freed. Destruction ends an object's life: every test says absent, every operation does nothing. Its
// memory stays while a flow of its behaviours runs or a Ref is held, and goes at the end of a frame.
namespace Engine {

class SceneObject;
class Behaviour;

// The memory of one scene load, of one template copy or of one object made by code. Main thread only.
class MemoryUnit {
public:
    MemoryUnit(const MemoryUnit&) = delete;
    MemoryUnit& operator=(const MemoryUnit&) = delete;
    void Hold() { ++_holders; }
    void Release();
    void Watch() { ++_watchers; }
    void Unwatch();
    // Only ever true when nobody holds it any more, or when its world has ended.
    bool IsFreed() const { return _isFreed; }

private:
    friend struct MemoryAccess;
    MemoryUnit() = default;
    ~MemoryUnit() = default;

    int _holders = 0;   // Refs, running flows, and one for every object and behaviour that still lives
    int _watchers = 0;  // Handles: they keep this small block, not the memory behind it
    bool _isFreed = false;
    bool _isUnused = false;  // stands in the list of those that the end of the frame looks at
    std::size_t _index = 0;
    std::vector<SceneObject*> _objects;
    std::vector<Behaviour*> _behaviours;
    std::vector<std::shared_ptr<const void>> _sources;  // templates that fields inside point to
};

namespace Detail {
MemoryUnit* UnitOf(const SceneObject* object);
MemoryUnit* UnitOf(const Behaviour* behaviour);
bool IsAlive(const SceneObject* object);
bool IsAlive(const Behaviour* behaviour);
template <class T>
auto Base(T* pointer) {
    if constexpr (std::derived_from<T, SceneObject>)
        return static_cast<const SceneObject*>(pointer);
    else if constexpr (std::derived_from<T, Behaviour>)
        return static_cast<const Behaviour*>(pointer);
    else
        return dynamic_cast<const Behaviour*>(pointer);  // an interface that behaviours implement
}
}

// Keeps the memory, never the life. What opening, copying and finding return, what a flow holds across a wait, what a
// service keeps. Tests false once the object is destroyed; using it still is safe then, until the world ends.
// A behaviour that keeps another screen as a member uses a Handle: two Refs in a ring would keep both for ever. So
// would a handler on an object's own stream with a Ref to that object in it: let it capture the pointer.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* pointer) : _pointer(pointer), _unit(pointer ? Detail::UnitOf(Detail::Base(pointer)) : nullptr) {
        if (_unit) _unit->Hold();
    }
    Ref(T& target) : Ref(&target) {}
    Ref(const Ref& other) : _pointer(other._pointer), _unit(other._unit) {
        if (_unit) _unit->Hold();
    }
    Ref(Ref&& other) noexcept
        : _pointer(std::exchange(other._pointer, nullptr)), _unit(std::exchange(other._unit, nullptr)) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : Ref(other.Pointer()) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(_pointer, other._pointer);
        std::swap(_unit, other._unit);
        return *this;
    }
    ~Ref() {
        if (_unit) _unit->Release();
    }

    explicit operator bool() const {
        return _pointer && !(_unit && _unit->IsFreed()) && Detail::IsAlive(Detail::Base(_pointer));
    }
    T& operator*() const { return *_pointer; }
    T* operator->() const { return _pointer; }
    // Also of a destroyed one; null only when nothing was ever put in.
    T* Pointer() const { return _pointer; }
    bool operator==(const Ref& other) const { return _pointer == other._pointer; }
    bool operator==(const T* other) const { return _pointer == other; }

private:
    T* _pointer = nullptr;
    MemoryUnit* _unit = nullptr;
};

// Weak: keeps neither life nor memory. For members that point into another scene or template copy. Test before use.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* pointer) : _pointer(pointer), _unit(pointer ? Detail::UnitOf(Detail::Base(pointer)) : nullptr) {
        if (_unit) _unit->Watch();
    }
    Handle(T& target) : Handle(&target) {}
    Handle(const Ref<T>& ref) : Handle(ref.Pointer()) {}
    Handle(const Handle& other) : _pointer(other._pointer), _unit(other._unit) {
        if (_unit) _unit->Watch();
    }
    Handle(Handle&& other) noexcept
        : _pointer(std::exchange(other._pointer, nullptr)), _unit(std::exchange(other._unit, nullptr)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(_pointer, other._pointer);
        std::swap(_unit, other._unit);
        return *this;
    }
    ~Handle() {
        if (_unit) _unit->Unwatch();
    }

    // Null once the object is destroyed.
    T* Get() const {
        return _unit && !_unit->IsFreed() && Detail::IsAlive(Detail::Base(_pointer)) ? _pointer : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    bool operator==(const Handle& other) const { return _pointer == other._pointer; }

private:
    T* _pointer = nullptr;
    MemoryUnit* _unit = nullptr;
};

}
