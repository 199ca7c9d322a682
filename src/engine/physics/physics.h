#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

// Questions to the physical world. They see everything as it stands at this moment, also what was built or moved
// earlier in the same frame. Triggers are left out unless asked for.
namespace Engine {

struct RayHit {
    Engine::Collider* Collider = nullptr;
    Vector3 Point;
    Vector3 Normal;
    float Distance = 0.0f;
};

enum class Triggers { Ignore, Include };

class Physics {
public:
    static constexpr LayerMask AllLayers = ~LayerMask(0);

    // The nearest hit. The direction needs no particular length; a collider around the origin isn't hit.
    static std::optional<RayHit> Raycast(Vector3 origin, Vector3 direction,
                                         float maxDistance = std::numeric_limits<float>::infinity(),
                                         LayerMask layers = AllLayers, Triggers triggers = Triggers::Ignore);
    static std::optional<RayHit> Raycast(const Ray& ray, float maxDistance = std::numeric_limits<float>::infinity(),
                                         LayerMask layers = AllLayers, Triggers triggers = Triggers::Ignore) {
        return Raycast(ray.Origin, ray.Direction, maxDistance, layers, triggers);
    }
    // In the order in which the colliders were made.
    static std::vector<Collider*> OverlapSphere(Vector3 center, float radius, LayerMask layers = AllLayers,
                                                Triggers triggers = Triggers::Ignore);
    static std::vector<Collider*> OverlapBox(Vector3 center, Vector3 size, const Quaternion& rotation = {},
                                             LayerMask layers = AllLayers, Triggers triggers = Triggers::Ignore);

    static Vector3 Gravity();
    static void SetGravity(Vector3 gravity);
    // Of bodies that don't say their own: 10 units a second at first.
    static void SetDefaultDepenetrationSpeed(float speed);

    // Whether two layers touch and trigger each other. All do at first, but for the layers of screens, which only rays
    // see.
    static bool DoLayersMeet(Layer a, Layer b);
    static void SetLayersMeet(Layer a, Layer b, bool meet);
};

}
