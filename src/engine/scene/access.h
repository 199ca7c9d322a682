#pragma once

#include "engine/scene/world.h"

// The engine's own way into objects, behaviours and the world, for its systems. The game has no business here.
namespace Engine {

struct BehaviourAccess {
    // What a collider's object hears; a failure is reported and the caller goes on.
    static void TriggerEnter(Behaviour& behaviour, Collider& other);
    static void TriggerExit(Behaviour& behaviour, Collider& other);
    static void CollisionEnter(Behaviour& behaviour, const Contact& contact);
    // Whether it is enabled on an active object and has been told so.
    static bool IsRunning(const Behaviour& behaviour) { return behaviour._isRunning; }
    // Rises with each behaviour that is made.
    static std::uint64_t Order(const Behaviour& behaviour) { return behaviour._order; }
};

}
