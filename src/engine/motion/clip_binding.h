#pragma once

#include "engine/motion/clip_data.h"
#include "engine/motion/value_access.h"
#include "engine/scene/behaviour.h"

namespace Engine {

// Of the place of an object: position, offset, angles, scale, size, active. Null for other names.
const Detail::ValueAccess* FindPlaceValue(std::string_view name);

// A value of a node that a clip has found by name.
class BoundValue {
public:
    // Missing ones are reported once and then do nothing.
    BoundValue(SceneObject& root, const ClipTrack& track, const std::string& clip);

    bool IsGone() const { return !_node || (_field && !_owner); }
    bool IsText() const { return _access == nullptr; }
    bool IsAdded() const { return _isAdded; }
    bool IsAngles() const { return _access == &Detail::PlaceValues::Angles; }
    bool IsSame(const BoundValue& other) const {
        return _target == other._target && _access == other._access && _isAdded == other._isAdded;
    }

    // What the clip has made of it; of an added one only the clip's own part.
    std::array<float, 4> Read() const;
    void Write(const std::array<float, 4>& values, std::uint8_t mask);
    void WriteText(const std::string& text) const;

private:
    std::array<float, 4> ReadWhole() const;

    Handle<SceneObject> _node;
    Handle<Behaviour> _owner;
    ValueFieldBase* _field = nullptr;
    void* _target = nullptr;
    const Detail::ValueAccess* _access = nullptr;
    std::array<float, 4> _written{};  // here last, unless all components are
    // An added value goes along when somebody else moves it: then it isn't what was written here last.
    bool _isAdded = false;
    std::array<float, 4> _base{};
    std::array<float, 4> _added{};
};

// Where a clip stands.
struct Playhead {
    float Time = 0.0f;      // seconds; a mirrored clip goes on to twice its length
    bool IsAtStart = true;  // what lies exactly at its time is still to happen
};

// One move of a playhead.
struct ClipStep {
    Playhead From;
    float To = 0.0f;
    float Seconds = 0.0f;  // negative when it went backwards
    int Rounds = 0;        // how often it began anew on the way
    bool IsAtEnd = false;  // of a clip that doesn't repeat
};

struct BoundTrack {
    BoundValue Value;
    const ClipTrack* Source;
    const ClipKey* Shown = nullptr;  // of a text
};

// A clip that has found its nodes below one object.
class ClipBinding {
public:
    ClipBinding(std::shared_ptr<const Clip> clip, SceneObject& root);

    const std::shared_ptr<const Clip>& Source() const { return _clip; }
    const std::vector<BoundTrack>& Tracks() const { return _tracks; }
    void Pose(float time);
    void PoseTexts(float time);
    // Takes away what it has added, before another clip takes over.
    void Withdraw();
    // Whether it has found everything, and all of that is still there.
    bool IsWhole() const;
    float PoseTime(const Playhead& head) const { return std::min(head.Time, 2.0f * _clip->Length() - head.Time); }
    ClipStep Move(Playhead& head, float seconds, ClipWrap wrap) const;
    // Moves the head and shows the pose there.
    ClipStep Advance(Playhead& head, float seconds, ClipWrap wrap);
    // Then does what lay on the way, each once and in its order. The caller must be ready for anything: a call can
    // stop, replace or destroy the player.
    void Call(const ClipStep& step, ClipWrap wrap) const;

private:
    // Anything shorter can't repeat.
    bool Repeats(ClipWrap wrap) const { return wrap != ClipWrap::Once && _clip->Length() > 1e-4f; }
    float Round(ClipWrap wrap) const { return wrap == ClipWrap::Mirror ? 2.0f * _clip->Length() : _clip->Length(); }
    void CallBetween(float from, float to, bool isAtStart) const;
    void Call(const ClipCall& call) const;

    std::shared_ptr<const Clip> _clip;
    Handle<SceneObject> _root;
    std::vector<BoundTrack> _tracks;
};

}
