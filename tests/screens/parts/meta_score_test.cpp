/*
 * Renders a pilot's skill by surface and in total, then lets an upgrade count up. Reading the
 * texts during and after the upgrade shows its order, its rounding and its sounds.
 */
#include <gmock/gmock.h>

#include "model/pilot.h"
#include "screens/parts/meta_score_view.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;

namespace {

Shared<Pilot> PilotOf(float plain, float offRoad, float icy, float rainy) {
    return Pilot::Builder().Name("Ayrton").Plain(plain).OffRoad(offRoad).Icy(icy).Rainy(rainy).Build();
}

TEST_F(HubWidgets, MetaScoreCountsUpWhatHasGrown) {
    auto& view =
        *ShowWidget("<MetaScoreView name='widget' template='hub/MetaScore' offset='0 300'/>").Get<MetaScoreView>();
    Save(Properties::Builder(PlayerRecord()).Pilot(PilotOf(10.5f, 11.5f, 12.5f, 13.5f)));
    World->Until(view.RenderAsync());
    const auto shown = [&view] {
        std::vector<std::string> texts;
        for (const SurfaceType type : {SurfaceType::Plain, SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy})
            texts.push_back(view.GetParamText(type).Content());
        return texts;
    };
    // Halves go to the even neighbour: 10.5 gives 10 and 11.5 gives 12. The total is 10.5 + 11.5 +
    // 12.5 + 13.5 = 48.
    EXPECT_THAT(shown(), ElementsAre("10", "12", "12", "14"));
    EXPECT_EQ(TextOf(view.Object(), "_valueText"), "<sprite=4>48");
    SavePicture(World->World(), "meta_score");

    // Kept as a running task, so the texts can be read halfway: off-road has arrived at 15 while
    // rainy still stands at 14.
    const Engine::Task<> upgrade = view.RenderUpgradeAsync(PilotOf(10, 12, 12, 14), PilotOf(10, 15, 12, 16.5f));
    World->Seconds(0.2);
    EXPECT_THAT(shown(), ElementsAre("10", "15", "12", "14"));  // one after the other
    World->Until(upgrade);
    EXPECT_THAT(shown(), ElementsAre("10", "15", "12", "16.5"));
    // 10 + 15 + 12 + 16.5 = 53.5, shown as 54, while the grown surface keeps its half.
    EXPECT_EQ(TextOf(view.Object(), "_valueText"), "<sprite=4>54");
    EXPECT_THAT(Audio.Played, ElementsAre("PilotLevelUpFirst 1.00", "PilotLevelUpOther 1.00", "PilotLevelUpLast 1.00"));
    SavePicture(World->World(), "meta_score_upgraded");
    // Any is no single surface and has no text of its own.
    EXPECT_THROW(view.GetParamText(SurfaceType::Any), Engine::ArgumentOutOfRangeException);
}

}
