#include <gmock/gmock.h>

#include "engine/ui/canvas.h"
#include "model/race.h"
#include "model/tutorial.h"
#include "support/after_race.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

bool IsShown(const char* name) {
    const SceneObject* found = FindByName(name);
    return found && found->IsActive();
}

// From the first start of the game on.
TEST(NewPlayer, IsTaughtInTheFirstRace) {
    GameRun game;
    game.ReachScene("Core");
    game.World.Seconds(1.5);
    SavePicture(game.World.World(), "new_player_tip");
    EXPECT_TRUE(IsShown("_proTipView"));
    game.World.RunUntil([] { return Time::Scale() == 0.0f; }, 30.0);
    SavePicture(game.World.World(), "new_player_nitro");
    game.Finger.Hold(Screen::PositionOf(*FindByName("_nitroButton")), 1.0);
    TapOn(game.World, [] { return Scenes::Active()->Name() == "Main"; });
    EXPECT_EQ(game.Me()->TutorialStep, int(TutorialStep::CoreNitro));
    EXPECT_EQ(game.Me()->RaceIndex->Base, 1);
}

}
