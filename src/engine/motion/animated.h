#pragma once

#include "engine/scene/behaviour.h"

namespace Engine {

// A behaviour that moves things between the frame steps and the late steps, together with tweens and routines.
class Animated : public Behaviour {
protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void Animate() = 0;

private:
    friend class AnimationSystem;
};

}
