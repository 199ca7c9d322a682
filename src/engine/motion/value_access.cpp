/*
 * Gives motion a pair of functions for each property of a SceneObject, one that reads it into
 * plain floats and one that writes it from them. Callers hand over an untyped target and a buffer
 * with room for as many floats as Components says.
 */
#include "engine/motion/value_access.h"

namespace Engine::Detail {

namespace {

// The cast is unchecked: the pointer must have been a SceneObject* when it became void*.
SceneObject& ObjectOf(void* target) {
    return *static_cast<SceneObject*>(target);
}
void Store(Vector2 from, float* values) {
    values[0] = from.X;
    values[1] = from.Y;
}
void Store(Vector3 from, float* values) {
    values[0] = from.X;
    values[1] = from.Y;
    values[2] = from.Z;
}
Vector2 Load2(const float* values) {
    return {values[0], values[1]};
}
Vector3 Load3(const float* values) {
    return {values[0], values[1], values[2]};
}

}

const ValueAccess PlaceValues::WorldPosition{
    3, [](void* target, float* values) { Store(ObjectOf(target).Position(), values); },
    [](void* target, const float* values) { ObjectOf(target).SetPosition(Load3(values)); }};
const ValueAccess PlaceValues::Position{
    3, [](void* target, float* values) { Store(ObjectOf(target).LocalPosition(), values); },
    [](void* target, const float* values) { ObjectOf(target).SetLocalPosition(Load3(values)); }};
const ValueAccess PlaceValues::Offset{
    2, [](void* target, float* values) { Store(ObjectOf(target).AnchoredPosition(), values); },
    [](void* target, const float* values) { ObjectOf(target).SetAnchoredPosition(Load2(values)); }};
// Read back from the rotation, which doesn't count turns: after writing 370 degrees about one
// axis, the object stands as at 10.
const ValueAccess PlaceValues::Angles{
    3, [](void* target, float* values) { Store(ObjectOf(target).LocalRotation().EulerAngles(), values); },
    [](void* target, const float* values) { ObjectOf(target).SetLocalAngles(Load3(values)); }};
// Both directions keep the order X, Y, Z, W. The four numbers are handed on as they come, without
// being normalized here.
const ValueAccess PlaceValues::Rotation{
    4,
    [](void* target, float* values) {
        const Quaternion rotation = ObjectOf(target).LocalRotation();
        values[0] = rotation.X;
        values[1] = rotation.Y;
        values[2] = rotation.Z;
        values[3] = rotation.W;
    },
    [](void* target, const float* values) {
        ObjectOf(target).SetLocalRotation({values[0], values[1], values[2], values[3]});
    }};
const ValueAccess PlaceValues::Scale{
    3, [](void* target, float* values) { Store(ObjectOf(target).LocalScale(), values); },
    [](void* target, const float* values) { ObjectOf(target).SetLocalScale(Load3(values)); }};
const ValueAccess PlaceValues::Size{2, [](void* target, float* values) { Store(ObjectOf(target).Size(), values); },
                                    [](void* target, const float* values) { ObjectOf(target).SetSize(Load2(values)); }};
// A write of 0.49 switches off and one of 0.5 on. Reading gives just 0 or 1, so a 0.7 that was
// written comes back as 1.
const ValueAccess PlaceValues::Active{
    1, [](void* target, float* values) { values[0] = ObjectOf(target).ActiveSelf() ? 1.0f : 0.0f; },
    [](void* target, const float* values) { ObjectOf(target).SetActive(values[0] >= 0.5f); }};

}
