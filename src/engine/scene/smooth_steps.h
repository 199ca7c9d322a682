#pragma once

#include <deque>

#include "engine/scene/behaviour.h"

namespace Engine {

// For what physics steps move, so that it glides at any frame rate: from the late steps to the end of the frame it
// stands where it was between the last two steps. Its place belongs to physics steps alone; the rest of its object is
// free. Don't put it on a rigidbody, but on what is seen of it, below.
class SmoothSteps final : public Behaviour {
public:
    // Right after it was put somewhere else, so that it doesn't glide there.
    void Jump();
    // It is about to stop dead, so many seconds after the last step: it is seen to brake before that, and comes to rest
    // in the same place a moment later. Say so anew in each frame, and once it has stopped, 0.
    void ComeToRest(float seconds);
    // For what each step puts beside the other one: it falls behind with it when that comes to rest.
    void StayWith(SmoothSteps& other) { _leader = other; }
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
    void Brake();
    void Show();
    void Restore();
    float StepsBehind() const;  // the last one
    Place Seen(float stepsBehind) const;

    std::deque<Place> _way;  // in the world after each step that is still to be seen, the last one first
    Place _own;              // relative to the parent, as the last step has left it
    bool _isShown = false;
    Handle<SmoothSteps> _leader;
    Vector3 _lag;        // because it is late
    float _late = 0.0f;  // seconds
    float _left = 0.0f;  // until it comes to rest, at the pace of the steps
    float _pace = 1.0f;  // as a share of theirs
};

}
