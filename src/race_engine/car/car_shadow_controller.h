#pragma once

#include "engine/stage/mesh_renderer.h"
#include "race_engine/car/car_object.h"

namespace Tumble {

// The dark spot on the ground below a car. It fades and grows as the body rises, and takes the water's colour there.
class CarShadowController final : public Engine::Behaviour {
public:
    CarShadowController();
    ~CarShadowController() override;
    void Initialize(ResourceType resourceType);
    void InWater();
    void OutWater();

private:
    void OnLateStep() override;
    void FollowGround();
    void SetBase(Engine::Color color, bool inWater, bool isShown);

    FIELD(Engine::MeshRenderer, shadow_MR);
    FIELD(Engine::SceneObject, shadowScale_Tr);              // carries it
    OPTIONAL_FIELD(Engine::SceneObject, shadowDistance_Tr);  // on the body
    VALUE(Engine::Color, waterColor, Engine::Color::Hex(0x2E86B4FF));
    VALUE(bool, _isEnabledOnGround, true);
    VALUE(bool, _isEnabledOnWater, true);

    ResourceType _resourceType = ResourceType::Core;
    bool _isInitialized = false;
    bool _inWater = false;
    Engine::Color _baseColor = Engine::Color::Black();
    float _shadowBaseAlpha = 1.0f;
    float _shadowBaseDist = 0.0f;
    Engine::Vector3 _shadowBaseScale = Engine::Vector3::One();
    std::optional<float> _prevShadowDistDiff;
};

}
