/*
 * Opens the rating overlay in the hub fixture and reads the player's RateIndex after each way out
 * of it. Closing counts a closing and leaves the question open, while the second button settles
 * it.
 */
#include <gmock/gmock.h>

#include "model/race.h"
#include "model/rate.h"
#include "platform/build_settings.h"
#include "screens/hub/rate_us_overlay.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(HubWidgets, RatingIsAskedUntilAnswered) {
    // The overlay has to note this base of 7 as the last race index shown.
    Save(Properties::Builder(PlayerRecord()).RaceIndex(Share(RaceIndex{.Base = 7})));
    Open<RateUsOverlay>();
    SavePicture(World->World(), "rate_us");
    EXPECT_EQ(PlayerRecord()->RateIndex->LastRaceIndexShown, 7);
    Player player(*World);
    player.Tap("_closeButton");
    EXPECT_FALSE(PlayerRecord()->RateIndex->Clicked);
    EXPECT_EQ(PlayerRecord()->RateIndex->Closings, 1);

    for (const char* supportLink : {"", "https://example.org"}) {
        Platform::SetSettings({.SupportLink = supportLink});
        Open<RateUsOverlay>();
        player.Tap("_secondaryActionButton");
        World->Frames(2);
        EXPECT_TRUE(PlayerRecord()->RateIndex->Clicked);
        EXPECT_THAT(Ui->Overlays(), IsEmpty());
        if (Privacy.Opened.empty()) player.Tap("_acceptButton");  // of the thanks
    }
    EXPECT_THAT(Privacy.Opened, ElementsAre("support"));
    // The settings were replaced through Platform and not through the fixture, so the defaults are
    // put back by hand.
    Platform::SetSettings({});
}
