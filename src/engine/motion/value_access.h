#pragma once

#include "engine/scene/object.h"

// How motion reads and writes whatever it moves: up to four numbers of something whose type only the access knows.
namespace Engine::Detail {

struct ValueAccess {
    int Components;
    void (*Read)(void* target, float* values);
    void (*Write)(void* target, const float* values);
};

// Of a SceneObject.
namespace PlaceValues {
extern const ValueAccess WorldPosition;
extern const ValueAccess Position;  // local, as all below
extern const ValueAccess Offset;    // the anchored position
extern const ValueAccess Angles;    // degrees
extern const ValueAccess Rotation;  // as a quaternion
extern const ValueAccess Scale;
extern const ValueAccess Size;
extern const ValueAccess Active;  // from a half on
}

}
