/*
 * Starts a game run from thirty days, brings it to the Main scene and saves pictures of it and of
 * four tabs, without comparing them to anything.
 */
#include <gmock/gmock.h>

#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;

namespace {

// The picture of each page, to be looked at.
TEST(Hub, Pages) {
    GameRun game(GameRun::ThirtyDays());
    game.ReachScene("Main");
    game.World.Seconds(0.4);
    SavePicture(game.World.World(), "hub");
    for (const char* tab : {"shopTab", "pilotTab", "garageTab", "eventsTab"}) {
        game.Finger.Tap(tab);
        game.World.Seconds(1);
        SavePicture(game.World.World(), std::string("hub_") + tab);
    }
}

}
