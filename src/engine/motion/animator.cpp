/*
 * Passes what game code says to an AnimatorRun, which holds the state, switches and triggers and
 * does the moving. SetController makes a fresh run, so all of that begins anew; without a
 * controller there is no run, and the calls do nothing.
 */
#include "engine/motion/animator.h"

#include <algorithm>

#include "engine/core/error.h"
#include "engine/motion/animator_run.h"
#include "engine/scene/world.h"

namespace Engine {

BEHAVIOUR(Animator)

Animator::Animator() = default;
Animator::~Animator() = default;

void Animator::OnWake() {
    // Code may have set a controller before the wake, and its run must not begin again.
    if (!_run) SetController(_controller);
}

void Animator::SetController(ControllerRef controller) {
    // The old run withdraws what it added before the new one reads its rest values.
    if (_run) _run->Withdraw();
    _controller = std::move(controller);
    _run = _controller.Get() ? std::make_shared<AnimatorRun>(_controller.Get().Share(), Object()) : nullptr;
}

void Animator::SetTrigger(std::string_view trigger) {
    if (_run) _run->SetTrigger(trigger, true);
}
void Animator::ResetTrigger(std::string_view trigger) {
    if (_run) _run->SetTrigger(trigger, false);
}
void Animator::SetBool(std::string_view name, bool value) {
    if (_run) _run->SetSwitch(name, value);
}
bool Animator::GetBool(std::string_view name) const {
    return _run && _run->GetSwitch(name);
}

void Animator::Play(std::string_view state, float normalizedTime) {
    if (!_run) return;
    const int found = _run->FindState(state);
    if (found < 0)
        throw KeyNotFoundException("The controller " + _controller.Get()->Path() + " has no state \"" +
                                   std::string(state) + "\".");
    _run->Play(found, normalizedTime);
}

void Animator::Restart() {
    if (_run) _run->Restart();
}

std::string_view Animator::State() const {
    return _run ? std::string_view(_run->State()) : std::string_view();
}

// A hitch of 0.5 s moves a screen by 0.1 s only; other objects get the whole game time.
void Animator::Animate() {
    // Screens move on while the game stands still, but don't skip what a hitch would hide.
    const float seconds = Object().HasRect() ? std::min(Time::UnscaledDelta(), 0.1f) : Time::Delta();
    // A call of a clip may give it another controller.
    if (const std::shared_ptr<AnimatorRun> run = _run) run->Advance(seconds);
}

}
