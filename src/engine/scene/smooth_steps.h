#pragma once

#include "engine/scene/behaviour.h"

namespace Engine {

// For what physics steps move, so that it glides at any frame rate: from the late steps to the end of the frame it
// stands where it was between the last two steps. Its place belongs to physics steps alone; the rest of its object is
// free. Don't put it on a rigidbody, but on what is seen of it, below.
class SmoothSteps final : public Behaviour {
public:
    // Right after it was put somewhere else, so that it doesn't glide there.
    void Jump();
    // Where this frame stands between the last two steps, from 0 to 1: for what moves on such an object.
    static float Share();

private:
    friend class SmoothStepsSystem;
    struct Place {
        Vector3 Position;
        Quaternion Rotation;
    };
    void OnEnable() override;
    void OnDisable() override;
    void Record();  // after a step
    void Show(float share);
    void Restore();

    Place _before;  // in the world
    Place _after;
    Place _own;  // relative to the parent, as the last step has left it
    bool _hasStep = false;
    bool _isShown = false;
};

}
