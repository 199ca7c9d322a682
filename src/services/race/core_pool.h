#pragma once

#include "services/race/meta_pool.h"

// Gives each chosen rival its place on the grid, its finishing place, and the car level and pilot value with which the
// race-time model brings it there. The times lie around the player's own, so the planned order comes out of the model.
namespace Tavren::Services {

struct CoreRival {
    CoreRival(const MetaRival& rival, const Models::Base& base);

    std::string CarId;
    Models::PilotCoreValues PilotCoreValues;
    int CarLevel;
    int TargetPlace = 0;                // from 1
    int StartPlace = 0;                 // on the grid, from 1
    float TargetTime = 0.0f;            // seconds
    Models::Shared<Models::Cars> Cars;  // with the chosen level and value
};

struct ICorePool {
    virtual ~ICorePool() = default;
    virtual std::vector<CoreRival> Generate(const std::vector<MetaRival>& metaRivals) = 0;  // in the same order
};

struct CorePoolContext {
    const TrackCars& Cars;
    int PlayerTargetPlace = 1;
    int PlayerStartPlace = 1;
    int RivalsCount = 0;
    bool Duel = false;
    Engine::Random& Seed;  // shared by the whole line-up
    float RequiredResultMetaScore = 0.0f;
    const CoreRival& Player;
    const MetaRival& PlayerMetaRival;
    std::string& Log;
};

class DefaultCorePool final : public ICorePool {
public:
    explicit DefaultCorePool(const CorePoolContext& context) : _context(context) {}
    std::vector<CoreRival> Generate(const std::vector<MetaRival>& metaRivals) override;

private:
    // Where a rival finishes, seen from the player.
    struct Offset {
        int Place;
        float Time;
    };
    struct RivalResult {
        Models::PilotCoreValues PilotCoreValues;
        int CarLevel;
        Models::Shared<Models::Cars> Cars;

        float DistanceTo(float time) const { return std::fabs(Cars->TrackTime() - time); }
    };

    std::vector<Offset> Offsets(const std::vector<MetaRival>& metaRivals) const;
    RivalResult SearchLevel(const CoreRival& rival, int anchorLevel, int range) const;
    RivalResult SearchCoreValue(const CoreRival& rival, int level) const;
    void WriteLog(const std::vector<CoreRival>& rivals) const;

    const CorePoolContext _context;
};

}
