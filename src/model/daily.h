#pragma once

#include "model/product.h"

namespace Tavren::Models {

enum class PriceType {
    None,    // free
    Reward,  // an advertisement
    Soft,
    Hard
};
ENUM_NAMES(PriceType, None, Reward, Soft, Hard)

enum class DailyRewardType { Box, Collectable, Car };
ENUM_NAMES(DailyRewardType, Box, Collectable, Car)

// Which car a deal gives, and how much of it.
struct DailyCarPoolValue {
    bool NonExistent = false;  // one that the player doesn't own yet
    std::optional<Models::GradeType> GradeType;
    int Value = 0;  // cards

    static void Describe(Engine::Description<DailyCarPoolValue>& type);
};

struct DailyReward {
    DailyRewardType Type = DailyRewardType::Box;
    std::optional<Models::Collectable> Collectable;
    std::optional<std::string> BoxId;
    Shared<DailyCarPoolValue> CarPoolValue;
    Shared<CarRewardResult> CarReward;  // the chosen car

    class Builder;
    static void Describe(Engine::Description<DailyReward>& type);
};
BUILDER(DailyReward, Type, Collectable, BoxId, CarPoolValue, CarReward)

// A deal that may come up.
struct DailyPoolValue {
    std::string Value;          // "box:silver", "soft:500", "rare:4", "+epic:1" for a car that isn't owned yet
    float ProfitFactor = 0.0f;  // discount shown, as a share; 0 shows none
    Models::PriceType PriceType = Models::PriceType::None;
    int PriceValue = 0;
    int DropWeight = 0;
    int MinRequiredCups = 0;  // of the highest cups ever held; below 1: no bound
    int MaxRequiredCups = 0;
    Shared<DailyReward> Reward;  // what the value says; null when it says nothing known

    // Raises a format error for a text without a colon and for an amount that is no whole number.
    static Shared<DailyReward> TryParseReward(std::string_view text);
    static void Describe(Engine::Description<DailyPoolValue>& type);
};

struct DailyWrapper {
    List<DailyPoolValue> Socket1;
    List<DailyPoolValue> Socket2;
    List<DailyPoolValue> Socket3;
    List<DailyPoolValue> Socket4;
    List<DailyPoolValue> Socket5;
    List<DailyPoolValue> Socket6;

    static void Describe(Engine::Description<DailyWrapper>& type);
};

// A deal of the day.
struct DailySocket {
    int Index = 0;  // 0 to 5
    bool Acquired = false;
    float ProfitFactor = 0.0f;
    Models::PriceType PriceType = Models::PriceType::None;
    int PriceValue = 0;
    Shared<DailyReward> Reward;

    class Builder;
    static void Describe(Engine::Description<DailySocket>& type);
};
BUILDER(DailySocket, Index, Acquired, ProfitFactor, PriceType, PriceValue, Reward)

struct DailyIndex {
    Engine::DateTime UpdatedAt;
    List<DailySocket> Sockets;

    static void Describe(Engine::Description<DailyIndex>& type);
};

namespace DailyExtensions {
std::array<List<DailyPoolValue>, 6> AsPoolValues(const DailyWrapper& wrapper);
std::optional<Collectable> AsPriceCollectableOrDefault(const DailySocket& socket);  // nothing when it costs none
Subtract AsSubtractCollectableOrDefault(const DailySocket& socket);
}

}
