#pragma once

#include <array>
#include <optional>

#include "engine/motion/clip.h"
#include "engine/motion/ease.h"

namespace pugi {
class xml_node;
}

// What the files of clips and controllers say.
namespace Engine {

struct ClipKey {
    enum class Arrival { Smooth, Eased, Step };  // how the value gets here from the key before

    float Time = 0.0f;
    std::array<float, 4> Value{};
    std::array<float, 4> SlopeIn{};
    std::array<float, 4> SlopeOut{};
    Arrival How = Arrival::Smooth;
    Ease Ease = Ease::Linear;
    std::string Text;  // for values that aren't numbers
};

// One value of one node.
struct ClipTrack {
    std::string Node;  // empty: the player's own object
    std::string Value;
    std::uint8_t Mask = 0b1111;  // the components that it changes
    bool IsText = false;
    bool IsAdded = false;       // to whatever the value is without the clip
    std::vector<ClipKey> Keys;  // by time, at least one

    std::array<float, 4> Sample(float time) const;
    const ClipKey& KeyAt(float time) const;  // the last one that has been reached, or the first
};

// Something that happens at a moment: an action or a sound.
struct ClipCall {
    float Time = 0.0f;
    std::string Node;
    std::string Action;
    float Number = 0.0f;
    std::string Sound;  // its name
    float Volume = 1.0f;
};

struct ClipData final : Clip {
    std::vector<ClipTrack> Tracks;
    std::vector<ClipCall> Calls;  // by time

    static const ClipData& Of(const Clip& clip) { return static_cast<const ClipData&>(clip); }
    friend class ClipReader;
};

struct AnimatorWay {
    struct Condition {
        std::string Name;
        bool IsTrigger = false;
        bool Value = true;  // of a switch
    };
    int To = 0;
    float Fade = 0.0f;     // seconds
    bool IsAtEnd = false;  // only when the state's clip has come to its end
    std::vector<Condition> When;
};

struct AnimatorState {
    std::string Name;
    std::shared_ptr<const Clip> Clip;  // may be missing: everything at rest
    float Speed = 1.0f;
    std::vector<AnimatorWay> Ways;
};

struct ControllerData final : AnimatorController {
    struct Switch {
        std::string Name;
        bool Value = false;
    };
    std::vector<AnimatorState> States;  // it begins with the first one
    std::vector<AnimatorWay> AnyWays;   // from every state
    std::vector<Switch> Switches;
    std::vector<std::string> Triggers;

    int FindState(std::string_view name) const;  // -1 when there is none
    static const ControllerData& Of(const AnimatorController& controller) {
        return static_cast<const ControllerData&>(controller);
    }
    friend class ControllerReader;
};

}
