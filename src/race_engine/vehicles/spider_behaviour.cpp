/*
 * Gives a car legs in two ways, chosen by the place it is shown in. In a race the IK legs do the
 * walking and the body rocks with the way covered; elsewhere two simpler leg controllers take
 * over, and the whole object grows from nothing with the buff ratio. The place set at
 * initialization decides which set of legs later calls reach.
 */
#include "race_engine/vehicles/spider_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(SpiderBehaviour)

using namespace Engine;

namespace {
constexpr float UprightInterpolation = 5.0f;  // a second
}

void SpiderBehaviour::InitializeBehaviour(CarUsePlace place) {
    _carUsePlace = place;
    if (place == CarUsePlace::Core) {
        for (IKArachnoidLeg* leg : legs)
            leg->Initialize(Provider(), legs.All());
        metaLegsLeft->SetEnabled(false);
        metaLegsRight->SetEnabled(false);
        return;
    }
    // The scale must be read and the legs set up before the object shrinks to zero below. Zero
    // also matches the starting _buffRatio, so a first update with 0 has nothing to do.
    _defaultScale = Object().LocalScale();
    metaLegsLeft->Initialize();
    metaLegsRight->Initialize();
    for (IKArachnoidLeg* leg : legs)
        leg->SetEnabled(false);
    Object().SetLocalScale({});
}

bool SpiderBehaviour::IsWalking() const {
    const auto inAir = std::ranges::count_if(legs, &IKArachnoidLeg::IsInAir);
    // At least half the legs must be off the air: of 8, up to 4 may be in it; of 5, only 2, as the
    // division rounds down.
    return _isBuffActive && std::size_t(inAir) <= legs.size() / 2;
}

void SpiderBehaviour::ExternalFixedUpdate(float speed, float) {
    const float seconds = Time::PhysicsStep();
    if (IsWalking()) {
        // At speed 10 and a step of 0.02 seconds the tilt moves by 0.1 * 10 * 0.02 = 0.02, so a
        // swing from -1 to 1 takes about 100 steps. MoveTowards stops right on the target, which
        // lets the next line see the end and turn round.
        _bodyTiltCoef = MoveTowards(_bodyTiltCoef, _isTiltRight ? 1.0f : -1.0f, _speedCoef * speed * seconds);
        if (std::fabs(_bodyTiltCoef) >= 1.0f) _isTiltRight = !_isTiltRight;
    } else {
        // Takes off a share of what is left: with steps of 0.02 seconds a tenth, so 0.5 becomes
        // 0.45. The body settles softly instead of snapping upright.
        _bodyTiltCoef = Lerp(_bodyTiltCoef, 0.0f, seconds * UprightInterpolation);
    }
    _carBody->SetLocalRotation(
        Quaternion::AngleAxis(Clamp(_bodyTiltCoef, -1.0f, 1.0f) * _maxAngle, Vector3::Forward()));
}

void SpiderBehaviour::Buff(bool) {
    _isBuffActive = true;
    _bodyTiltCoef = 0.0f;
    _isTiltRight = true;
    if (_carUsePlace == CarUsePlace::Core) {
        for (IKArachnoidLeg* leg : legs)
            leg->Buff();
    } else {
        metaLegsLeft->Reset();
        metaLegsRight->Reset();
    }
}

void SpiderBehaviour::Debuff() {
    _isBuffActive = false;
    if (_carUsePlace != CarUsePlace::Core) return;
    for (IKArachnoidLeg* leg : legs)
        leg->Debuff();
}

void SpiderBehaviour::UpdateBuffBehaviour(float buffRatio) {
    if (_carUsePlace == CarUsePlace::Core) {
        for (IKArachnoidLeg* leg : legs)
            leg->UpdateBuff(buffRatio);
        return;
    }
    // Gathering plants the feet anew, so it is done only when the ratio has changed; otherwise a
    // steady ratio would keep pulling the legs back from their steps.
    if (std::exchange(_buffRatio, buffRatio) == buffRatio) return;
    Object().SetLocalScale(Lerp({}, _defaultScale, buffRatio));
    metaLegsLeft->Gather();
    metaLegsRight->Gather();
}

}
