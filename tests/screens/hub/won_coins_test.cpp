/*
 * Plays a whole game to see won coins arrive in the hub's collectables bar. The new balance is
 * saved first, the winnings are announced to the collectables service next, and the counter may
 * only catch up once the flight is over, even if the tabs change meanwhile.
 */
#include <gmock/gmock.h>

#include "common/collectables_service.h"
#include "framework/user_service.h"
#include "model/tutorial.h"
#include "screens/hub/collectables_behaviour.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;

namespace {

// What was won flies into its counter, however the player hurries from page to page meanwhile.
TEST(WonCoins, FindTheirCounter) {
    GameRun game(GameRun::ThirtyDays());
    game.ReachScene("Main");
    auto& user = game.Get<Lumo::IUserService>();
    game.World.Until(
        user.UpdateAsync(Properties::Builder(game.Me()).TutorialStep(int(TutorialStep::Complete)).Build()));
    game.World.Seconds(0.5);
    auto& bar = *Engine::FindByTag("Collectables")->Get<CollectablesBehaviour>();
    // Reads the counter afresh at each call, so the same lambda serves before, during and after
    // the flight.
    const auto shown = [&bar] { return bar.Object().Find<SoftCollectableView>()->ShownValue(); };
    const int before = game.Me()->Collectables.Safe(CollectableType::Soft);
    EXPECT_EQ(shown(), before);

    const CompositeCollectable won{{CollectableType::Soft, 480}, {CollectableType::Hard, 12}};
    // Saving alone must not move the counter: it still shows the old value after this and after
    // the announcement.
    game.World.Until(
        user.UpdateAsync(Properties::Builder(game.Me()).Collectables(game.Me()->Collectables.Increase(won)).Build()));
    game.World.Until(game.Get<Tavren::Services::ICollectablesService>().AppendAsync(won));
    EXPECT_EQ(shown(), before);
    game.World.Seconds(0.55);
    SavePicture(game.World.World(), "hub_won_coins");
    // Three frames a tab are too few for a page to settle, and the round ends in the hub again.
    for (const char* tab : {"garageTab", "pilotTab", "shopTab", "hubTab"}) {
        game.Finger.Tap(tab);
        game.World.Frames(3);
    }
    SavePicture(game.World.World(), "hub_won_coins_tabs");
    game.World.Seconds(2);
    EXPECT_EQ(shown(), game.Me()->Collectables.Safe(CollectableType::Soft));
    EXPECT_TRUE(bar.Object().FindAll<AppendCollectableView>(true).empty());
    SavePicture(game.World.World(), "hub_with_bar");
}

}
