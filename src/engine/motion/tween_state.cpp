/*
 * Carries tweens through time, from fixing their start and goal to settling those who wait for
 * them. Begin prepares the numbers once, then Seek turns a time into a loop and an eased part,
 * which Apply writes to the target. For a sequence, Seek goes through SeekSequence and MoveTo
 * instead, which begin and seek the parts in turn. Rewind and CarryOn prepare those parts for
 * another loop. End releases the state and lets Finish settle it together with its parts.
 */
#include "engine/motion/tween_state.h"

#include <cmath>

#include "engine/core/random.h"

namespace Engine::Detail {

namespace {

// Frames rarely add up to the exact duration.
constexpr double Tolerance = 1e-5;

Quaternion AsRotation(const std::array<float, 4>& v) {
    return {v[0], v[1], v[2], v[3]};
}

std::array<float, 4> AsNumbers(const Quaternion& q) {
    return {q.X, q.Y, q.Z, q.W};
}

// The axis and the angle in degrees of the shortest way.
std::array<float, 4> TurnBetween(const Quaternion& from, const Quaternion& to) {
    Quaternion turn = (from.Inverse() * to).Normalized();
    // A quaternion and its negative are the same rotation, and the one with positive W turns by at
    // most 180 degrees. A turn of 270 has W = -0.71; negated, it becomes 90 degrees about the
    // opposite axis.
    if (turn.W < 0.0f) turn = {-turn.X, -turn.Y, -turn.Z, -turn.W};
    const Vector3 axis = Vector3{turn.X, turn.Y, turn.Z};
    const float sine = axis.Length();
    // Without a turn there is no axis to normalize, so an arbitrary one with angle 0 avoids
    // dividing by almost nothing.
    if (sine < 1e-6f) return {0.0f, 0.0f, 1.0f, 0.0f};
    const Vector3 unit = axis / sine;
    return {unit.X, unit.Y, unit.Z, 2.0f * std::atan2(sine, turn.W) * RadToDeg};
}

}

// A failing handler is reported and goes no further, so the remaining handlers and the step that
// called it carry on.
void TweenCall::operator()() const {
    try {
        Handler();
    } catch (...) {
        ReportUnhandled(std::current_exception(), Where);
    }
}

// Adding to a list leaves its iterators valid, so a handler may add another one here, which is
// then called in the same round.
void TweenState::Tell(std::list<TweenCall> TweenExtras::* calls) {
    if (!Extras) return;
    for (const TweenCall& call : (*Extras).*calls)
        call();
}

// HasFrom keeps Begin from reading the start from the target. The values are applied before Begin
// has run, so Apply must cope with a goal and swings that aren't prepared yet.
void TweenState::SetStart(const float* values) {
    std::copy_n(values, 4, Start.begin());
    HasFrom = true;
    if (!IsTargetGone()) Apply(0.0f, 0.0f);
}

void TweenState::Begin() {
    HasBegun = true;
    if (Kind == TweenKind::Sequence) return;
    // Leaves before the relative goal is added or the swings are made, since both were done the
    // first time.
    if (GoesOn) return BeginAgain();
    if (Kind == TweenKind::Call) {
        if (!HasFrom) Start[0] = Extras->Read();
        if (IsRelative) Goal[0] += Start[0];
        return;
    }
    TweenSystem::Current().Claim(*this);
    if (!HasFrom) Access->Read(Target, Start.data());
    if (Kind == TweenKind::Rotation) {
        const Quaternion start = AsRotation(Start);
        const Quaternion goal = AsRotation(Goal);
        // From here on the goal is an axis in the first three numbers and an angle in the fourth.
        // It is relative to the start, which is why Apply multiplies it on the right.
        Goal = TurnBetween(start, IsRelative ? start * goal : goal);
    } else if (IsRelative) {
        for (int i = 0; i < 4; ++i)
            Goal[i] += Start[i];
    }
    if (Kind == TweenKind::Shake) SetUpSwings();
}

// The same way once more, from wherever the value is now.
void TweenState::BeginAgain() {
    const std::array<float, 4> before = Start;
    if (Kind == TweenKind::Call)
        Start = Goal;
    else
        Access->Read(Target, Start.data());
    if (Kind == TweenKind::Rotation) return;
    for (std::size_t i = 0; i < 4; ++i)
        Goal[i] += Start[i] - before[i];
}

// The last swing is zero, so the shake ends at its start. With 10 vibrations a second over 0.5 s,
// count is 5; fading out, the strengths are 1, -0.8, 0.6, -0.4 and then 0.
void TweenState::SetUpSwings() {
    const Shake& shake = Extras->Shake;
    const int count = std::max(2, int(std::lround(shake.Vibrations * Seconds)));
    const float spread = Clamp(shake.Randomness, 0.0f, 90.0f);
    // The cosine lies between 0 and 1 for angles up to 90 degrees, so randomness weakens a
    // component but never reverses the alternating direction. A spread of 0 gives exactly 1.
    const auto part = [spread] { return std::cos(SharedRandom::Between(-spread, spread) * DegToRad); };
    std::vector<Vector3>& swings = Extras->Swings;
    for (int i = 0; i + 1 < count; ++i) {
        const float strength = (i % 2 ? -1.0f : 1.0f) * (shake.FadesOut ? 1.0f - float(i) / float(count) : 1.0f);
        swings.push_back(Scale(shake.Strength, Vector3{part(), part(), part()}) * strength);
    }
    swings.push_back({});
}

// With three components, all is 0b111. A mask of 0b0010 reads the present values, replaces the
// second and writes them back, so changes made by others to the rest survive. With no bit left,
// nothing is written.
void TweenState::Write(const float* values) {
    const std::uint8_t all = std::uint8_t((1u << Access->Components) - 1u);
    if ((Writes & all) == all) return Access->Write(Target, values);
    if (!(Writes & all)) return;
    float mixed[4];
    Access->Read(Target, mixed);
    for (int i = 0; i < Access->Components; ++i)
        if (Writes & (1u << i)) mixed[i] = values[i];
    Access->Write(Target, mixed);
}

// The way is 0 at the start and 1 at the goal, and goes beyond with some eases and loops.
void TweenState::Apply(float part, float way) {
    if (Kind == TweenKind::Call) return Extras->Write(LerpUnclamped(Start[0], Goal[0], way));
    std::array<float, 4> values = Start;
    switch (Kind) {
        case TweenKind::Rotation:
            // At 0 the goal isn't used, because SetStart can come here while it is still a
            // quaternion.
            if (way != 0.0f)
                values =
                    AsNumbers(AsRotation(Start) * Quaternion::AngleAxis(Goal[3] * way, {Goal[0], Goal[1], Goal[2]}));
            break;
        case TweenKind::Shake: {
            const std::vector<Vector3>& swings = Extras->Swings;
            if (swings.empty()) break;
            const float place = Clamp01(part) * float(swings.size());
            // At part 1 the place equals the number of swings, so the index is held at the last
            // one and the offset ends at zero.
            const std::size_t swing = std::min(std::size_t(place), swings.size() - 1);
            const Vector3 from = swing > 0 ? swings[swing - 1] : Vector3();
            const Vector3 offset = LerpUnclamped(from, swings[swing], Evaluate(Ease::InOutSine, place - float(swing)));
            if (Access->Components == 4)
                values = AsNumbers(AsRotation(Start) * Quaternion::Euler(offset));
            else
                values = {Start[0] + offset.X, Start[1] + offset.Y, Start[2] + offset.Z};
            break;
        }
        default:
            for (int i = 0; i < 4; ++i)
                values[i] = LerpUnclamped(Start[i], Goal[i], way);
            if (Kind == TweenKind::Jump) {
                // The arcs follow the time without ease, so each jump lasts equally long. With 2
                // jumps, part 0.25 gives rise 0.5 and the full height, and part 0.5 is back on the
                // ground.
                const float place = part * float(Extras->Jumps);
                const float rise = place - std::floor(place);
                values[1] += Extras->JumpHeight * 4.0f * rise * (1.0f - rise);
            }
    }
    Write(values.data());
}

// The end is tested first, since dividing there would give one loop too many. With 3 loops of 2 s,
// time 5 is loop 2 at part 0.5, and time 6 is loop 2 at part 1.
bool TweenState::Seek(double time) {
    const bool isAtEnd = !IsEndless() && time >= Total() - Tolerance;
    const int loop = isAtEnd ? std::max(Loops, 1) - 1 : int(time / Seconds);
    float part = isAtEnd ? 1.0f : float(time / Seconds - loop);
    if (Mode == LoopMode::BackAndForth && loop % 2 == 1) part = 1.0f - part;
    const float eased = Extras && Extras->Curve ? Extras->Curve->Evaluate(part) : Evaluate(Ease, part);
    if (Kind == TweenKind::Sequence)
        SeekSequence(loop, double(Clamp01(eased)) * Seconds);
    else
        Apply(part, eased + (Mode == LoopMode::Add ? float(loop) : 0.0f));
    return isAtEnd;
}

void TweenState::SeekSequence(int loop, double position) {
    const bool isMirrored = Mode == LoopMode::BackAndForth;
    // A long step can pass several loops, so each is played to its end first and no call is left
    // out. A handler may end the sequence on the way.
    while (Loop < loop && !HasEnded) {
        MoveTo(isMirrored && Loop % 2 == 1 ? 0.0 : Seconds);
        // Remembered beforehand because Rewind and CarryOn both set Loop to 0.
        const int next = Loop + 1;
        if (Mode == LoopMode::Add)
            CarryOn();
        else if (!isMirrored)
            Rewind();
        Loop = next;
    }
    if (Loop > loop) {  // a sequence around this one goes back
        Rewind();
        Loop = loop;
    }
    if (!HasEnded) MoveTo(position);
}

// Everything that lies on the way happens, in its order.
void TweenState::MoveTo(double position) {
    using Place = SequenceItem::Place;
    std::vector<SequenceItem>& items = Extras->Items;
    const bool isForward = position >= Extras->Position;
    const Place past = isForward ? Place::After : Place::Before;
    Extras->Position = position;
    for (std::size_t i = 0; i < items.size() && !HasEnded; ++i) {
        SequenceItem& item = items[isForward ? i : items.size() - 1 - i];
        const double length = item.Tween ? item.Tween->Total() : 0.0;
        // An item already behind in this direction is done, which keeps a call from happening
        // twice on one pass.
        if (item.Where == past) continue;
        if (isForward ? item.At > position + Tolerance : item.At + length < position) continue;
        const bool isPast = isForward ? position >= item.At + length - Tolerance : position <= item.At;
        item.Where = isPast ? past : Place::Inside;
        if (!item.Tween) {
            item.Call();
            continue;
        }
        TweenState& tween = *item.Tween;
        if (tween.HasEnded || tween.IsTargetGone()) continue;
        if (!tween.HasBegun) tween.Begin();
        tween.Seek(std::clamp(position - item.At, 0.0, length));
        tween.Tell(&TweenExtras::OnUpdate);
        // Completion is told only on the way forward. HasEnded isn't set on the part, so another
        // loop can play it again.
        if (!isPast || !isForward || HasEnded) continue;
        tween.Tell(&TweenExtras::OnComplete);
        if (tween.Extras && tween.Extras->Finished) tween.Extras->Finished->Succeed();
    }
}

// To where it began, without a word to anyone.
void TweenState::Rewind() {
    if (!HasBegun || HasEnded || IsTargetGone()) return;
    if (Kind != TweenKind::Sequence) return void(Seek(0.0));
    std::vector<SequenceItem>& items = Extras->Items;
    // Backwards, so that the earliest of several tweens on one value writes last. After 1 to 1.2
    // and 1.2 to 1.5, the value goes to 1.2 and then to 1.
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        if (item->Tween && item->Where != SequenceItem::Place::Before) item->Tween->Rewind();
        item->Where = SequenceItem::Place::Before;
    }
    Loop = 0;
    Extras->Position = 0.0;
}

// The next loop goes on from where this one has ended.
void TweenState::CarryOn() {
    if (Kind != TweenKind::Sequence) {
        // Clearing HasBegun makes MoveTo call Begin again, and GoesOn leads it to BeginAgain. A
        // part that never began starts normally.
        GoesOn = HasBegun;
        HasBegun = false;
        return;
    }
    for (SequenceItem& item : Extras->Items) {
        if (item.Tween) item.Tween->CarryOn();
        item.Where = SequenceItem::Place::Before;
    }
    Loop = 0;
    Extras->Position = 0.0;
}

void TweenState::End(TweenEnd how) {
    if (HasEnded) return;
    TweenSystem::Current().Release(*this);
    Finish(how);
}

void TweenState::Finish(TweenEnd how) {
    // Set before the handlers run, so an End called from one of them returns at once.
    HasEnded = true;
    WasKilled = how == TweenEnd::Killed;
    // A part of a sequence is left out here, as MoveTo tells its completion.
    if (how == TweenEnd::Completed && !Parent) Tell(&TweenExtras::OnComplete);
    if (!Extras) return;
    for (SequenceItem& item : Extras->Items)
        if (item.Tween && !item.Tween->HasEnded) item.Tween->Finish(how);
    if (!Extras->Finished) return;
    if (WasKilled)
        Extras->Finished->Cancel();
    else
        Extras->Finished->Succeed();
}

// Extras are detached first, so this state no longer refers to them while they are destroyed.
// Handles to the parts may outlive the sequence, so their plain Parent pointers are cleared.
void TweenState::Forget() {
    if (!Extras) return;
    const std::unique_ptr<TweenExtras> extras = std::move(Extras);
    for (SequenceItem& item : extras->Items)
        if (item.Tween) {
            item.Tween->Parent = nullptr;
            item.Tween->Forget();
        }
}

}
