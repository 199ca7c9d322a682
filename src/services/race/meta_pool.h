#pragma once

#include <optional>

#include "services/race/track_cars.h"

namespace Engine {
class Random;
}

// Which cars the rivals of a race drive, and how strong they are. The strength of a rival is its pilot's skill, the
// same on every surface, together with its car's level; both give one result meta score on the track. A pool lays out
// the scores that the places should have, finds a car for each place and tunes it to the score.
namespace Tavren::Services {

struct MetaRival {
    std::string CarId;
    int CarLevel = 1;
    float BaseMetaScore = 30.0f;           // the pilot's skill
    std::optional<Models::Scores> Scores;  // on the track
    int DisplayMS = 0;
};

struct MetaPoolContext {
    const TrackCars& Cars;
    Models::Shared<Models::TrackPool> Pool;
    Engine::Random& Seed;  // shared by the whole line-up: the order of draws is part of it
    std::int64_t LegendarySeed = 0;
    std::vector<std::string> UnlockedCars;  // that rivals may drive
    int UserCups = 0;
    int PlayerTargetPlace = 1;
    int RivalsCount = 0;
    float RequiredResultMetaScore = 0.0f;
    bool ArtificialTargetPlace = false;  // the pool's own one: every car may take part
    std::string& Log;                    // rich text for the developer's console
};

struct IMetaPool {
    virtual ~IMetaPool() = default;
    virtual std::vector<MetaRival> Generate() = 0;  // the best placed first
};

// One way to reach a score.
struct MetaRivalResult {
    float Score = 0.0f;  // the pilot's skill
    int CarLevel = 0;
    std::optional<Models::Scores> MetaScores;

    float DistanceTo(float targetScore) const;  // of the result meta score
};

class MetaPoolBase : public IMetaPool {
public:
    explicit MetaPoolBase(const MetaPoolContext& context);

protected:
    static constexpr float Epsilon = 0.05f;  // of result meta scores

    // Car levels and skills between which a rival is tuned.
    struct Window {
        int MinCarLevel = 0;
        int MaxCarLevel = 0;
        float MinMetaScore = 0.0f;
        float MaxMetaScore = 0.0f;
    };

    // The cars that rivals may drive here. The cut drops the slowest of more than six.
    void FindAvailableCars(bool cutOptional);
    // The result meta score of each place, the winner's first.
    std::vector<float> FormScoreGradient();

    // Finds the skill for each car level of the window; the pool then chooses.
    void CalibrateRival(MetaRival& rival, float targetScore, const Window& window);
    void CalibrateRival(MetaRival& rival, float targetScore) { CalibrateRival(rival, targetScore, _window); }
    virtual void ChooseFromResults(MetaRival& rival, const std::vector<MetaRivalResult>& results,
                                   float targetScore) = 0;

    Models::Scores MetaScores(const std::string& carId, int carLevel, float baseMetaScore) const;
    float AnchorFactor(const std::string& carId) const;  // the car's, at the pool's level
    // Fastest first; equal ones keep their order.
    void SortByAnchorFactor(std::vector<std::string>& carIds) const;

    const MetaPoolContext _context;
    std::vector<std::string> _availableCars;
    // What the track pool asks for.
    int _anchorCarLevel = 0;
    float _anchorBaseMetaScore = 0.0f;
    Window _window;

private:
    void LogSetup();
    MetaRivalResult BinarySearchScore(MetaRival& rival, float targetScore, float bottom, float top) const;

    float _gradientMult = 0.0f;
};

// Every car of the catalogue, equally strong and tuned to no track.
class AllCarsMetaPool final : public IMetaPool {
public:
    explicit AllCarsMetaPool(Models::Shared<Models::ParamsWrapper> params) : _params(std::move(params)) {}
    std::vector<MetaRival> Generate() override;

private:
    Models::Shared<Models::ParamsWrapper> _params;
};

}
