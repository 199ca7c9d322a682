#pragma once

#include "engine/scene/behaviour.h"

namespace Engine {

// Bends a limb of two bones, such as thigh and shin, so that its end reaches a point. The bones point along their
// children: root to middle, middle to end. The middle joint bends towards the hint.
void ReachWithTwoBones(SceneObject& root, SceneObject& middle, SceneObject& end, Vector3 target, Vector3 hint);

// Does so in every late step, so that it sees where clips and routines have put the target.
class TwoBoneReach final : public Behaviour {
public:
    FIELD(SceneObject, _root);
    FIELD(SceneObject, _middle);
    FIELD(SceneObject, _end);
    FIELD(SceneObject, _target);
    // Without a hint, the joint stays on the side to which it bends in the template.
    OPTIONAL_FIELD(SceneObject, _hint);

protected:
    void OnWake() override;
    void OnLateStep() override;

private:
    Vector3 _restHint;  // from the root, in the space of the root's parent
};

}
