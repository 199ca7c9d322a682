/*
 * Ties the tracks of a clip to the objects and fields they name, samples their keys at a time and
 * writes the results there. Track names are looked up once, when a binding is built; after that
 * Advance moves a playhead and poses the tracks. What the playhead passed comes back as a
 * ClipStep, which the caller hands to Call afterwards. A BoundValue remembers what it wrote last,
 * so that it can tell changes made elsewhere from its own.
 */
#include "engine/motion/clip_binding.h"

#include <algorithm>
#include <cmath>

#include "engine/core/log.h"
#include "engine/motion/clip_sound.h"

namespace Engine {

namespace {

// A direct child wins. After that the search goes depth first, so a match deep under the first
// child comes before a shallower one under the second.
SceneObject* FindBelow(SceneObject& root, std::string_view name) {
    if (SceneObject* child = root.Child(name)) return child;
    for (SceneObject* child : root.Children())
        if (SceneObject* found = FindBelow(*child, name)) return found;
    return nullptr;
}

// Each part of the path is the nearest object of that name at any depth.
SceneObject* FindNode(SceneObject& root, std::string_view path) {
    SceneObject* node = &root;
    while (node && !path.empty()) {
        // "Panel/Icon" gives "Panel" with slash at 5 and leaves "Icon"; then slash is 4 and the
        // path becomes empty, which ends the loop. An empty path gives the root itself.
        const std::size_t slash = std::min(path.find('/'), path.size());
        node = FindBelow(*node, path.substr(0, slash));
        path.remove_prefix(std::min(slash + 1, path.size()));
    }
    return node;
}

struct FoundField {
    Behaviour* Owner = nullptr;
    FieldBase* Field = nullptr;
};

// On the node or the nearest one above it. Members can be written with or without their underscore.
FoundField FindMember(SceneObject& node, const std::string& name, FieldKind kind) {
    // The climb doesn't stop at the clip's root, and a field of the wrong kind doesn't end it
    // either.
    for (SceneObject* object = &node; object; object = object->Parent())
        for (Behaviour* behaviour : object->Behaviours()) {
            FieldBase* field = behaviour->Fields().Find(name);
            if (!field) field = behaviour->Fields().Find("_" + name);
            if (field && field->Kind() == kind) return {behaviour, field};
        }
    return {};
}

// One for each number of components.
template <int Components>
constexpr Detail::ValueAccess FieldValues{
    Components, [](void* field, float* values) { static_cast<ValueFieldBase*>(field)->GetComponents(values); },
    [](void* field, const float* values) { static_cast<ValueFieldBase*>(field)->SetComponents(values); }};
constexpr const Detail::ValueAccess* FieldAccess[] = {nullptr, &FieldValues<1>, &FieldValues<2>, &FieldValues<3>,
                                                      &FieldValues<4>};

using Angles = std::array<float, 4>;

float Distance(const Angles& a, const Angles& b) {
    float sum = 0.0f;
    for (std::size_t i = 0; i < 3; ++i)
        sum += std::fabs(DeltaAngle(a[i], b[i]));
    return sum;
}

// Two sets of angles stand for each rotation. Reading gives the one whose X is below 90 degrees, also where a clip has
// written the other.
Angles NearerAngles(const Angles& read, const Angles& written) {
    // Straight up and down, Y and Z turn about the same axis, and reading gives all of it to Y.
    const float pitch = DeltaAngle(0.0f, read[0]);
    // Reading (90, 30, 0) after a written Z of 20 gives (90, 50, 20).
    if (std::fabs(pitch) > 89.7f && read[2] == 0.0f)
        return {read[0], read[1] + (pitch > 0.0f ? written[2] : -written[2]), written[2]};
    const Angles other{180.0f - read[0], read[1] + 180.0f, read[2] + 180.0f};
    // After (100, 0, 0) was written, reading gives (80, 180, 180). Its other form is (100, 360,
    // 360), at distance 0 instead of 380, so that one is taken.
    return Distance(other, written) < Distance(read, written) ? other : read;
}

}

const Detail::ValueAccess* FindPlaceValue(std::string_view name) {
    namespace Values = Detail::PlaceValues;
    static const std::pair<std::string_view, const Detail::ValueAccess*> values[] = {
        {"position", &Values::Position}, {"offset", &Values::Offset}, {"angles", &Values::Angles},
        {"scale", &Values::Scale},       {"size", &Values::Size},     {"active", &Values::Active}};
    for (const auto& [known, access] : values)
        if (known == name) return access;
    return nullptr;
}

std::array<float, 4> ClipTrack::Sample(float time) const {
    if (time <= Keys.front().Time) return Keys.front().Value;
    if (time >= Keys.back().Time) return Keys.back().Value;
    // The two returns above leave a time between the first and the last key, so the key found here
    // has one after it. How a stretch runs is stored in the key at its end.
    const ClipKey& from = KeyAt(time);
    const ClipKey& to = (&from)[1];
    const float length = to.Time - from.Time;
    if (to.How == ClipKey::Arrival::Step || length <= 0.0f) return from.Value;
    const float t = (time - from.Time) / length;
    std::array<float, 4> values;
    if (to.How == ClipKey::Arrival::Eased) {
        const float eased = Evaluate(to.Ease, t);
        for (int i = 0; i < 4; ++i)
            values[i] = LerpUnclamped(from.Value[i], to.Value[i], eased);
        return values;
    }
    // A cubic Hermite curve. Slopes are per second, so they are multiplied by the length of the
    // stretch. From 0 to 1 with level slopes, t = 0.25 gives 0.1875 - 0.03125 = 0.15625.
    const float t2 = t * t;
    const float t3 = t2 * t;
    for (int i = 0; i < 4; ++i)
        values[i] = (2.0f * t3 - 3.0f * t2 + 1.0f) * from.Value[i] + (t3 - 2.0f * t2 + t) * length * from.SlopeOut[i] +
                    (3.0f * t2 - 2.0f * t3) * to.Value[i] + (t3 - t2) * length * to.SlopeIn[i];
    return values;
}

const ClipKey& ClipTrack::KeyAt(float time) const {
    // Of several keys at one time the last one counts: with keys at 0, 1, 1 and 2, time 1 gives
    // the third. That lets a value jump.
    const auto next = std::upper_bound(Keys.begin(), Keys.end(), time,
                                       [](float value, const ClipKey& key) { return value < key.Time; });
    return next == Keys.begin() ? Keys.front() : next[-1];
}

// A lookup that fails leaves _access null, so Pose passes the track over as if it were a text, and
// WriteText returns for lack of a field.
BoundValue::BoundValue(SceneObject& root, const ClipTrack& track, const std::string& clip) : _isAdded(track.IsAdded) {
    SceneObject* node = FindNode(root, track.Node);
    if (!node) {
        Log::Warning("[Motion]: The clip " + clip + " finds no \"" + track.Node + "\" below \"" + root.Name() + "\".");
        return;
    }
    if (const Detail::ValueAccess* access = track.IsText ? nullptr : FindPlaceValue(track.Value)) {
        _node = node;
        _target = node;
        _access = access;
        return;
    }
    const FoundField found = FindMember(*node, track.Value, FieldKind::Value);
    if (!found.Field) {
        Log::Warning("[Motion]: The clip " + clip + " finds no value \"" + track.Value + "\" at \"" + node->Name() +
                     "\".");
        return;
    }
    _node = node;
    _owner = found.Owner;
    _target = _field = static_cast<ValueFieldBase*>(found.Field);
    if (!track.IsText) _access = FieldAccess[_field->Components()];
}

std::array<float, 4> BoundValue::Read() const {
    return _isAdded ? _added : ReadWhole();
}

std::array<float, 4> BoundValue::ReadWhole() const {
    std::array<float, 4> values{};
    if (_access && !IsGone()) _access->Read(_target, values.data());
    return values;
}

void BoundValue::Write(const std::array<float, 4>& values, std::uint8_t mask) {
    if (!_access || IsGone()) return;
    // For three components this is 0b111, which the mask 0b1111 covers. Such a value is written
    // without being read first, unless it is an added one.
    const unsigned all = (1u << _access->Components) - 1u;
    if ((mask & all) == all && !_isAdded) return _access->Write(_target, values.data());
    std::array<float, 4> mixed = ReadWhole();
    // Without this, a track that moves only X past 90 degrees would mix its X with the Y and Z of
    // the other form.
    if (IsAngles()) mixed = NearerAngles(mixed, _written);
    for (std::size_t i = 0; i < 4; ++i) {
        if (!(mask & (1u << i))) continue;
        if (!_isAdded) {
            mixed[i] = values[i];
            continue;
        }
        // Angles don't read back exactly.
        const bool isMine = IsAngles() ? std::fabs(DeltaAngle(mixed[i], _written[i])) < 0.02f : mixed[i] == _written[i];
        // With base 5 and 2 added, 7 was written. Reading 7 again and adding 3 gives 8; reading 10
        // means that somebody moved it, so 10 becomes the base and 13 is written. While nothing is
        // added, whatever is read is the base.
        if (!isMine || _added[i] == 0.0f) _base[i] = mixed[i];
        _added[i] = values[i];
        mixed[i] = _base[i] + values[i];
    }
    _written = mixed;
    _access->Write(_target, mixed.data());
}

void BoundValue::WriteText(const std::string& text) const {
    if (!_field || IsGone()) return;
    try {
        _field->Parse(text);
    } catch (...) {
        ReportUnhandled(std::current_exception());
    }
}

ClipBinding::ClipBinding(std::shared_ptr<const Clip> clip, SceneObject& root) : _clip(std::move(clip)), _root(root) {
    for (const ClipTrack& track : ClipData::Of(*_clip).Tracks)
        _tracks.push_back({BoundValue(root, track, _clip->Path()), &track});
}

void ClipBinding::Pose(float time) {
    for (BoundTrack& track : _tracks)
        if (!track.Value.IsText()) track.Value.Write(track.Source->Sample(time), track.Source->Mask);
    PoseTexts(time);
}

void ClipBinding::PoseTexts(float time) {
    for (BoundTrack& track : _tracks) {
        if (!track.Value.IsText()) continue;
        const ClipKey& key = track.Source->KeyAt(time);
        // Parsing happens only when another key is reached, so a text that somebody else sets in
        // between stays until then.
        if (std::exchange(track.Shown, &key) != &key) track.Value.WriteText(key.Text);
    }
}

// Adding zero leaves the base: 5 + 2 goes back to 5. Values that the clip sets outright stay as
// they are.
void ClipBinding::Withdraw() {
    for (BoundTrack& track : _tracks)
        if (track.Value.IsAdded()) track.Value.Write({}, track.Source->Mask);
}

bool ClipBinding::IsWhole() const {
    return std::none_of(_tracks.begin(), _tracks.end(), [](const BoundTrack& track) { return track.Value.IsGone(); });
}

ClipStep ClipBinding::Move(Playhead& head, float seconds, ClipWrap wrap) const {
    const float length = _clip->Length();
    ClipStep step{.From = head, .Seconds = seconds};
    // step has already copied the head, so Call still learns that what lies at the start was due,
    // although the flag is cleared here.
    head.IsAtStart = head.IsAtStart && seconds == 0.0f;
    if (!Repeats(wrap)) {
        head.Time = Clamp(head.Time + seconds, 0.0f, length);
        step.IsAtEnd = (seconds > 0.0f && head.Time >= length) || (seconds < 0.0f && head.Time <= 0.0f);
    } else {
        const float round = Round(wrap);
        // In a loop of 2 seconds, 1.5 + 3 = 4.5 is 2 rounds and leaves 0.5. Backwards, 0.5 - 1 =
        // -0.5 floors to -1 and leaves 1.5. The clamp below catches rounding errors.
        const float rounds = std::floor((head.Time + seconds) / round);
        head.Time = Clamp(head.Time + seconds - rounds * round, 0.0f, round);
        step.Rounds = std::abs(int(rounds));
    }
    step.To = head.Time;
    return step;
}

ClipStep ClipBinding::Advance(Playhead& head, float seconds, ClipWrap wrap) {
    const ClipStep step = Move(head, seconds, wrap);
    Pose(PoseTime(head));
    return step;
}

void ClipBinding::Call(const ClipStep& step, ClipWrap wrap) const {
    if (step.Seconds == 0.0f || ClipData::Of(*_clip).Calls.empty()) return;
    const float length = _clip->Length();
    const float round = Round(wrap);
    bool isAtStart = step.From.IsAtStart;
    // At its end there is nothing left to do, unless it has no length.
    if (!Repeats(wrap)) return CallBetween(step.From.Time, step.To, isAtStart && (step.From.Time < length || !length));
    float place = step.From.Time;
    for (int i = 0; i <= step.Rounds; ++i) {
        // Each pass runs to the edge of the round, the last one to step.To: the same loop from 1.5
        // by 3 seconds gives 1.5 to 2, 0 to 2 and 0 to 0.5.
        const float end = i == step.Rounds ? step.To : step.Seconds > 0.0f ? round : 0.0f;
        // Only a mirrored clip has places beyond its length. With length 2, a move from 3 to 3.5
        // becomes 1 to 0.5, and one from 1 to 3 becomes 1 to 2 and 2 to 1, with a call at 2 made
        // once.
        const bool isBack = std::max(place, end) > length;
        if (!isBack || std::min(place, end) >= length) {
            CallBetween(isBack ? round - place : place, isBack ? round - end : end, isAtStart);
        } else {
            CallBetween(std::min(place, round - place), length, isAtStart);
            CallBetween(length, std::min(end, round - end), false);
        }
        // A new round begins with what lies at its start; at a turning point that has just happened.
        isAtStart = wrap == ClipWrap::Loop;
        place = step.Seconds > 0.0f ? 0.0f : round;
    }
}

void ClipBinding::CallBetween(float from, float to, bool isAtStart) const {
    const std::vector<ClipCall>& calls = ClipData::Of(*_clip).Calls;
    const bool isForward = to >= from;
    // The start is left out and the end is included, so two moves in a row neither skip nor repeat
    // a call. _root is asked each time because a call may destroy it.
    for (std::size_t i = 0; i < calls.size() && _root; ++i) {
        const ClipCall& call = calls[isForward ? i : calls.size() - 1 - i];
        const bool isOnTheWay = isForward ? call.Time > from && call.Time <= to : call.Time < from && call.Time >= to;
        if (isOnTheWay || (isAtStart && call.Time == from)) Call(call);
    }
}

void ClipBinding::Call(const ClipCall& call) const {
    SceneObject& root = *_root;
    if (!call.Sound.empty()) return PlayClipSound(root, call.Sound, call.Volume);
    // Looked up anew at each call, unlike the tracks, so a missing object is reported each time.
    SceneObject* node = FindNode(root, call.Node);
    const FoundField found = node ? FindMember(*node, call.Action, FieldKind::Action) : FoundField();
    if (!found.Field)
        return Log::Warning("[Motion]: The clip " + _clip->Path() + " finds no action \"" + call.Action + "\" at \"" +
                            (node ? node->Name() : call.Node) + "\".");
    try {
        static_cast<ActionField*>(found.Field)->Call(call.Number);
    } catch (...) {
        ReportUnhandled(std::current_exception());
    }
}

}
