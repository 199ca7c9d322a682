/*
 * Builds and configures the shared state behind a tween handle, while the stepping through time is
 * left to TweenState. A factory goes through Begin, which registers a new state with TweenSystem,
 * and then fills in the goal and the means to reach the value. The setters change that same state
 * and return the handle, so a chain keeps working on the registered tween. Sequence puts tweens
 * and calls on its own timeline, where the order of Append, Join and Interval decides when each
 * part starts.
 */
#include "engine/motion/tween.h"

#include <algorithm>
#include <limits>

#include "engine/motion/tween_state.h"

namespace Engine {

using namespace Detail;

namespace {

// What writes the same value has the same name here.
constexpr char PositionValue = 0;
// Only the addresses of these three constants count, since BeginPlace stores a pointer to one of
// them. Move, MoveLocal, MoveAnchored, Jump and ShakePosition thus share one identity although
// they use different accesses.
constexpr char RotationValue = 0;
constexpr char ScaleValue = 0;

constexpr std::uint8_t AllAxes = 0b1111;

void Store(Vector3 from, float* values) {
    values[0] = from.X;
    values[1] = from.Y;
    values[2] = from.Z;
}

// A negative duration becomes 0. A target without pointer, object and owner still gets HasLife,
// unlike a bare pointer, which has no life that could be followed.
std::shared_ptr<TweenState> Begin(const TweenTarget& target, TweenKind kind, float seconds) {
    auto state = std::make_shared<TweenState>();
    state->Kind = kind;
    state->Seconds = std::max(seconds, 0.0f);
    state->Target = target.Pointer;
    state->Object = target.Object;
    state->Owner = target.Owner;
    state->HasLife = target.Object || target.Owner || !target.Pointer;
    TweenSystem::Current().Add(state);
    return state;
}

// The goal is stored as plain floats, so one state layout serves vectors, rotations and colors
// alike. The value's address must outlive the state, which holds for the constants above.
std::shared_ptr<TweenState> BeginPlace(TweenObject object, TweenKind kind, const ValueAccess& access, const char& value,
                                       Vector3 to, float seconds, std::uint8_t mask = AllAxes) {
    auto state = Begin({object.Object(), object.Object(), nullptr}, kind, seconds);
    state->Access = &access;
    state->Value = &value;
    state->Mask = state->Writes = mask;
    Store(to, state->Goal.data());
    return state;
}

// One bit for each component, lowest first: Axis::Y gives 1 << 1 = 0b0010, which lets
// TweenState::Write replace index 1 alone.
std::uint8_t MaskOf(Axis axis) {
    return std::uint8_t(1u << unsigned(axis));
}

}

Tween::Tween(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}

Tween Tween::Move(TweenObject object, Vector3 to, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::WorldPosition, PositionValue, to, seconds));
}
// The number is put into all three components because the mask picks the one that counts. The
// other two are read back and kept whenever the tween writes.
Tween Tween::Move(TweenObject object, Axis axis, float to, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::WorldPosition, PositionValue, {to, to, to}, seconds,
                            MaskOf(axis)));
}
Tween Tween::MoveLocal(TweenObject object, Vector3 to, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::Position, PositionValue, to, seconds));
}
Tween Tween::MoveLocal(TweenObject object, Axis axis, float to, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::Position, PositionValue, {to, to, to}, seconds,
                            MaskOf(axis)));
}
Tween Tween::MoveAnchored(TweenObject object, Vector2 to, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::Offset, PositionValue, to, seconds));
}
Tween Tween::MoveAnchored(TweenObject object, Axis axis, float to, float seconds) {
    return Tween(
        BeginPlace(object, TweenKind::Values, PlaceValues::Offset, PositionValue, {to, to, to}, seconds, MaskOf(axis)));
}
Tween Tween::Scale(TweenObject object, Vector3 to, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::Scale, ScaleValue, to, seconds));
}
Tween Tween::Scale(TweenObject object, float to, float seconds) {
    return Scale(object, Vector3{to, to, to}, seconds);
}

// The goal is kept as a quaternion for now. TweenState::Begin replaces it with an axis and an
// angle once the start is known.
Tween Tween::Rotate(TweenObject object, Vector3 degrees, float seconds) {
    auto state = BeginPlace(object, TweenKind::Rotation, PlaceValues::Rotation, RotationValue, {}, seconds);
    const Quaternion to = Quaternion::Euler(degrees);
    state->Goal = {to.X, to.Y, to.Z, to.W};
    return Tween(std::move(state));
}
// Interpolates the angles as plain numbers, so going from 0 to 720 makes two full turns, which a
// quaternion goal couldn't express.
Tween Tween::Turn(TweenObject object, Vector3 degrees, float seconds) {
    return Tween(BeginPlace(object, TweenKind::Values, PlaceValues::Angles, RotationValue, degrees, seconds));
}

Tween Tween::Jump(TweenObject object, Vector3 to, float height, int jumps, float seconds) {
    auto state = BeginPlace(object, TweenKind::Jump, PlaceValues::WorldPosition, PositionValue, to, seconds);
    // More has to come first: it provides the Extras that the next line uses directly.
    state->More().JumpHeight = height;
    state->Extras->Jumps = std::max(jumps, 1);
    return Tween(std::move(state));
}
// The goal stays empty, because a shake is computed from the start and its swings alone.
Tween Tween::ShakePosition(TweenObject object, const Shake& shake, float seconds) {
    auto state = BeginPlace(object, TweenKind::Shake, PlaceValues::Position, PositionValue, {}, seconds);
    state->More().Shake = shake;
    return Tween(std::move(state));
}
Tween Tween::ShakeRotation(TweenObject object, const Shake& shake, float seconds) {
    auto state = BeginPlace(object, TweenKind::Shake, PlaceValues::Rotation, RotationValue, {}, seconds);
    state->More().Shake = shake;
    return Tween(std::move(state));
}

// The caller must pass at least access.Components floats. The access also serves as the identity
// of the value, so Color and Fade on the same type of graphic share one and differ only in their
// mask.
Tween Tween::Make(TweenTarget target, const ValueAccess& access, const float* to, float seconds, unsigned mask) {
    auto state = Begin(target, TweenKind::Values, seconds);
    state->Access = &access;
    state->Value = &access;
    state->Mask = state->Writes = std::uint8_t(mask);
    std::copy_n(to, access.Components, state->Goal.begin());
    return Tween(std::move(state));
}

// No access is set here, so TweenState has to handle this kind before it touches Access. Only the
// first component of start and goal is used.
Tween Tween::MakeCall(TweenTarget owner, std::function<float()> read, std::function<void(float)> write, float to,
                      float seconds) {
    auto state = Begin(owner, TweenKind::Call, seconds);
    state->Goal[0] = to;
    state->More().Read = std::move(read);
    state->Extras->Write = std::move(write);
    return Tween(std::move(state));
}

// The length begins at 0 and grows with each part that is put in. Linear keeps the time inside
// equal to the time outside, and Extras must exist from here on because the sequence code uses it
// unchecked.
Tween Tween::MakeSequence(TweenTarget owner) {
    auto state = Begin(owner, TweenKind::Sequence, 0.0f);
    state->Ease = Engine::Ease::Linear;
    state->More();
    return Tween(std::move(state));
}

Tween& Tween::From(float value) {
    return From(Engine::Color{value, value, value, value});
}
// A rotation tween keeps its start as a quaternion, so the angles have to be converted before they
// are stored.
Tween& Tween::From(Vector3 value) {
    if (_state && _state->Kind == TweenKind::Rotation) {
        const Quaternion rotation = Quaternion::Euler(value);
        return From(Engine::Color{rotation.X, rotation.Y, rotation.Z, rotation.W});
    }
    return From(Engine::Color{value.X, value.Y, value.Z, 0.0f});
}
Tween& Tween::From(Engine::Color value) {
    // Once the tween has begun, its goal may already depend on the start, so a later start is
    // ignored.
    if (!_state || _state->HasBegun) return *this;
    const float values[4] = {value.R, value.G, value.B, value.A};
    _state->SetStart(values);
    return *this;
}

Tween& Tween::Relative() {
    if (_state) _state->IsRelative = true;
    return *this;
}
Tween& Tween::Delay(float seconds) {
    if (_state) _state->Delay = std::max(seconds, 0.0f);
    return *this;
}
Tween& Tween::Ease(Engine::Ease ease) {
    if (!_state) return *this;
    _state->Ease = ease;
    // Seek prefers a curve to the named ease, so an earlier curve would otherwise stay in force.
    if (_state->Extras) _state->Extras->Curve.reset();
    return *this;
}
Tween& Tween::Ease(const Curve& curve) {
    if (_state) _state->More().Curve = curve;
    return *this;
}
Tween& Tween::Loops(int count, LoopMode mode) {
    if (!_state) return *this;
    // At least 1, because 0 is what Endless stores.
    _state->Loops = std::max(count, 1);
    _state->Mode = mode;
    return *this;
}
Tween& Tween::Endless(LoopMode mode) {
    if (!_state) return *this;
    _state->Loops = 0;
    _state->Mode = mode;
    return *this;
}
Tween& Tween::Unscaled() {
    if (_state) _state->IsUnscaled = true;
    return *this;
}
Tween& Tween::Add(Moment moment, TweenCall call) {
    if (!_state || _state->HasEnded) return *this;
    TweenExtras& extras = _state->More();
    (moment == Moment::Update ? extras.OnUpdate : extras.OnComplete).push_back(std::move(call));
    return *this;
}

bool Tween::IsRunning() const {
    return _state && !_state->HasEnded;
}

float Tween::Duration() const {
    if (!_state) return 0.0f;
    return _state->IsEndless() ? std::numeric_limits<float>::infinity() : float(_state->Total());
}

void Tween::Kill(bool complete) const {
    // The copy keeps the state alive during the kill, even if a handler that runs meanwhile drops
    // or reassigns this handle.
    if (_state) KillTween(*std::shared_ptr<TweenState>(_state), complete);
}

void Tween::KillTarget(const TweenTarget& target, bool complete) {
    TweenSystem::Current().KillAll(target, complete);
}

// A tween that still runs shares one completion among everyone who waits. One that has ended gives
// a finished task, or a canceled one if it was killed.
Task<> Tween::Finished() const {
    if (!_state) return {};
    if (!_state->HasEnded && Duration() <= 0.0f) return {};
    if (!_state->HasEnded) {
        std::optional<Completion<>>& finished = _state->More().Finished;
        if (!finished) finished.emplace();
        return finished->Task();
    }
    if (!_state->WasKilled) return {};
    const Completion<> canceled;
    canceled.Cancel();
    return canceled.Task();
}

Task<> Tween::Finished(CancellationToken token) const {
    // The token is kept only while there is something left to cancel, and a later one replaces it.
    if (token.CanBeCanceled() && IsRunning()) _state->More().Token = std::move(token);
    return Finished();
}

// --- sequences

namespace {

// Keeps the items sorted by time. upper_bound puts a new item behind those with the same time, so
// parts at 0.5 happen in the order in which they were added. A tween can lengthen the sequence, a
// call can't.
void Insert(TweenState& sequence, double at, SequenceItem item) {
    item.At = at;
    std::vector<SequenceItem>& items = sequence.Extras->Items;
    const auto place = std::upper_bound(items.begin(), items.end(), at,
                                        [](double time, const SequenceItem& other) { return time < other.At; });
    if (item.Tween) {
        item.Tween->Parent = &sequence;
        sequence.Seconds = std::max(sequence.Seconds, float(at + item.Tween->Total()));
    }
    items.insert(place, std::move(item));
}

}

// Moves the common start to the present end before joining. Appending 0.1 s and then 0.2 s gives
// starts at 0 and 0.1 and a length of 0.3.
Sequence& Sequence::Append(Tween next) {
    _state->Extras->LastStart = _state->Seconds;
    return Join(std::move(next));
}

Sequence& Sequence::Join(Tween other) {
    const std::shared_ptr<TweenState>& tween = other._state;
    if (!tween || _state->HasEnded) return *this;
    // An endless part would have no end from which the length of the sequence could be computed.
    if (tween->IsEndless()) throw InvalidOperationException("An endless tween can't be a part of a sequence.");
    if (tween->Parent || tween->HasBegun || tween->HasEnded)
        throw InvalidOperationException("A tween that has begun can't become a part of a sequence.");
    // The delay becomes part of the position at this moment, so setting it on the tween afterwards
    // no longer moves its start.
    Insert(*_state, _state->Extras->LastStart + tween->Delay, {.Tween = tween});
    return *this;
}

// Only the end moves, not the start used by Join. After an Append at 0.1, a Join that follows an
// interval still begins at 0.1.
Sequence& Sequence::Interval(float seconds) {
    _state->Seconds += std::max(seconds, 0.0f);
    return *this;
}

Sequence& Sequence::AddCall(TweenCall call) {
    if (!_state->HasEnded) Insert(*_state, _state->Seconds, {.Call = std::move(call)});
    return *this;
}

}
