/*
 * Poses a limb of two bones directly, without iterating: the lengths of the bones and the distance
 * to the target form a triangle, whose corner is the new place of the joint. The root is turned to
 * bring the joint there, then the middle to bring the end to its goal. The behaviour remembers on
 * waking which side the joint bends to, and uses that in each late step unless it has a hint.
 */
#include "engine/motion/inverse_kinematics.h"

namespace Engine {

BEHAVIOUR(TwoBoneReach)

void ReachWithTwoBones(SceneObject& root, SceneObject& middle, SceneObject& end, Vector3 target, Vector3 hint) {
    const Vector3 start = root.Position();
    const float upper = Distance(start, middle.Position());
    const float lower = Distance(middle.Position(), end.Position());
    const Vector3 way = target - start;
    if (upper < 1e-5f || lower < 1e-5f || way.Length() < 1e-5f) return;
    // A limb neither stretches nor folds up completely.
    const float reach = Clamp(way.Length(), std::fabs(upper - lower) + 1e-4f, upper + lower - 1e-4f);
    const Vector3 forward = way.Normalized();
    // A hint in line with the limb leaves no side, so the present bend is tried next, then up.
    // Right is left for a limb that points straight up or down.
    Vector3 side = ProjectOnPlane(hint - start, forward).Normalized();
    if (side == Vector3()) side = ProjectOnPlane(middle.Position() - start, forward).Normalized();
    if (side == Vector3()) side = ProjectOnPlane(Vector3::Up(), forward).Normalized();
    if (side == Vector3()) side = ProjectOnPlane(Vector3::Right(), forward).Normalized();
    // Where the joint lies along the way and beside it, by the three lengths.
    const float along = (upper * upper - lower * lower + reach * reach) / (2.0f * reach);
    // Bones of 3 and 4 with a reach of 5 give along = 18 / 10 = 1.8 and beside = 2.4. The maximum
    // keeps a rounding error from making the root's argument negative.
    const float beside = std::sqrt(std::max(upper * upper - along * along, 0.0f));
    const Vector3 joint = start + forward * along + side * beside;
    root.SetRotation(Quaternion::FromTo(middle.Position() - start, joint - start) * root.Rotation());
    // Uses the clamped reach, as the target itself may be too far or too near. The positions below
    // are read anew because turning the root has moved them.
    const Vector3 goal = start + forward * reach;
    middle.SetRotation(Quaternion::FromTo(end.Position() - middle.Position(), goal - middle.Position()) *
                       middle.Rotation());
}

void TwoBoneReach::OnWake() {
    const Vector3 joint = _middle->Position();
    const Vector3 way = _end->Position() - _root->Position();
    // Far out, so that the side stays the same wherever the target goes.
    const Vector3 bend = ProjectOnPlane(joint - _root->Position(), way).Normalized();
    const Vector3 hint = joint + bend * (way.Length() * 10.0f);
    // Kept in the parent's space, so that it follows the body but not the root's own turning,
    // which each reach changes.
    _restHint = _root->Parent() ? _root->Parent()->PointToLocal(hint) : hint;
}

void TwoBoneReach::OnLateStep() {
    if (!_root || !_middle || !_end || !_target) return;
    const Vector3 rest = _root->Parent() ? _root->Parent()->PointToWorld(_restHint) : _restHint;
    ReachWithTwoBones(*_root, *_middle, *_end, _target->Position(), _hint ? _hint->Position() : rest);
}

}
