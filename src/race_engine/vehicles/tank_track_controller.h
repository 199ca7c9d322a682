#pragma once

#include "engine/motion/curve.h"
#include "engine/scene/object.h"

namespace Tumble {

// One track: its links run around the sprockets, and it lies on the ground between two points. It looks backwards.
class TankTrackController final : public Engine::Behaviour {
public:
    void Initialize();
    void ExternalFixedUpdate(float step);  // the way since the last time
    void Buff();
    void Debuff();
    void UpdateTrackScale(float scaleRatio);

private:
    void OnWake() override { CachePoints(); }
    void OnPhysicsStep() override { _lastWay = std::exchange(_way, 0.0f); }
    void OnLateStep() override;
    void CachePoints();  // where each link rests
    void UpdateTrack(float ratio);
    void PlaceTrackOnGround();

    LIST_FIELD(Engine::SceneObject, tracks);  // the links, in order around the track; they run against it
    // Links for each unit of way. Negative: the links run against their order, and the ratio wraps only below 0.
    VALUE(float, speedMult, -2.0f);
    FIELD(Engine::SceneObject, wheelFwd);
    FIELD(Engine::SceneObject, wheelBwd);
    FIELD(Engine::SceneObject, trackScaler);
    VALUE(Engine::Curve, trackScaleCurve, Engine::Curve::Linear());
    VALUE(Engine::Vector3, tracksMaxScale, Engine::Vector3::One());
    FIELD(Engine::SceneObject, groundPointBuffFwd);
    FIELD(Engine::SceneObject, groundPointBuffBwd);
    FIELD(Engine::SceneObject, groundPointDebuffFwd);
    FIELD(Engine::SceneObject, groundPointDebuffBwd);

    std::vector<Engine::Vector3> _tracksLocalPoss;
    std::vector<Engine::Quaternion> _tracksLocalRots;
    float _trackRatio = 0.0f;  // how far each link has come to the next one's place
    float _way = 0.0f;         // of that in this step
    float _lastWay = 0.0f;     // in the one that is seen; none once the tank stands
    Engine::Vector3 _tracksDefaultScale = Engine::Vector3::One();
    Engine::SceneObject* _groundPointFwd = nullptr;  // null until the car has taken one of its forms
    Engine::SceneObject* _groundPointBwd = nullptr;
};

}
