#pragma once

#include <map>

#include "model/car.h"

namespace Engine {
class Random;
}

namespace Tavren::Models {

enum class BoxType {
    Wooden,
    Silver,
    Epic,
    Legendary,
    Daily,
    SurfaceRare,
    SurfaceEpic,
    SurfaceLegendary,
    Hunt,
    HuntRegular,  // these three only in old player records
    HuntIdol,
    HuntSpecial,
    Festival
};
ENUM_NAMES(BoxType, Wooden, Silver, Epic, Legendary, Daily, SurfaceRare, SurfaceEpic, SurfaceLegendary, Hunt,
           HuntRegular, HuntIdol, HuntSpecial, Festival)

enum class BoxRewardType {
    None,
    Car,
    Plain,  // skill points for the pilot, as the following ones
    OffRoad,
    Icy,
    Rainy,
    AnySurface  // the surface is drawn when the box is rolled
};
ENUM_NAMES(BoxRewardType, None, Car, Plain, OffRoad, Icy, Rainy, AnySurface)

// What a reward counts as when it is priced.
enum class BoxConvertType {
    Common,
    Rare,
    Epic,
    Legendary,
    Surface,
    Experience  // only in old documents
};
ENUM_NAMES(BoxConvertType, Common, Rare, Epic, Legendary, Surface, Experience)

// A currency that a box pays: between two amounts, both included.
struct BoxCollectable {
    CollectableType Type = CollectableType::None;
    int Min = 0;
    int Max = 0;

    bool operator==(const BoxCollectable&) const = default;
    static void Describe(Engine::Description<BoxCollectable>& type);
};

struct Box {
    std::string Id;
    BoxType Type = BoxType::Wooden;
    int OpenTimeSeconds = 0;       // in a slot of the hub; 0: opens at once
    std::string CollectablesText;  // "soft:100:150, hard:2"
    std::string StepsText;         // ids of pools, one for each step
    // What the texts say.
    std::vector<BoxCollectable> Collectables;
    std::vector<std::string> Steps;

    // Raises an argument, format or overflow error for a text that can't be read.
    static Shared<Box> Create(std::string id, BoxType type, int openTimeSeconds, std::string collectables,
                              std::string steps);
    static void Describe(Engine::Description<Box>& type);

private:
    void Parse();
};

// Which car a reward gives: a particular one, or one of a grade.
struct CarPoolValue {
    bool NonExistent = false;  // preferably one that the player doesn't own yet
    std::optional<Models::GradeType> GradeType;
    std::optional<std::string> CarId;

    static void Describe(Engine::Description<CarPoolValue>& type);
};

// One thing that a step may give: cards of a car, or skill points.
struct BoxPoolValue {
    BoxRewardType Type = BoxRewardType::None;
    int Min = 0;
    int Max = 0;
    float Rate = 0.0f;    // weight within its pool
    bool Choice = false;  // the player chooses between two rewards
    Shared<CarPoolValue> CarValue;

    // "+rare:2:4:0.25", "surface:10:20:1.5:choice", "none:0:0:1". Nothing for a text of another form; raises an
    // overflow error for an amount beyond 32 bits.
    static std::optional<BoxPoolValue> TryParse(std::string_view text);
    static void Describe(Engine::Description<BoxPoolValue>& type);
};

struct BoxStepsPool {
    std::string Id;
    bool Reward = false;     // of a bonus step, which has to be earned
    std::string ValuesText;  // comma-separated

    // Read anew each time, so that a broken amount fails the roll and not the loading. Unreadable pieces are left out.
    std::vector<BoxPoolValue> Values() const;
    static void Describe(Engine::Description<BoxStepsPool>& type);
};

// An entry of the deck from which races fill the slots.
struct BoxDynamicReward {
    std::string BoxId;
    int Count = 0;  // in one deck

    static void Describe(Engine::Description<BoxDynamicReward>& type);
};

// The box of one particular race.
struct BoxStaticReward {
    std::string BoxId;  // none, or "null": this race gives no box
    int RaceIndex = 0;  // ordinary races before it

    bool Empty() const { return BoxId.empty() || BoxId == "null"; }
    static void Describe(Engine::Description<BoxStaticReward>& type);
};

// What rewards are worth in hard currency, a card or a skill point.
struct BoxConvertValue {
    BoxConvertType ConvertType = BoxConvertType::Common;
    float HardValue = 0.0f;
    float NonExistentHardValue = 0.0f;  // for a car that the player doesn't own
    float MaxAdConvertValue = 0.0f;     // a bonus step worth more than this isn't given for an advertisement

    float AsHardValue(bool nonExistent) const { return nonExistent ? NonExistentHardValue : HardValue; }
    static void Describe(Engine::Description<BoxConvertValue>& type);
};

struct BoxesWrapper {
    List<Box> Boxes;
    List<BoxStepsPool> Pools;
    List<BoxDynamicReward> Dynamics;
    List<BoxStaticReward> Statics;
    List<BoxConvertValue> Converts;

    // Raises an invalid operation for a type without an entry.
    float MaxAdConvertValue(BoxConvertType type) const;
    static void Describe(Engine::Description<BoxesWrapper>& type);
};

namespace BoxTypeExtensions {
bool AnySurface(BoxType type);
bool AnyHunt(BoxType type);
}

namespace BoxRewardTypeExtensions {
bool IsSurfaceType(BoxRewardType type);
// Raises an argument error for what is no surface.
SurfaceType AsSurfaceType(BoxRewardType type);
BoxRewardType AsRewardType(SurfaceType type);  // None for any surface
}

namespace BoxConvertTypeExtensions {
GradeType AsGradeType(BoxConvertType type);
}

namespace BoxStepsPoolExtensions {
// The most cards of each grade; cars named by id are left out.
std::vector<std::pair<GradeType, int>> GetGrades(const BoxStepsPool& pool);
std::vector<BoxPoolValue> GetMetascoreGrades(const BoxStepsPool& pool);
// Draws by weight. Raises an invalid operation when nothing can be drawn.
BoxPoolValue AsValue(const BoxStepsPool& pool, Engine::Random& generator);
}

}
