/*
 * Opens a chest by releasing its lid and throwing copies of a gem template out of it. The
 * behaviour switches itself off on waking, and OpenChest switches it on for the extra pull on the
 * gems. Each call of OpenChest adds another set of gems to the same list, which Gems() exposes.
 */
#include "race_engine/runner/finish_chest_behaviour.h"

#include "engine/core/random.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(FinishChestBehaviour)

using namespace Engine;

namespace {
float RandomSign() {
    return SharedRandom::Between(0, 2) == 0 ? -1.0f : 1.0f;
}
// Draws the axes separately, so the result can lie anywhere in the box and not just on its
// diagonal.
Vector3 Between(Vector3 min, Vector3 max) {
    return {SharedRandom::Between(min.X, max.X), SharedRandom::Between(min.Y, max.Y),
            SharedRandom::Between(min.Z, max.Z)};
}
}

FinishChestBehaviour::FinishChestBehaviour() = default;
FinishChestBehaviour::~FinishChestBehaviour() = default;

void FinishChestBehaviour::OpenChest() {
    // The lid must stop being kinematic first, so that the speeds below can carry it.
    _chestCoverRb->SetKinematic(false);
    _chestCoverRb->SetVelocity(Object().Rotation() * _chestOpenForce);
    _chestCoverRb->SetAngularVelocity(Object().Rotation() * _chestOpenTorque);
    CreateGems();
    SetEnabled(true);
}

void FinishChestBehaviour::CreateGems() {
    for (int i = 0; i < _gemsCount; ++i) {
        const Ref<Rigidbody> gem = _gemRb.Copy(&Object());
        gem->Object().SetRotation(Quaternion::Euler(SharedRandom::InUnitSphere()));
        gem->Object().SetLocalPosition(Between(_minInstPoint->LocalPosition(), _maxInstPoint->LocalPosition()));
        const Vector3 force = Between(_minGemForce, _maxGemForce);
        // Only X and Z change sign: by default X is 0.2 to 1 either way, never nearly zero, while
        // Y stays at 3 to 5 upwards.
        gem->SetVelocity({force.X * RandomSign(), force.Y, force.Z * RandomSign()});
        gem->SetAngularVelocity(SharedRandom::InUnitSphere() * _gemTorque);
        _gemsRbs.push_back(gem);
    }
}

void FinishChestBehaviour::OnPhysicsStep() {
    // The mass as a factor makes light and heavy gems gain the same speed.
    for (const Ref<Rigidbody>& gem : _gemsRbs)
        gem->AddForce(-Vector3::Up() * (_gemAddGravity * Time::PhysicsStep() * gem->Mass()));
}

}
