/*
 * Bends and scales a duck's head and body after three springs, and poses its transformation by the
 * buff ratio. InitializeBehaviour has to run first, since it creates the springs; from then on
 * ExternalFixedUpdate moves them and hands their positions to NodHead and SquashBody.
 */
#include "race_engine/vehicles/duck_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(SpringTarget)
BEHAVIOUR(DuckBehaviour)

using namespace Engine;

namespace {
constexpr std::string_view TransformationClip = "DuckTransformation";
}

void DuckBehaviour::InitializeBehaviour(CarUsePlace place) {
    _carUsePlace = place;
    // At speed 0 the clip never advances by itself, so it shows whatever time UpdateBuffBehaviour
    // sets.
    transformAnim->Clip(TransformationClip).SetSpeed(0.0f);
    _headSpring.emplace(_virtualSpringForHeadParameters->Parameters());
    _bodyVerticalSpring.emplace(_virtualSpringForBodyVerticalParameters->Parameters());
    _bodyHorizontalSpring.emplace(_virtualSpringForBodyHorizontalParameters->Parameters());
    _wingsAnimation->Stop();
}

void DuckBehaviour::ExternalFixedUpdate(float, float) {
    if (_carUsePlace != CarUsePlace::Core || !_headSpring) return;
    const float seconds = Time::PhysicsStep();
    _headSpring->Move(seconds);
    _bodyVerticalSpring->Move(seconds);
    _bodyHorizontalSpring->Move(seconds);
    NodHead();
    SquashBody();
}

void DuckBehaviour::NodHead() {
    const Vector3 way = _headSpring->Position - _headPivot->Position();
    // Turned into the parent's space, because the rotation set below is relative to the parent.
    const Vector3 direction = (_headPivot->Parent()->Rotation().Inverse() * way).Normalized();
    _headPivot->SetLocalRotation(Quaternion::FromTo(Vector3::Up(), direction));
}

void DuckBehaviour::SquashBody() {
    const Matrix4 toLocal = _body->Parent()->ToWorld().Inverse();
    const float side = toLocal.Direction(_bodyHorizontalSpring->Position - _body->Position()).X;
    const float lift = _bodyVerticalSpring->Position.Y - _body->Position().Y;
    const float stretch = side * _sensivityCoefHorizontal + lift * _sensivityCoefVertical;
    // With the default values, a stretch of 0.5 gives a height of 1.1, and -0.5 gives 0.9, halfway
    // from 1 to 0.8. At 0 both branches give scale 1, so the body doesn't jump between them.
    _body->SetLocalScale(stretch < 0.0f ? Lerp(_scaleDown.Get(), Vector3::One(), stretch + 1.0f)
                                        : Lerp(Vector3::One(), _scaleUp.Get(), stretch));
}

void DuckBehaviour::Buff(bool) {
    if (_isPlayWingsAnimation) _wingsAnimation->Play();
}

void DuckBehaviour::Debuff() {
    _wingsAnimation->Stop();
}

void DuckBehaviour::UpdateBuffBehaviour(float buffRatio) {
    transformAnim->Clip(TransformationClip).SetTime(buffRatio);
    transformAnim->Play(TransformationClip);
}

}
