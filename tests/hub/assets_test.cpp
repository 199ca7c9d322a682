/*
 * Asks the picture catalogue loaded from boot/Assets for sprite names and colours, and checks
 * which entry is chosen for ordinary values, for values that get a fallback and for values that
 * throw. The fixture builds a world first and then its own copy of the catalogue, which the tests
 * read through getters whose Result is taken at once. The last test goes the other way: it walks
 * the catalogue's lists by field name, loads each sprite and lays the pictures out on one page to
 * be saved.
 */
#include <gmock/gmock.h>

#include "common/shared_assets_service.h"
#include "engine/ui/image.h"
#include "model/box.h"
#include "model/car.h"
#include "model/event.h"
#include "model/product.h"
#include "model/progress.h"
#include "model/track.h"
#include "support/picture.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;
using Tavren::Services::SharedAssetsService;

namespace {

class AssetsTest : public testing::Test {
protected:
    // Members are built in the order they are declared, so the world stands before the template is
    // loaded and copied below; the order must stay.
    TestWorld World{{.HasPicture = true}};
    SharedAssetsService& Assets = *Copy<SharedAssetsService>(Templates::Load("boot/Assets")).Pointer();
    // The names in a list of the catalogue.
    std::vector<std::string> List(const char* name) {
        // The cast checks nothing at run time, so the name must belong to a field that really
        // holds a vector of strings.
        return static_cast<Value<std::vector<std::string>>*>(Assets.Fields().Find(name))->Get();
    }
};

TEST_F(AssetsTest, ChooseByValue) {
    EXPECT_EQ(Assets.BoxIconAsync(BoxType::HuntIdol).Result(), "boxes/hunt");
    // A number cast to the enum gets the fallback picture, not an exception.
    EXPECT_EQ(Assets.BoxIconAsync(BoxType(12)).Result(), "boxes/unknown");
    EXPECT_EQ(Assets.BoxIconAsync(BoxType::SurfaceEpic).Result(), "boxes/surface_epic");
    EXPECT_EQ(Assets.SurfaceIconAsync(SurfaceType::Plain).Result(), "icons/surface_plain");
    EXPECT_EQ(Assets.SurfaceIconAsync(SurfaceType::Any).Result(), "signs/question");
    EXPECT_EQ(Assets.GradeCarCardAsync(std::nullopt).Result(), "grades/car_none");
    // Three outcomes of one getter: Platinum at 3 gets the question sign, Gold at 9 a picture
    // without a number, and Master at 5 one with the number in its name.
    EXPECT_EQ(Assets.LeagueResearchAsync(LeagueType::Platinum, 3).Result(), "signs/question");
    EXPECT_EQ(Assets.LeagueResearchAsync(LeagueType::Gold, 9).Result(), "leagues/gold");
    EXPECT_EQ(Assets.LeagueResearchAsync(LeagueType::Master, 5).Result(), "leagues/master_5");
    // Comparing two results instead of a written colour lets the catalogue change its shade
    // without touching the test.
    EXPECT_EQ(Assets.LeagueShineColor(LeagueType::Champion).Result(),
              Assets.LeagueShineColor(LeagueType::Platinum).Result());
    EXPECT_EQ(Assets.PilotMetaScoreSurfaceIcon(SurfaceType::Icy, GradeType::Epic, false).Result(), "skills/icy_epic");
    // With the flag set the grade no longer shows in the name: Legendary gives any_locked.
    EXPECT_EQ(Assets.PilotMetaScoreSurfaceIcon(SurfaceType::Any, GradeType::Legendary, true).Result(),
              "skills/any_locked");
    // What follows the dot is dropped, so a replica shares the picture of its track.
    EXPECT_EQ(Assets.TrackPreviewIconAsync("greenValleyNight.replica2").Result(), "tracks/greenValleyNight");
    EXPECT_EQ(Assets.IndexedCollectableIconAsync(CollectableType::Keys, 9).Result(), "signs/question");
    EXPECT_EQ(Assets.IndexedCollectableIconAsync(CollectableType::Keys, 0).Result(), "packs/keys");
    EXPECT_EQ(Assets.CellBackgroundColorAsync(OfferType(90)).Result(),
              Assets.CellBackgroundColorAsync(OfferType::Unknown).Result());
    // Here a missing picture is an empty result, not a question sign, so callers must be ready for
    // none.
    EXPECT_FALSE(Assets.BackgroundGlowImageAsync(OfferType::NoAds1).Result());
}

// Daily keeps its own background even with a Hard reward. Rare gives way to a Soft reward but
// keeps its own picture for Cups, and Experience with Cups ends at the question sign.
TEST_F(AssetsTest, EventsShowTheirKindBeforeTheirReward) {
    const auto look = [this](VisualType type, CollectableType reward) {
        return Assets.EventBackgroundSprite(type, reward).Result();
    };
    EXPECT_EQ(look(VisualType::Daily, CollectableType::Hard), "events/daily");
    EXPECT_EQ(look(VisualType::Rare, CollectableType::Soft), "events/soft");
    EXPECT_EQ(look(VisualType::Rare, CollectableType::Cups), "events/rare");
    EXPECT_EQ(look(VisualType::Experience, CollectableType::Cups), "signs/question");
    // The same pair that just gave a question sign as a sprite throws when asked for a colour.
    EXPECT_THROW((void)Assets.EventShineColor(VisualType::Experience, CollectableType::Cups),
                 ArgumentOutOfRangeException);
    EXPECT_THROW((void)Assets.GradeGradientBgAsync(GradeType(7)), ArgumentOutOfRangeException);
}

TEST_F(AssetsTest, SurfacesAreWrittenInTheirColour) {
    // Red at full strength is written as FF0000 and alpha is left out. The {0} stays in the text
    // for the caller to fill.
    EXPECT_EQ(Assets.SurfaceTextFormatAsync(SurfaceType::Icy, Color{1, 0, 0, 1}).Result(),
              "<sprite=2><uppercase><color=#FF0000>{0}</color></uppercase>");
    EXPECT_EQ(Assets.SurfaceTextFormatAsync(SurfaceType::Any).Result(),
              "<sprite=-1><uppercase><color=#FFFFFF>{0}</color></uppercase>");
}

// Every picture of the catalogue exists; they are all on a sheet.
TEST_F(AssetsTest, HaveTheirPictures) {
    // The fields are looked up by these texts, so renaming one in the service shows up when the
    // test runs, not when it is compiled.
    const char* const lists[] = {"_trackPreviewRoundedIcons", "_boxSprites",
                                 "_leagueResearchSprites",    "_gradeCardSprites",
                                 "_gradeCarCardSprites",      "_rouletteShieldIcons",
                                 "_rouletteSurfaceIcons",     "_purchaseSpecialTypeIcons",
                                 "_eventBackgroundSprites",   "_eventBackgroundResearchSprites",
                                 "_leagueGradientSprites",    "_gradeGradientBgSprites",
                                 "_collectableIcons",         "_carResearchIcons",
                                 "_gradeCardShineSprites",    "_collectableRewardSprites",
                                 "_collectableBigIcons",      "_indexedCollectableIcons"};
    const auto sheet = Templates::Parse(
        "<Element anchors='stretch'><With><Canvas/></With><Image anchors='stretch' color='row'/>"
        "<GridLayout name='grid' anchors='stretch' cell='112 112' spacing='12' padding='20' horizontal='Left' "
        "vertical='Top'/></Element>");
    const Ref<SceneObject> page = sheet->Copy();
    for (const char* list : lists)
        for (std::string name : List(list)) {
            // Keeps what follows the first colon. Without a colon find gives npos, and npos + 1
            // wraps round to 0, so a plain name stays whole.
            name = name.substr(name.find(':') + 1);
            const SpritePtr sprite = Sprites::Load(name);
            // An EXPECT lets the loop go on, so one run names each missing picture; its cell is
            // still made, just without a sprite.
            EXPECT_TRUE(sprite) << name;
            const Ref<SceneObject> cell = SceneObject::CreateElement(name, *page->Child("grid"));
            Image& image = cell->Add<Image>();
            if (sprite) image.SetSprite(sprite);
        }
    World.Frames(2);
    SavePicture(World.World(), "catalogue", 1125, 2436);
}

}
