#include <gtest/gtest.h>

#include "platform/advertisement_screen.h"
#include "platform/rate_screen.h"
#include "platform/system_dialog.h"
#include "support/picture.h"
#include "support/player.h"

using namespace Engine;
using namespace Platform;

namespace {

TEST(SystemScreens, Look) {
    TestWorld world({.HasPicture = true});
    for (int i = 0; i < 6; ++i) {
        AdvertisementScreen::Open(i % 2 == 0, {});
        world.Seconds(i);
        SavePicture(world.World(), "advertisement_" + std::to_string(i));
        FindEverywhere<AdvertisementScreen>()[0]->Object().DestroyNow();
    }
    SystemDialog::Open({.Title = "Chest of gems", .Message = "A pretended purchase: it costs nothing.", .Detail = "$4.99", .Accept = "Buy", .Cancel = "Cancel"});
    world.Frames(2);
    SavePicture(world.World(), "purchase_dialog");
    FindEverywhere<SystemDialog>()[0]->Object().DestroyNow();
    RateScreen::Open(3, {});
    world.Frames(2);
    SavePicture(world.World(), "rate");
}

}
