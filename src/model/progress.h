#pragma once

#include "model/collectable.h"
#include "model/hub.h"
#include "model/record_builder.h"

namespace Tavren::Models {

// What a research unlocks, and how its subject value is written.
enum class ResearchType {
    Car,          // a car id
    Track,        // a track id
    Collectable,  // "Soft.500"
    Box           // a box id
};
ENUM_NAMES(ResearchType, Car, Track, Collectable, Box)

// How the research road draws a rank.
enum class RankRenderType { Empty, Car, Box, Collectables, Track };
ENUM_NAMES(RankRenderType, Empty, Car, Box, Collectables, Track)

enum class LeagueType { Wood, Bronze, Silver, Gold, Platinum, Diamond, Master, Champion };
ENUM_NAMES(LeagueType, Wood, Bronze, Silver, Gold, Platinum, Diamond, Master, Champion)

enum class TrainingType { Roulette, Hunt };
ENUM_NAMES(TrainingType, Roulette, Hunt)

enum class ResearchRenderType { None, League, Rank, Event, Banner, Training };
ENUM_NAMES(ResearchRenderType, None, League, Rank, Event, Banner, Training)

// A milestone of the research road.
struct IResearchable : Engine::PolymorphicRecord {
    int Cups = 0;  // where it stands
};

struct Research {
    std::string Id;
    ResearchType Type = ResearchType::Car;
    std::string SubjectValue;

    bool operator==(const Research&) const = default;
    static void Describe(Engine::Description<Research>& type);
};

// A rank as the parameters hold it.
struct RankLevel {
    int Level = 0;
    int Cups = 0;
    RankRenderType RenderType = RankRenderType::Empty;
    std::vector<std::string> UnlocksResearches;
    std::string RivalsText;                                 // comma-separated
    std::optional<std::vector<std::string>> UnlocksRivals;  // cars that rivals may drive from here on

    static RankLevel Create(int level, int cups, RankRenderType renderType, std::vector<std::string> unlocksResearches,
                            std::optional<std::vector<std::string>> unlocksRivals);
    static void Describe(Engine::Description<RankLevel>& type);
};

struct Rank final : IResearchable {
    int Level = 0;
    RankRenderType RenderType = RankRenderType::Empty;
    List<Research> Researches;
    std::optional<std::vector<std::string>> Rivals;

    static void Describe(Engine::Description<Rank>& type);
};

struct League final : IResearchable {
    LeagueType Type = LeagueType::Wood;
    int Level = 0;
    float PlayersFactor = 0.0f;  // share of players that reach it, as shown
    float SoftFactor = 0.0f;     // of what boxes hold
    float CardsFactor = 0.0f;
    std::string CarsText;  // comma-separated
    std::vector<std::string> UnlocksCars;

    static void Describe(Engine::Description<League>& type);
};

// Where tabs of the hub open.
struct Banner final : IResearchable {
    std::vector<TabType> Types;

    static void Describe(Engine::Description<Banner>& type);
};

// Where a training of the pilot opens.
struct Training final : IResearchable {
    TrainingType Type = TrainingType::Roulette;

    static void Describe(Engine::Description<Training>& type);
};

struct ProgressWrapper {
    List<RankLevel> Ranks;
    List<League> Leagues;
    List<Research> Researches;
    std::optional<List<Research>> OtherResearches;  // an older name for them; goes first

    List<Research> ResearchesByType(ResearchType type) const;
    // Null when there is none; of several, the last one.
    Shared<Research> FetchResearchById(std::string_view researchId) const;
    Shared<Research> FetchResearchBySubjectValue(std::string_view subjectValue) const;

    static void Describe(Engine::Description<ProgressWrapper>& type);
};

// What the player has unlocked: one for each research.
struct IUnlockable : Engine::PolymorphicRecord {
    std::string ResearchId;
    ResearchType Type = ResearchType::Car;

protected:
    IUnlockable() = default;
    IUnlockable(std::string researchId, ResearchType type) : ResearchId(std::move(researchId)), Type(type) {}
    template <class T>
    static void DescribeBase(Engine::Description<T>& type) {
        type.Field("researchId", &T::ResearchId).Field("type", &T::Type);
    }
};

struct UnlockableCar final : IUnlockable {
    std::string CarId;

    UnlockableCar() = default;
    UnlockableCar(std::string researchId, ResearchType type, std::string carId)
        : IUnlockable(std::move(researchId), type), CarId(std::move(carId)) {}
    static void Describe(Engine::Description<UnlockableCar>& type);
};

struct UnlockableTrack final : IUnlockable {
    std::string TrackId;

    UnlockableTrack() = default;
    UnlockableTrack(std::string researchId, ResearchType type, std::string trackId)
        : IUnlockable(std::move(researchId), type), TrackId(std::move(trackId)) {}
    static void Describe(Engine::Description<UnlockableTrack>& type);
};

struct UnlockableCollectable final : IUnlockable {
    std::optional<Models::Collectable> Collectable;

    UnlockableCollectable() = default;
    UnlockableCollectable(std::string researchId, ResearchType type, std::optional<Models::Collectable> collectable)
        : IUnlockable(std::move(researchId), type), Collectable(collectable) {}
    // The amount that a research names; nothing when it can't be read.
    static std::optional<Models::Collectable> TryParseValue(const Research& research);
    static void Describe(Engine::Description<UnlockableCollectable>& type);
};

struct UnlockableBox final : IUnlockable {
    std::string BoxId;

    UnlockableBox() = default;
    UnlockableBox(std::string researchId, ResearchType type, std::string boxId)
        : IUnlockable(std::move(researchId), type), BoxId(std::move(boxId)) {}
    static void Describe(Engine::Description<UnlockableBox>& type);
};

// Only in stored records.
struct UnlockableSubject final : IUnlockable {
    std::string SubjectValue;

    static void Describe(Engine::Description<UnlockableSubject>& type);
};

// Where a number of cups stands on the road.
struct ResearchDetails {
    ResearchRenderType Type = ResearchRenderType::None;  // of the milestone reached
    int RankCups = 0;                                    // its cups
    int CurrentCups = 0;
    float Progress = 0.0f;  // 0 to 1, towards the next milestone
};

// One bar to animate after a change of cups.
struct ResearchEffectDetails {
    ResearchRenderType Type = ResearchRenderType::None;
    int RankCups = 0;
    int CupsFrom = 0;
    int CupsTo = 0;
    float ProgressFrom = 0.0f;
    float ProgressTo = 0.0f;
};

// The next reward of the road.
struct ProgressDetails {
    int Cups = 0;
    float Progress = 0.0f;
    Shared<Models::Research> Research;
};

namespace ProgressExtensions {
Shared<IUnlockable> AsDefaultUnlockable(const Research& research);
ResearchRenderType RenderType(const IResearchable* researchable);  // None for banners and trainings
}

namespace LeagueExtensions {
// An amount in a box with what the league adds, by its factor for coins and gems or the one for cards.
int WithBonus(int amount, float factor);
}

namespace RankExtensions {
// The research that stands for the rank: a car, a resource or a box. Null when it has only tracks.
Shared<Research> Filtered(const Shared<Rank>& rank);
}

}
