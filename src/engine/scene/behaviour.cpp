/*
 * Carries a behaviour through its life: joining an object, waking, enabling, disabling and being
 * destroyed. Flag changes go through BehaviourAccess::Settle, which compares what should run with
 * what does and calls OnEnable or OnDisable only on a difference. Callbacks may re-enter any of
 * this, so flags are set before the call and read again after it. The end of the file keeps the
 * table that finds behaviour classes by their short names.
 */
#include "engine/scene/behaviour.h"

#include "engine/core/type_name.h"
#include "engine/scene/access.h"
#include "engine/scene/world_data.h"

namespace Engine {

namespace {

// A failure in one behaviour never keeps the next one from its turn.
template <class Call>
void Guarded(const Behaviour& behaviour, const char* callback, Call call) {
    try {
        call();
    } catch (...) {
        // Catches whatever is thrown, not only standard exceptions, and reports it under a name
        // such as "SettingsOverlay::OnWake".
        ReportUnhandled(std::current_exception(), BehaviourAccess::ShortName(behaviour) + "::" + callback);
    }
}

}

Behaviour::Behaviour() = default;
Behaviour::~Behaviour() = default;

void Behaviour::SetEnabled(bool enabled) {
    if (!_isAlive || _isEnabled == enabled) return;
    _isEnabled = enabled;
    // Without an object only the flag is kept; Settle reads it once the behaviour has joined and
    // woken.
    if (!_object) return;
    _object->MarkLayoutDirty();
    BehaviourAccess::Settle(*this);
}

bool Behaviour::IsActiveAndEnabled() const {
    return _isAlive && _isEnabled && _object && _object->IsActive();
}

void Behaviour::Destroy() {
    // The mark makes a second request in the same frame do nothing, so the list holds the
    // behaviour once.
    if (!_isAlive || std::exchange(_isMarked, true)) return;
    Detail::CurrentWorld().MarkedBehaviours.push_back(this);
}

void Behaviour::DestroyNow() {
    if (!_isAlive) return;
    // Makes Settle see it as not running whatever its other flags say, so OnDisable comes before
    // OnDestroy and nothing can enable it again.
    _isEnding = true;
    BehaviourAccess::Settle(*this);
    BehaviourAccess::TellDestroyed(*this);
    // OnDisable or OnDestroy may have called DestroyNow themselves. That inner call has then done
    // the rest, and a second removal must not follow.
    if (!_isAlive) return;
    ObjectAccess::Remove(*_object, *this);
    BehaviourAccess::EndLives(std::array{this});
}

void Behaviour::OnStep() {
    // Reached only when the class has no OnStep of its own, or when its override calls this one.
    // Either way the loop stops calling this step, for this behaviour and for later ones of its
    // class.
    Detail::CurrentWorld().Loop.LeaveStep(*this, BehaviourLoop::Frame);
}
void Behaviour::OnLateStep() {
    Detail::CurrentWorld().Loop.LeaveStep(*this, BehaviourLoop::Late);
}
void Behaviour::OnPhysicsStep() {
    Detail::CurrentWorld().Loop.LeaveStep(*this, BehaviourLoop::Physics);
}

void Behaviour::BeginFlow() {
    MemoryUnit* unit = Detail::UnitOf(this);
    if (!unit) throw InvalidOperationException("A behaviour has no flows before it stands on an object.");
    // The hold taken below is given back by EndFlow, so the two calls must come in pairs.
    unit->Hold();
}
void Behaviour::EndFlow() {
    Detail::UnitOf(this)->Release();
}

// --- the engine's way in

const std::string& BehaviourAccess::ShortName(const Behaviour& behaviour) {
    static std::unordered_map<std::type_index, std::string> names;
    // Looked up by the dynamic type and filled at the first request. References into an
    // unordered_map stay valid when it grows, so the name can be returned by reference.
    std::string& name = names[typeid(behaviour)];
    if (name.empty()) name = ShortTypeName(typeid(behaviour));
    return name;
}

void BehaviourAccess::TriggerEnter(Behaviour& behaviour, Collider& other) {
    Guarded(behaviour, "OnTriggerEnter", [&] { behaviour.OnTriggerEnter(other); });
}
void BehaviourAccess::TriggerExit(Behaviour& behaviour, Collider& other) {
    Guarded(behaviour, "OnTriggerExit", [&] { behaviour.OnTriggerExit(other); });
}
void BehaviourAccess::CollisionEnter(Behaviour& behaviour, const Contact& contact) {
    Guarded(behaviour, "OnCollisionEnter", [&] { behaviour.OnCollisionEnter(contact); });
}
void BehaviourAccess::Pause(Behaviour& behaviour, bool isPaused) {
    Guarded(behaviour, "OnPause", [&] { behaviour.OnPause(isPaused); });
}
void BehaviourAccess::Focus(Behaviour& behaviour, bool hasFocus) {
    Guarded(behaviour, "OnFocus", [&] { behaviour.OnFocus(hasFocus); });
}
void BehaviourAccess::Quit(Behaviour& behaviour) {
    Guarded(behaviour, "OnQuit", [&] { behaviour.OnQuit(); });
}
void BehaviourAccess::Start(Behaviour& behaviour) {
    Guarded(behaviour, "OnStart", [&] { behaviour.OnStart(); });
}
void BehaviourAccess::Step(Behaviour& behaviour, int step) {
    switch (step) {
        case BehaviourLoop::Frame:
            return Guarded(behaviour, "OnStep", [&] { behaviour.OnStep(); });
        case BehaviourLoop::Late:
            return Guarded(behaviour, "OnLateStep", [&] { behaviour.OnLateStep(); });
        default:
            return Guarded(behaviour, "OnPhysicsStep", [&] { behaviour.OnPhysicsStep(); });
    }
}

void BehaviourAccess::Join(Behaviour& behaviour, SceneObject& object) {
    static std::uint64_t made = 0;
    behaviour._object = &object;
    // Counts from 1 across all objects. The loop sorts by this number, so steps follow the order
    // of joining.
    behaviour._order = ++made;
    MemoryAccess::Own(*Detail::UnitOf(&object), behaviour);
}

void BehaviourAccess::Wake(Behaviour& behaviour) {
    if (!behaviour._isAlive || behaviour._isAwake || behaviour._isEnding || !behaviour._object->IsActive()) return;
    // Set before the call, so that a Wake from inside OnWake finds it done. On an inactive object
    // the check above leaves it asleep for a later try.
    behaviour._isAwake = true;
    Guarded(behaviour, "OnWake", [&] { behaviour.OnWake(); });
}

void BehaviourAccess::Settle(Behaviour& behaviour) {
    const bool isRunning = behaviour._isAwake && !behaviour._isEnding && behaviour.IsActiveAndEnabled();
    if (isRunning == behaviour._isRunning) return;
    // Stored before the callbacks: if OnEnable disables the behaviour, the nested Settle sees it
    // as running and calls OnDisable at once.
    behaviour._isRunning = isRunning;
    if (isRunning) {
        // There is no counterpart on disabling; the loop drops it when it next comes past.
        Detail::CurrentWorld().Loop.Add(behaviour);
        Guarded(behaviour, "OnEnable", [&] { behaviour.OnEnable(); });
    } else {
        // First, because OnDisable may enable it again.
        behaviour._enabledLife.Clear();
        Guarded(behaviour, "OnDisable", [&] { behaviour.OnDisable(); });
    }
}

void BehaviourAccess::TellDestroyed(Behaviour& behaviour) {
    // One that never woke hears no OnDestroy, and one that did hears it once. With _isAwake now
    // false, the Settle below can only disable.
    if (!std::exchange(behaviour._isAwake, false)) return;
    behaviour._isEnding = true;
    Settle(behaviour);
    Guarded(behaviour, "OnDestroy", [&] { behaviour.OnDestroy(); });
}

void BehaviourAccess::EndLives(std::span<Behaviour* const> behaviours) {
    std::vector<Behaviour*> ending;
    // All are marked dead before any cleanup runs, so what ends here finds the whole group gone.
    // The exchange also drops duplicates and those that ended earlier.
    for (Behaviour* behaviour : behaviours)
        if (std::exchange(behaviour->_isAlive, false)) ending.push_back(behaviour);
    for (Behaviour* behaviour : ending) {
        behaviour->_isRunning = false;
        // Takes the list out first, so that a routine that changes _routines while it stops
        // doesn't disturb the iteration.
        for (const RoutineHandle& routine : std::exchange(behaviour->_routines, {}))
            routine.Stop();
        behaviour->_enabledLife.End();
        behaviour->_life.End();
    }
    // Only after the whole group has been cleaned up does any of them let go of its memory unit.
    for (Behaviour* behaviour : ending)
        Detail::UnitOf(behaviour)->Release();
}

// --- classes by name

namespace {
std::unordered_map<std::string_view, BehaviourClass*>& Classes() {
    // Made at first use, because BEHAVIOUR registers during static initialisation, where the order
    // between source files is not fixed.
    static std::unordered_map<std::string_view, BehaviourClass*> classes;
    return classes;
}
}

const BehaviourClass* FindBehaviourClass(std::string_view shortName) {
    const auto found = Classes().find(shortName);
    if (found == Classes().end()) return nullptr;
    // A null Type marks a short name that two different classes share. It fails here, when
    // somebody asks for it, and not at registration.
    if (!found->second->Type)
        throw InvalidOperationException("Two behaviours are called " + std::string(shortName) + ".");
    return found->second;
}

bool Detail::RegisterBehaviour(const std::type_info& type, std::unique_ptr<Behaviour> (*create)()) {
    // Classes live as long as the program.
    static std::deque<BehaviourClass> all;
    // A deque doesn't move its elements when it grows at the end. The map depends on that: its
    // keys are views of ShortName and its values point to the entries.
    BehaviourClass& added = all.emplace_back(ShortTypeName(type), &type, create);
    const auto [place, isNew] = Classes().try_emplace(added.ShortName, &added);
    // A::Door and B::Door both shorten to Door: the second finds the first one's entry and clears
    // its Type. A third leaves it cleared.
    if (!isNew && place->second->Type && *place->second->Type != type) place->second->Type = nullptr;
    return true;
}

}
