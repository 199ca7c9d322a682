#pragma once

#include "engine/motion/animated.h"
#include "engine/motion/clip.h"

namespace Engine {

class AnimatorRun;

// Moves between the states of a controller when game code says so:
//
//   <Animator controller="ui/Button"/>          _animator->SetTrigger("Pressed");
//
// Animators of screens run on unscaled time, others on game time. One that has come to rest leaves its values to
// whoever else moves them. State and switches are kept while it is switched off.
class Animator final : public Animated {
public:
    Animator();
    ~Animator() override;

    const ControllerRef& Controller() const { return _controller; }
    // Begins with its first state. None stops everything where it stands.
    void SetController(ControllerRef controller);

    // A trigger waits for the first way that asks for it and is used up by it.
    void SetTrigger(std::string_view trigger);
    void ResetTrigger(std::string_view trigger);
    void SetBool(std::string_view name, bool value);
    bool GetBool(std::string_view name) const;

    // At once, without a fade; 0 is the start of the state's clip and 1 its end.
    void Play(std::string_view state, float normalizedTime = 0.0f);
    // As if it had just got its controller.
    void Restart();
    std::string_view State() const;  // where it is or is going; empty without a controller

protected:
    void OnWake() override;
    void Animate() override;

private:
    VALUE(ControllerRef, _controller);
    std::shared_ptr<AnimatorRun> _run;
};

}
