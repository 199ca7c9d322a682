#pragma once

#include "framework/haptic_service.h"

// What this game feels like, beside the general clips.
namespace Tavren::Services {

struct CarCollisionClip final : Lumo::BaseHapticClip {
    CarCollisionClip() : BaseHapticClip("car-collision-default", 0) {}
};
struct PropsCollisionClip final : Lumo::BaseHapticClip {
    PropsCollisionClip() : BaseHapticClip("props-collision-default", 0) {}
};
struct NitroActiveClip final : Lumo::BaseHapticClip {
    NitroActiveClip() : BaseHapticClip("nitro-active-default", 0) {}
};
// A number that counts.
struct ReCountClip final : Lumo::BaseHapticClip {
    ReCountClip() : BaseHapticClip("re-count-default", 0) {}
};

}
