#pragma once

#include "model/box_result.h"

namespace Tavren::Models {

// The pilot's second training: boxes are opened with keys, step by step.
enum class HuntType {
    Keys,  // a step is won by opening a number of boxes
    Idols  // by finding the idol's box
};
ENUM_NAMES(HuntType, Keys, Idols)

enum class HuntBoxType { Base, Idol, Special };
ENUM_NAMES(HuntBoxType, Base, Idol, Special)

// The scenery of a step.
enum class HuntStepType { Hill, Sand, Snow, Road, Reward };
ENUM_NAMES(HuntStepType, Hill, Sand, Snow, Road, Reward)

// A box of the present step, rolled when the step began.
struct HuntSocket {
    std::string Id;
    Engine::DateTime CreatedAt;
    Shared<BoxResult> Result;
    bool IsUnpaid = false;  // its keys are taken, and the player hasn't got what is in it yet

    static void Describe(Engine::Description<HuntSocket>& type);
};

// The player's hunt.
struct HuntIndex {
    bool Completed = false;  // the special box may be opened
    bool StepCompleted = false;
    int IdolsCount = 0;         // the step's position in the list of idol steps; once it is won, the number of won ones
    std::string IdolBoxKey;     // catalogue id of the step's idol box
    std::string SpecialBoxKey;  // catalogue id of the box at the hunt's end
    HuntStepType Type = HuntStepType::Hill;
    Engine::DateTime RefreshAt = Engine::Clock::Now();  // when the step began
    List<HuntSocket> Sockets;
    std::vector<std::string> OpenedBoxKeys;  // ids of sockets, in the order of opening

    class Builder;
    static void Describe(Engine::Description<HuntIndex>& type);
};
class HuntIndex::Builder : public RecordBuilder<HuntIndex> {
public:
    using RecordBuilder::RecordBuilder;
    Builder() { _record.RefreshAt = {}; }
    SETTERS(Completed, StepCompleted, IdolsCount, IdolBoxKey, SpecialBoxKey, Type, RefreshAt, Sockets, OpenedBoxKeys)
    Builder& OpenedBoxKey(std::string id) {
        _record.OpenedBoxKeys.push_back(std::move(id));
        return *this;
    }
};

// A box of the catalogue that hunts use.
struct HuntValues {
    std::string Id;
    HuntBoxType Type = HuntBoxType::Base;

    static void Describe(Engine::Description<HuntValues>& type);
};

struct HuntStep {
    HuntStepType Type = HuntStepType::Hill;
    int Min = 0;  // boxes, the idol's included
    int Max = 0;

    bool operator==(const HuntStep&) const = default;
};

struct HuntSettings {
    HuntType Type = HuntType::Keys;
    int KeysTargetCount = 0;      // boxes of a step of keys
    int EventDuration = 0;        // seconds for one step
    int OpenBoxKeysAmount = 0;    // price of a box
    std::string IdolsStepValues;  // "Hill:3:5, Sand:4"
    std::vector<HuntStep> IdolsSteps;

    static void Describe(Engine::Description<HuntSettings>& type);
};

struct HuntsWrapper {
    List<HuntValues> Values;
    Shared<HuntSettings> Settings;

    static void Describe(Engine::Description<HuntsWrapper>& type);
};

namespace HuntExtensions {
bool IsOpened(const HuntIndex& hunt, std::string_view socketId);
bool IsIdolFound(const HuntIndex& hunt);
bool IsStepWon(const HuntIndex& hunt, const HuntSettings& settings);  // with the boxes that are open by now
}

}
