#pragma once

#include "engine/core/stream.h"
#include "engine/scene/fields.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace Engine {

class Collider;
struct Contact;

// The part of an object that does something. Calls come in the order constructor, wake, enable, start, steps, disable,
// destroy; each may deactivate or destroy its own object. A failure in one is reported and the others go on.
class Behaviour : public FlowHost {
public:
    Behaviour();
    virtual ~Behaviour();
    Behaviour(const Behaviour&) = delete;
    Behaviour& operator=(const Behaviour&) = delete;

    SceneObject& Object() const { return *_object; }
    bool IsAlive() const { return _isAlive; }
    Lifetime& Life() { return _life; }
    // Until the next disable; then it begins anew.
    Lifetime& EnabledLife() { return _enabledLife; }
    bool Enabled() const { return _isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;
    void Destroy();  // only this behaviour, at the end of the frame
    void DestroyNow();

    // Runs at once up to its first wait and goes on while this object exists, disabled or not.
    RoutineHandle StartRoutine(Routine routine);

    // The fields, values, actions and injected services that the class declares.
    const FieldList& Fields() const { return _fields; }

    void BeginFlow() final;
    void EndFlow() final;

    // Screen elements: their object gets a rectangle when it has none.
    virtual bool NeedsRect() const { return false; }

protected:
    // Once, when the object first becomes active; its fields are filled by then. Where many wake together, all of them
    // have before the first is enabled.
    virtual void OnWake() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}  // once, before the first step
    // The base versions of the steps take the behaviour out of the loop: never call them.
    virtual void OnStep();
    virtual void OnLateStep();
    virtual void OnPhysicsStep();
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnPause(bool isPaused) {}  // the application was paused or goes on
    virtual void OnFocus(bool hasFocus) {}
    virtual void OnQuit() {}
    virtual void OnTriggerEnter(Collider& other) {}
    virtual void OnTriggerExit(Collider& other) {}
    virtual void OnCollisionEnter(const Contact& contact) {}
    virtual void OnValueChanged() {}  // one of its VALUE members was set, perhaps before the wake

private:
    friend struct BehaviourAccess;  // the engine's own way in; see scene/access.h
    friend class BehaviourLoop;
    friend FieldBase;
    friend ValueFieldBase;
    friend MemoryUnit* Detail::UnitOf(const Behaviour* behaviour);

    SceneObject* _object = nullptr;
    bool _isAlive = true;
    bool _isEnabled = true;
    bool _isAwake = false;
    bool _isRunning = false;  // between enable and disable
    bool _hasStarted = false;
    bool _isMarked = false;
    bool _isEnding = false;
    std::uint8_t _steps = 7;   // which of the three steps are overridden, as far as known
    std::uint8_t _listed = 0;  // in which lists of the loop it stands
    std::uint64_t _order = 0;
    Lifetime _life;
    Lifetime _enabledLife;
    FieldList _fields;
    std::vector<RoutineHandle> _routines;
};

inline void ValueFieldBase::ReportChange() {
    _owner->OnValueChanged();
}

template <class T>
T* SceneObject::Cast(Behaviour* behaviour) {
    return dynamic_cast<T*>(behaviour);
}

namespace Detail {
template <class T>
bool Fits(const Behaviour* behaviour) {
    if constexpr (std::same_as<T, SceneObject>)
        return true;
    else
        return dynamic_cast<const T*>(behaviour) != nullptr;
}
}

template <class T>
bool Field<T>::Fill(SceneObject& object) {
    if constexpr (std::same_as<T, SceneObject>)
        _target = &object;
    else
        _target = object.Get<T>();
    return _target != nullptr;
}
template <class T>
bool Field<T>::Fits(const Behaviour* behaviour) const {
    return Detail::Fits<T>(behaviour);
}
template <class T>
std::string Field<T>::WantedClass() const {
    return Detail::WantedClassName(typeid(T));
}
template <class T>
bool ListField<T>::Fill(SceneObject& object) {
    if constexpr (std::same_as<T, SceneObject>) {
        _targets.push_back(&object);
    } else {
        T* target = object.Get<T>();
        if (!target) return false;
        _targets.push_back(target);
    }
    return true;
}
template <class T>
bool ListField<T>::Fits(const Behaviour* behaviour) const {
    return Detail::Fits<T>(behaviour);
}
template <class T>
std::string ListField<T>::WantedClass() const {
    return Detail::WantedClassName(typeid(T));
}

// Short class names, for templates. Once for each behaviour class, in its .cpp:
//   BEHAVIOUR(Tavren::Ui::SettingsOverlay)
struct BehaviourClass {
    std::string ShortName;
    const std::type_info* Type;
    std::unique_ptr<Behaviour> (*Create)();
};
const BehaviourClass* FindBehaviourClass(std::string_view shortName);
namespace Detail {
bool RegisterBehaviour(const std::type_info& type, std::unique_ptr<Behaviour> (*create)());
}

}

#define BEHAVIOUR(Class)                                                                                              \
    [[maybe_unused]] static const bool ENGINE_UNIQUE(behaviourClass, __LINE__) = ::Engine::Detail::RegisterBehaviour( \
        typeid(Class), []() -> std::unique_ptr<::Engine::Behaviour> { return std::make_unique<Class>(); });
#define ENGINE_UNIQUE(a, b) ENGINE_UNIQUE_NOW(a, b)
#define ENGINE_UNIQUE_NOW(a, b) a##b
