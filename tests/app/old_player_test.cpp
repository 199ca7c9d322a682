/*
 * Runs the whole game on the data of a player with a history and tests what becomes of that data
 * when something goes wrong. The troubles are a clock that was ahead, a sudden end, a damaged file
 * and a disk that takes no more writes. Saving goes through a delay and then through workers, so
 * the tests let game time pass and drain the workers before they look at the result.
 */
#include <gtest/gtest.h>

#include "base/buffered_storage_service_behaviour.h"
#include "engine/core/json.h"
#include "engine/core/worker.h"
#include "engine/ui/text.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/values.h"
#include "platform/preferences.h"
#include "services/events/events_service.h"
#include "services/hunts/hunt_service.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;

namespace {

// All of the player's moments lie a month ahead, as after a month with a wrong clock.
TEST(OldPlayer, PlaysOnWhenTheClockIsRightAgain) {
    GameRun::Options options = GameRun::ThirtyDays();
    // Only the clock goes back and the stored data stays, so a moment kept for today now lies 30
    // days ahead.
    options.UtcStart = options.UtcStart - Duration::FromDays(30);
    GameRun game(options);
    game.ReachScene("Main");
    const Shared<ParamsWrapper> params = game.Get<Lumo::IParamsService>().Current<ParamsWrapper>();
    const int period = params->Values->Default->SingleTicketRefreshSeconds;
    auto& events = game.Get<IEventsService>();
    // At most one period may be left to wait, not the month that the stored moment would give.
    EXPECT_LE(events.NextTicketAfterAsync().Result().TotalSeconds(), period);
    EXPECT_LE(game.Get<IHuntService>().TimeLeftAsync().Result().TotalSeconds(), params->Hunts->Settings->EventDuration);

    auto& user = game.Get<Lumo::IUserService>();
    const auto tickets = [&] { return game.Me()->Collectables.Safe(CollectableType::Tickets); };
    // Takes away all tickets, so that the one from the refresh can be counted.
    user.UpdateAsync(Properties::Builder(game.Me())
                         .Collectables(game.Me()->Collectables.Decrease(CollectableType::Tickets, tickets()))
                         .Build())
        .Result();
    // One second past the period is enough for one ticket and too little for a second.
    game.World.MoveClock(Duration::FromSeconds(period + 1));
    events.RefreshTicketsAsync().Result();
    EXPECT_EQ(tickets(), 1);
}

TEST(OldPlayer, LosesNothingWhenTheGameDiesInTheHub) {
    GameRun game(GameRun::ThirtyDays());
    game.ReachScene("Main");
    game.Get<Lumo::IUserService>().UpdateAsync(Properties::Builder(game.Me()).MaxCups(98765).Build()).Result();
    // The change is written after WriteDelay at the earliest; the extra second gets clear of that
    // limit.
    game.World.Seconds(BufferedStorageService::WriteDelay + 1.0);
    // Drained before and after the frames, so work that the frames start is finished too when the
    // file is read.
    Workers::Drain();
    game.World.Frames();
    Workers::Drain();
    // Reads the file while the game still runs: it has had no chance to save on leaving.
    const Platform::Preferences onDisk(game.World.PersistentData() / "preferences.json");
    EXPECT_NE(onDisk.GetText(BufferedStorageService::ContentKey).find("98765"), std::string::npos);
}

TEST(OldPlayer, HearsThatTheGameGoesOnAsItWasEarlier) {
    const Testing::TemporaryFolder folder;
    {
        GameRun earlier(GameRun::ThirtyDays());
        earlier.ReachScene("Main");
        // Nothing may still be writing while the folder is copied.
        Workers::Drain();
        std::filesystem::copy(earlier.World.PersistentData(), folder.Path, std::filesystem::copy_options::recursive);
    }
    // Cut off in the middle, the JSON can't be read, and the game must fall back on what it kept
    // from the earlier start.
    std::filesystem::resize_file(folder.Path / "preferences.json", 2000);
    GameRun::Options options = GameRun::ThirtyDays();
    // The second run must find the damaged copy and not the prepared data of ThirtyDays.
    options.Stored.clear();
    options.Folder = folder.Path;
    GameRun game(options);
    game.ReachScene("Main");
    game.World.Seconds(1.5);
    SavePicture(game.World.World(), "game_was_damaged");
    EXPECT_EQ(game.Finger.Find("_messageText").Get<Text>()->Content(),
              "You go on as you were when you last started the game.");
    game.Finger.Tap("_acceptButton");
}

TEST(OldPlayer, HearsOnceThatNothingIsSavedAnyMore) {
    GameRun game(GameRun::ThirtyDays());
    game.ReachScene("Main");
    // A folder under this name keeps a file from being written there, and as it isn't empty, it
    // can't be removed as a plain entry either.
    std::filesystem::create_directories(game.World.PersistentData() / "preferences.json.new" / "in the way");
    const auto change = [&](int cups) {
        game.Get<Lumo::IUserService>().UpdateAsync(Properties::Builder(game.Me()).MaxCups(cups).Build()).Result();
        game.World.Seconds(BufferedStorageService::WriteDelay + 0.1);
        Workers::Drain();
        game.World.Frames(2);
    };
    change(1);
    SavePicture(game.World.World(), "nothing_is_saved");
    game.Finger.Tap("_acceptButton");
    // Another value than before, so there is something new to save; this fails as well, but must
    // not bring the message back.
    change(2);
    EXPECT_FALSE(FindByName("_acceptButton"));
}

}
