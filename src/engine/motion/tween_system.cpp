/*
 * Moves every running tween on once a frame and settles which of them may write a value that
 * several are about. Animate steps the tweens that lie in no sequence; Step checks target and
 * token, counts time past the delay, and lets Show begin the tween and seek to that time before
 * handlers are told. Claim and Release share the lists in _writers, whose order decides who has
 * taken which components from whom.
 */
#include <algorithm>

#include "engine/motion/tween_state.h"

namespace Engine::Detail {

WORLD_SYSTEM(TweenSystem, 20)

namespace {

TweenSystem* current = nullptr;

// After a hitch, what nobody could see isn't skipped.
constexpr float LongestFrame = 0.1f;

// Whether it is at its end. One whose own function fails ends: it would fail again in each frame, and keep all later
// ones from their steps.
bool Show(TweenState& tween, double time) {
    // Beginning waits until the first showing, so a tween still in its delay has claimed nothing
    // through here. False after a failure keeps Step from ending it again as completed.
    try {
        if (!tween.HasBegun) tween.Begin();
        return tween.Seek(time);
    } catch (...) {
        ReportUnhandled(std::current_exception(), "a tween");
        tween.End(TweenEnd::TargetGone);
        return false;
    }
}

// Objects and their behaviours match both ways: an object finds tweens owned by a behaviour on it,
// and a behaviour finds those on its object. An empty target finds none.
bool Aims(const TweenState& tween, const TweenTarget& target) {
    SceneObject* const object = tween.Object.Get();
    Behaviour* const owner = tween.Owner.Get();
    if (target.Object) return object == target.Object || (owner && &owner->Object() == target.Object);
    if (target.Owner) return owner == target.Owner || (object && object == &target.Owner->Object());
    return target.Pointer && tween.Target == target.Pointer;
}

}

TweenSystem::TweenSystem(World&) {
    current = this;
}

TweenSystem::~TweenSystem() {
    for (const std::shared_ptr<TweenState>& tween : _running) {
        tween->HasEnded = tween->WasKilled = true;
        tween->Forget();
    }
    current = nullptr;
}

TweenSystem& TweenSystem::Current() {
    if (!current) throw InvalidOperationException("Tweens need a running world.");
    return *current;
}

void TweenSystem::Animate() {
    const float scaled = Time::Delta();
    const float unscaled = std::min(Time::UnscaledDelta(), LongestFrame);
    // What begins on the way has its first step in the next frame.
    const std::size_t count = _running.size();
    // By index and up to the old count, because handlers may add tweens and make the vector move.
    // Nothing is erased until the loop is over.
    for (std::size_t i = 0; i < count; ++i) {
        TweenState& tween = *_running[i];
        if (!tween.HasEnded && !tween.Parent) Step(tween, tween.IsUnscaled ? unscaled : scaled);
    }
    // One that has come into a sequence after it was added leaves the list too, as its parent
    // moves it from then on.
    std::erase_if(_running, [](const std::shared_ptr<TweenState>& tween) {
        if (tween->HasEnded) tween->Forget();
        return tween->HasEnded || tween->Parent;
    });
}

void TweenSystem::Step(TweenState& tween, float seconds) {
    if (tween.IsTargetGone()) return tween.End(TweenEnd::TargetGone);
    if (tween.Extras && tween.Extras->Token.IsCancellationRequested()) return tween.End(TweenEnd::Killed);
    // Time beyond the delay counts: with a delay of 0.5, going from 0.48 to 0.58 shows the tween
    // at 0.08.
    tween.Elapsed += seconds;
    if (tween.Elapsed < tween.Delay) return;
    const bool isAtEnd = Show(tween, tween.Elapsed - tween.Delay);
    if (!tween.HasEnded) tween.Tell(&TweenExtras::OnUpdate);
    if (isAtEnd) tween.End(TweenEnd::Completed);
}

void TweenSystem::KillAll(const TweenTarget& target, bool complete) {
    const std::size_t count = _running.size();
    for (std::size_t i = 0; i < count; ++i) {
        // The copy keeps the tween alive while its handlers run, even if they let go of it or make
        // the list grow.
        const std::shared_ptr<TweenState> tween = _running[i];
        if (!tween->HasEnded && !tween->Parent && Aims(*tween, target)) KillTween(*tween, complete);
    }
}

void TweenSystem::Claim(TweenState& tween) {
    std::vector<TweenState*>& writers = _writers[{tween.Target, tween.Value}];
    // If another writes 0b111 and this one's mask is 0b010, the other keeps 0b101. Items under the
    // same root take nothing from each other.
    for (TweenState* other : writers)
        if (&other->Root() != &tween.Root()) other->Writes &= ~tween.Mask;
    writers.push_back(&tween);
    tween.Writes = tween.Mask;
}

void TweenSystem::Release(TweenState& tween) {
    if (tween.Extras)
        for (const SequenceItem& item : tween.Extras->Items)
            if (item.Tween) Release(*item.Tween);
    const auto found = _writers.find({tween.Target, tween.Value});
    if (found == _writers.end()) return;
    std::vector<TweenState*>& writers = found->second;
    if (!std::erase(writers, &tween)) return;
    if (writers.empty()) return void(_writers.erase(found));
    // Only endless ones get components back, less what later ones still hold: a mask of 0b111 with
    // a later 0b010 gives 0b101.
    for (std::size_t i = 0; i < writers.size(); ++i) {
        if (!writers[i]->Root().IsEndless()) continue;
        std::uint8_t taken = 0;
        for (std::size_t later = i + 1; later < writers.size(); ++later)
            if (&writers[later]->Root() != &writers[i]->Root()) taken |= writers[later]->Mask;
        writers[i]->Writes = writers[i]->Mask & ~taken;
    }
}

void KillTween(TweenState& tween, bool complete) {
    if (tween.HasEnded) return;
    if (!complete || tween.Root().IsEndless() || tween.IsTargetGone()) return tween.End(TweenEnd::Killed);
    // Three loops of 2 seconds are shown at 6, so the value arrives at its end before completion
    // is told. An endless one has no such time and is just killed.
    Show(tween, tween.Total());
    if (!tween.HasEnded) tween.Tell(&TweenExtras::OnUpdate);
    tween.End(TweenEnd::Completed);
}

}
