/*
 * Plays one race from the hub to its reward and back, and checks that it pays exactly once.
 * Belongings sums up races, collectables and boxes in one string, taken before the race, when the
 * result overlay appears and again in the hub. On the way the test keeps what Leave returns at two
 * moments, then starts a new game from each and expects the same belongings, so a restart may
 * neither lose the prize nor pay it again.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/box_result.h"
#include "model/race.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "screens/race/results/race_result_overlay.h"
#include "support/after_race.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// What a race changes.
std::string Belongings(GameRun& game) {
    const Properties& player = *game.Me();
    return std::to_string(player.RaceIndex->Base) + " races, " + ToJson(player.Collectables) + ", " +
           std::to_string(player.BoxSerialNumber) + " boxes";
}

// Null while no such overlay exists, so the lambdas below can poll it until one appears.
template <class TOverlay>
TOverlay* Find() {
    const auto found = FindEverywhere<TOverlay>();
    return found.empty() ? nullptr : found[0];
}

TEST(WholeRace, PaysOnceWhereverTheGameIsClosed) {
    std::vector<std::string> kept;
    std::string won;
    {
        GameRun game(GameRun::ThirtyDays());
        game.ReachScene("Main");
        game.World.Until(game.Get<Lumo::IUserService>().UpdateAsync(
            Properties::Builder(game.Me()).MetaScoreWarningDisabled(true).Build()));
        const std::string before = Belongings(game);
        game.Finger.Tap("_playButton");
        game.World.RunUntil([] { return Find<Tavren::Ui::RacePreviewOverlay>() != nullptr; });
        game.World.Seconds(1);
        game.Finger.Tap("start/_actionButton");
        game.World.Seconds(2);
        SavePicture(game.World.World(), "whole_race_line_up");
        game.ReachScene("Core");
        game.World.RunUntil([] { return Find<Tavren::Ui::RaceResultOverlay>() != nullptr; }, 120.0);
        // Read before the table has been tapped, so the prize must be booked by the time the
        // result overlay exists.
        won = Belongings(game);
        EXPECT_NE(won, before);
        kept.push_back(game.Leave());
        game.World.Seconds(4);
        SavePicture(game.World.World(), "whole_race_table");
        TapOn(game.World, [] { return FindByName("_carParent") && FindByName("_placesView"); });
        game.World.Seconds(4);
        SavePicture(game.World.World(), "whole_race_reward");
        kept.push_back(game.Leave());
        TapOn(game.World, [] { return Scenes::Active()->Name() == "Main"; });
        game.ReachScene("Main");
        game.World.Seconds(0.4);
        SavePicture(game.World.World(), "whole_race_hub");
        EXPECT_EQ(Belongings(game), won);
    }
    // One copy dates from the first sight of the results, the other from after the table was
    // tapped.
    for (const std::string& stored : kept) {
        GameRun::Options options = GameRun::ThirtyDays();
        options.Stored = stored;
        GameRun game(std::move(options));
        game.ReachScene("Main");
        EXPECT_EQ(Belongings(game), won);
    }
}

}
