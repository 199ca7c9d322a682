#pragma once

#include "engine/physics/rigidbody.h"

namespace Tumble {

// A chest that bursts open: the lid flies off and gems come out.
class FinishChestBehaviour final : public Engine::Behaviour {
public:
    FinishChestBehaviour();
    ~FinishChestBehaviour() override;
    void OpenChest();
    const std::vector<Engine::Ref<Engine::Rigidbody>>& Gems() const { return _gemsRbs; }

private:
    void OnWake() override { SetEnabled(false); }
    void OnPhysicsStep() override;
    void CreateGems();

    FIELD(Engine::Rigidbody, _chestCoverRb);               // kinematic until then
    VALUE(Engine::Vector3, _chestOpenForce, {0, 5, 0});    // the lid's speed
    VALUE(Engine::Vector3, _chestOpenTorque, {-6, 0, 0});  // and spin, radians a second
    TEMPLATE_FIELD(Engine::Rigidbody, _gemRb);
    VALUE(int, _gemsCount, 20);
    FIELD(Engine::SceneObject, _minInstPoint);  // corners of the box in which they appear
    FIELD(Engine::SceneObject, _maxInstPoint);
    VALUE(Engine::Vector3, _minGemForce, {0.2f, 3, 0.2f});  // their speed; sideways and ahead it goes either way
    VALUE(Engine::Vector3, _maxGemForce, {1, 5, 1});
    VALUE(float, _gemTorque, 10.0f);
    VALUE(float, _gemAddGravity, 0.0f);
    std::vector<Engine::Ref<Engine::Rigidbody>> _gemsRbs;
};

}
