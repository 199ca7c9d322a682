/*
 * Lays the shadow on the ground under its parent, the car, in every late step, and in races also
 * fades and scales it by how far the body has risen. Initialize records the resting look that the
 * later steps are measured against, and until then nothing moves. InWater and OutWater choose
 * colour and visibility through SetBase, and the next late step brings the colour to the material.
 */
#include "race_engine/car/car_shadow_controller.h"

#include "engine/physics/physics.h"

namespace Tumble {

BEHAVIOUR(CarShadowController)

using namespace Engine;

namespace {
constexpr float RayHeight = 0.5f;
constexpr float RayLength = 2.5f;
constexpr LayerMask Surfaces = MaskOf(Layer::Road, Layer::Ground);
}

CarShadowController::CarShadowController() = default;
CarShadowController::~CarShadowController() = default;

void CarShadowController::Initialize(ResourceType resourceType) {
    _resourceType = resourceType;
    _isInitialized = true;
    // Read here because OnLateStep overwrites both alpha and scale; computing from the live values
    // would add up the change step by step.
    _shadowBaseAlpha = shadow_MR->OwnMaterial().GetColor("_Color").A;
    _shadowBaseScale = shadowScale_Tr->LocalScale();
    if (shadowDistance_Tr) _shadowBaseDist = Distance(shadowScale_Tr->Position(), shadowDistance_Tr->Position());
    if (resourceType != ResourceType::Core) Object().SetLayerOfTree(Layer::UiModel);
    OutWater();
}

void CarShadowController::SetBase(Color color, bool inWater, bool isShown) {
    _baseColor = color;
    _inWater = inWater;
    // Forgetting the last difference forces a new colour to be written even when the body has not
    // moved since.
    _prevShadowDistDiff.reset();
    shadow_MR->SetEnabled(isShown);
}
void CarShadowController::InWater() {
    SetBase(waterColor, true, _isEnabledOnWater);
}
void CarShadowController::OutWater() {
    SetBase(Color::Black(), false, _isEnabledOnGround);
}

void CarShadowController::OnLateStep() {
    if (!_isInitialized) return;
    FollowGround();
    if (_resourceType != ResourceType::Core || !shadowDistance_Tr) return;
    // Zero at rest. With a resting distance of 0.5 and the body now 0.8 above, it is 0.3: an alpha
    // of 0.6 becomes 0.3 and the scale grows by 1.3. A body pressed below rest gives a negative
    // value, hence a smaller, darker spot. In water the alpha stays 1.
    const float distance =
        std::max(0.0f, shadowDistance_Tr->Position().Y - shadowScale_Tr->Position().Y) - _shadowBaseDist;
    if (_prevShadowDistDiff == distance) return;
    _prevShadowDistDiff = distance;
    shadow_MR->OwnMaterial().SetColor("_Color",
                                      _baseColor.WithAlpha(_inWater ? 1.0f : Clamp01(_shadowBaseAlpha - distance)));
    shadowScale_Tr->SetLocalScale(_shadowBaseScale * (distance + 1.0f));
}

void CarShadowController::FollowGround() {
    const SceneObject& car = *Object().Parent();
    // The ray starts 0.5 above the car's origin, so a road level with the origin is still hit, and
    // it reaches 2.0 below it.
    const auto ground = Physics::Raycast(car.Position() + car.Up() * RayHeight, -car.Up(), RayLength, Surfaces);
    Object().SetPosition(ground ? ground->Point : car.Position());
    // The cross product gives a forward direction lying in the ground's plane, so the shadow tilts
    // with the slope yet keeps the car's heading.
    Object().SetRotation(ground ? Quaternion::LookRotation(Cross(car.Right(), ground->Normal), ground->Normal)
                                : car.Rotation());
}

}
