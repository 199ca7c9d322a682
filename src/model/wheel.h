#pragma once

#include <optional>

#include "model/collectable.h"
#include "model/record_builder.h"

namespace Tavren::Models {

// What a place of the fortune wheel pays: an amount, a box or copies of a car.
struct WheelRewardValue {
    EventRewardType Type{};
    std::optional<Models::Collectable> Collectable;
    std::optional<std::string> BoxId;
    int Count = 0;                  // car copies
    Shared<CarPoolValue> CarValue;  // which car; never a particular one

    class Builder;
    static void Describe(Engine::Description<WheelRewardValue>& type);
};
BUILDER(WheelRewardValue, Type, Collectable, BoxId, Count, CarValue)

struct WheelValuePool {
    std::string RewardText;  // "box:silver", "soft:500", "rare:4", "+epic:1" for a car that isn't owned yet
    float WinRate = 0.0f;    // weight
    int PreviewIndex = 0;    // rank among the rewards shown with the event; below 1: not among them
    int MinRequiredCups = 0;
    int MaxRequiredCups = 0;          // no bound when it isn't above the lower one
    bool IsLegendary = false;         // a headline reward
    Shared<WheelRewardValue> Reward;  // what the text says; null when it says nothing known

    static void Describe(Engine::Description<WheelValuePool>& type);
};

struct WheelSettings {
    int AdditionalSpinCount = 0;  // hard currency for another spin; below 1 it is free

    static void Describe(Engine::Description<WheelSettings>& type);
};

struct WheelWrapper {
    List<WheelValuePool> Values;
    Shared<WheelSettings> Settings;

    static void Describe(Engine::Description<WheelWrapper>& type);
};

namespace WheelExtensions {
// Null for a text that says nothing known. Raises a format error for one without a colon.
Shared<WheelRewardValue> TryGetReward(std::string_view text);
bool Available(const WheelValuePool& pool, int cups);
}

namespace WheelRewardValueExtensions {
// How event screens show it: a car as a card of its grade.
Shared<EventReward> AsEventRewardForInfo(const WheelRewardValue& value);
}

}
