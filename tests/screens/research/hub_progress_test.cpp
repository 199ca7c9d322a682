#include "screens/research/hub_progress_view.h"

#include "model/progress.h"
#include "support/driven_race.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;

TEST_F(HubWidgets, ProgressLeadsToTheResearchRoad) {
    Params.Params = DrivenRace::GameParams();
    Save(Properties::Builder(PlayerRecord()).MaxCups(30).Collectables({{CollectableType::Cups, 30}}));
    SceneObject& strip = ShowWidget("<HubProgressView name='widget' template='hub/HubProgress'/>");
    World->Frames(2);
    EXPECT_EQ(TextOf(strip, "_cupsText"), "30");
    SavePicture(World->World(), "hub_progress");
    Player(*World).Tap("widget");
    ASSERT_EQ(Tabs.Selected.size(), 1u);
    EXPECT_EQ(Tabs.Selected[0].Type, TabType::Research);
}
