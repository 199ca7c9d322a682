#pragma once

#include <memory>

#include "engine/core/random.h"
#include "model/race.h"
#include "services/race/core_pool.h"
#include "services/race/rivals_service.h"

namespace Tavren::Services {

// What a line-up takes from the player record.
struct LineUpPlayer {
    int Cups = 0;
    int RaceCounter = 0;
    std::vector<std::string> UnlockedRivals;  // cars that rivals may drive
};

// Everyone in one race. Made for one call, so that two of them never disturb each other.
class LineUp {
public:
    static constexpr int MostRivals = 29;  // there are no more colours for them

    LineUp(Models::Shared<Models::ParamsWrapper> params, RivalsBase rivalsBase,
           Models::Shared<Models::RaceBase> raceBase, RivalsOptions options, LineUpPlayer player);

    // By finishing place, the player included.
    Models::List<Models::RaceSubject> Subjects();
    const std::string& Log() const { return _log; }  // rich text; empty when no rivals were generated

private:
    struct PlayerInfo {
        Models::Shared<Models::RaceSubject> Subject;
        Services::MetaRival MetaRival;
        Services::CoreRival CoreRival;
        int TargetPlace;
    };

    PlayerInfo SetupPlayer();
    std::unique_ptr<IMetaPool> MetaRivalsPool(const PlayerInfo& player);
    Models::PoolStrategy DefaultWeightedStrategy();
    void GenerateRivals(const PlayerInfo& player, Models::List<Models::RaceSubject>& subjects);
    void ScaleDisplayMetaScore(std::vector<MetaRival>& metaRivals) const;
    int DisplayCups(int place, int playerPlace) const;

    const RivalsBase _base;
    const Models::Shared<Models::RaceBase> _race;
    const RivalsOptions _options;
    const LineUpPlayer _player;
    const TrackCars _cars;
    Engine::Random _ownSeed;
    Engine::Random* _seed;
    std::string _log;
};

}
