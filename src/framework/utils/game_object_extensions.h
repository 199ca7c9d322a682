#pragma once

#include "engine/motion/tween.h"

// Objects of screens that pop in, pop out and pulse. An object can be named by any of its behaviours.
namespace Tavren::Utils::GameObjectExtensions {

inline constexpr float BounceShowDuration = 0.25f;  // seconds
inline constexpr float BounceHideDuration = 0.15f;
inline constexpr float BounceEffectScale = 1.1f;
inline constexpr float BounceEffectDuration = 1.0f;  // one way

// Switches it off and lets it grow from nothing, a little too far. A canceled token stops it where it is, without an
// error; one that was canceled before leaves the object off.
Engine::Task<> ShowBounceAsync(Engine::TweenObject object, float duration, Engine::CancellationToken token = {});
Engine::Task<> ShowBounceAsync(Engine::TweenObject object, Engine::CancellationToken token = {});
// Without waiting for it.
void ShowBounce(Engine::TweenObject object);

// Lets it shrink to nothing and switches it off, also when it is canceled on the way. An object that is off stays so.
Engine::Task<> HideBounceAsync(Engine::TweenObject object, float duration, Engine::CancellationToken token = {});
Engine::Task<> HideBounceAsync(Engine::TweenObject object, Engine::CancellationToken token = {});

Engine::Task<> SetActiveWithBounceAsync(Engine::TweenObject object, bool isActive, float duration,
                                        Engine::CancellationToken token = {});

// Pulses until the object is switched off.
void LoopBounce(Engine::TweenObject object);
// The same pulse, which only the caller ends.
Engine::Tween LoopBounceTweener(Engine::TweenObject object);

// Until the object is switched off the next time; then it begins anew.
Engine::Lifetime& EnabledLifeOf(Engine::SceneObject& object);

}
