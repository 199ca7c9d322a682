/*
 * Builds the cells that a race shows at its end and reads back their texts, marks and colours. The
 * fixture registers services, creates a world with a picture and parses a grid, into which Add
 * copies a cell's template and renders one reward. What a box cell shows depends both on its
 * socket and on the boxes service, which the test changes between two cells.
 */
#include <gtest/gtest.h>

#include "common/shared_assets_service.h"
#include "model/box.h"
#include "model/progress.h"
#include "screens/parts/box_reward_cell_behaviour.h"
#include "screens/parts/collectable_reward_cell_behaviour.h"
#include "screens/parts/race_reward_places_behaviour.h"
#include "support/picture.h"
#include "support/race_world.h"
#include "support/silent_services.h"
#include "support/test_context.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Ui;

namespace {

class RewardCells : public testing::Test {
protected:
    // The services are registered before the world is created and the first template loaded, so
    // that whatever asks for them finds them.
    RewardCells() {
        Services.Add<Lumo::ILocalizationService>(Texts);
        Services.Container.Factory<Tavren::Services::IAssetsService>(
            [] { return Tavren::Services::SharedAssetsService::Instance(); });
        Services.Add<Tavren::Services::IBoxesService>(Boxes);
        World.emplace(TestWorldOptions{.HasPicture = true});
        Copy(Templates::Load("boot/Assets"));
        Screen = Templates::Parse(
                     "<Image anchors='stretch' topColor='sky' bottomColor='sea'><With><Canvas/></With>"
                     "<GridLayout name='cells' anchors='stretch' padding='40 300 40 40' spacing='30' "
                     "cell='330 330'/></Image>")
                     ->Copy();
    }

    template <class Cell, class Reward>
    Cell& Add(const char* path, Reward reward) {
        // The copy goes into the shared grid and stays there, so each cell added by the test
        // appears in the one picture at the end. The returned reference is valid as long as the
        // screen is.
        Cell& cell = *Copy<Cell>(Templates::Load(path), Screen->Child("cells")).Pointer();
        cell.Render(reward);
        return cell;
    }
    static std::string TextOf(const Behaviour& view, const char* name) {
        // Text that isn't found counts as hidden. A misspelt name would give the same answer, so a
        // check for "hidden" should stand beside one that finds the name.
        for (const Text* text : view.Object().FindAll<Text>())
            if (text->Object().Name() == name) return text->Content();
        return "hidden";
    }
    static int ShownMarks(const Behaviour& cell) {
        int shown = 0;
        // Each comparison adds 1 or 0, so images whose names begin otherwise don't count.
        for (const Image* mark : cell.Object().FindAll<Image>())
            shown += mark->Object().Name().starts_with("step");
        return shown;
    }

    // The order of these members matters: they are destroyed from the last to the first, so the
    // screen and the world go while the services and what these refer to still exist.
    TestServices Services;
    GameTexts Texts;
    Tavren::Services::RaceBoxes Boxes;
    std::optional<TestWorld> World;
    Ref<SceneObject> Screen;
};

TEST_F(RewardCells, ShowWhatWasWonAndLost) {
    const auto collectable = [&](CollectableType type, int amount) -> CollectableRewardCellBehaviour& {
        return Add<CollectableRewardCellBehaviour>("race/CollectableRewardCell", Collectable(type, amount));
    };
    const auto box = [&](Shared<BoxSocket> socket) -> BoxRewardCellBehaviour& {
        return Add<BoxRewardCellBehaviour>("race/BoxRewardCell", socket);
    };
    EXPECT_EQ(TextOf(collectable(CollectableType::Soft, 12480), "_amountText"), "12480");
    // A loss keeps its minus sign and turns red; the gain above has no sign.
    CollectableRewardCellBehaviour& lost = collectable(CollectableType::Cups, -8);
    EXPECT_EQ(TextOf(lost, "_amountText"), "-8");
    EXPECT_EQ(lost.Object().Find<Text>()->Color(), (Color{1, 0, 0, 1}));

    BoxRewardCellBehaviour& steps = box(BoxSocket::Builder().Build());
    EXPECT_EQ(ShownMarks(steps), 2);
    EXPECT_EQ(TextOf(steps, "_amountText"), "hidden");
    // The service holds this same object, so the change reaches cells rendered from now on. The
    // cell above was rendered before and had its two marks.
    Boxes.RacesUntilBox = 4;  // one of them gives none
    EXPECT_EQ(ShownMarks(box(BoxSocket::Builder().Build())), 0);
    const auto silver = Share(Box{.Type = BoxType::Silver});
    // A socket that holds a box gets words in place of the marks; no socket at all means that
    // there was no room.
    BoxRewardCellBehaviour& full = box(BoxSocket::Builder().StreakIndex(3).Box(silver).Build());
    EXPECT_EQ(TextOf(full, "_amountText"), "New box!");
    EXPECT_EQ(ShownMarks(full), 0);
    EXPECT_EQ(TextOf(box(nullptr), "_amountText"), "No room for a box");

    // 12 is among them because its last digit alone would suggest "nd". Only the first three
    // places shine.
    const struct {
        int Place;
        const char* Ending;
        bool Shines;
    } places[] = {{1, "st", true}, {2, "nd", true}, {3, "rd", true}, {4, "th", false}, {12, "th", false}};
    for (const auto& [place, ending, shines] : places) {
        const auto& badge = Add<RaceRewardPlacesBehaviour>("race/RaceRewardPlaces", place);
        EXPECT_EQ(TextOf(badge, "_placeText"), std::to_string(place));
        EXPECT_EQ(TextOf(badge, "_endingText"), ending);
        EXPECT_EQ(badge.Object().Child("_shineLayout")->ActiveSelf(), shines);
    }
    World->Frames(2);
    SavePicture(World->World(), "reward_cells", 1125, 2436);
}

}
