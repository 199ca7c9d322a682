#include <gmock/gmock.h>

#include "model/progress.h"
#include "screens/research/research_league_info_overlay.h"
#include "screens/research/research_league_new_overlay.h"
#include "support/garage_world.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;

namespace {

TEST(LeagueInfo, SaysWhatALeagueIsWorth) {
    GarageWorld garage;
    League league;
    league.Type = LeagueType::Silver;
    league.PlayersFactor = 1.125f;  // halves go to the even number here
    league.SoftFactor = 1.125f;     // and away from zero here
    league.CardsFactor = 0.9f;
    const auto overlay = garage.Open<ResearchLeagueInfoOverlay>(ResearchLeagueInfoContext{Share(league)});
    SavePicture(garage.World.World(), "league_info_without_cards");
    const auto textOf = [&](const char* name) { return garage.Finger.Find(name).Get<Engine::Text>()->Content(); };
    EXPECT_EQ(textOf("_titleText"), "Silver League");
    EXPECT_EQ(textOf("_notesText"), "112% of all racers get this far");
    EXPECT_EQ(textOf("_cashBonusPercentText"), "13%");
    EXPECT_EQ(textOf("_cashBonusTitleText"), "More riches");
    EXPECT_EQ(textOf("_cardsBonusTitleText"), "No bonus yet");
    EXPECT_EQ(textOf("_cardsBonusDescText"), "Cards from boxes grow in higher leagues");
    EXPECT_FALSE(Engine::FindByName("_cardsBonusPercentText"));
    EXPECT_FALSE(Engine::FindByName("_cardsBuffIcon"));
    garage.Finger.Tap("_closeButton");
    garage.World.Seconds(0.5);
    EXPECT_TRUE(Engine::FindEverywhere<ResearchLeagueInfoOverlay>().empty());
}

// The highest one unlocks none.
TEST(NewLeague, PromisesCarsOnlyWhereThereAreSome) {
    GarageWorld garage;
    League league;
    for (const std::vector<std::string>& cars : {std::vector<std::string>(), {"badger"}}) {
        league.UnlocksCars = cars;
        garage.Open<ResearchLeagueNewOverlay>(ResearchLeagueNewContext{Share(league)});
        garage.World.Seconds(1.0);
        EXPECT_EQ(Engine::FindByName("_unlockNotesText") != nullptr, !cars.empty());
        garage.Finger.Tap("_actionButton");
        garage.World.Seconds(0.5);
    }
}

}
