/*
 * Checks the looks kept in the template "boot/Assets": which picture, colour or text format a
 * value gets, what stands in when there is none, and that the enums and the pictures are fully
 * covered. The first tests ask SharedAssetsService as the game does. The last two go past it to
 * the lines beneath its object, where a line is a component whose object bears the name of an enum
 * value. A look that is added, renamed or removed must therefore agree with its enum and its
 * pictures.
 */
#include <gmock/gmock.h>

#include <set>

#include "common/looks.h"
#include "common/shared_assets_service.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/ui/image.h"
#include "model/box.h"
#include "model/car.h"
#include "model/event.h"
#include "model/params.h"
#include "model/product.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/track.h"
#include "support/picture.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;

namespace {

class AssetsTest : public testing::Test {
protected:
    // Stands before Assets, because members are built in order and the copy below is made in this
    // world.
    TestWorld World{{.HasPicture = true}};
    SharedAssetsService& Assets = *Copy<SharedAssetsService>(Templates::Load("boot/Assets")).Pointer();
    // What the lines of one kind are called.
    template <class TLook>
    std::vector<std::string> Lines() {
        std::vector<std::string> names;
        // The name comes from the line's object, not from a field, so renaming an object in the
        // template is enough to fail EveryValueHasItsLine.
        for (const TLook* line : Assets.Object().FindAll<TLook>())
            names.push_back(line->Object().Name());
        return names;
    }
    // Makes a matcher from the names of an enum, less those in "without" and plus those in "with".
    // Order doesn't matter but number does, so a line that is there twice fails as surely as a
    // missing one.
    template <class E>
    static auto Named(std::set<std::string> without = {}, std::vector<std::string> with = {}) {
        for (const EnumName& name : EnumNamesOf(E()))
            if (!without.contains(std::string(name.Name))) with.emplace_back(name.Name);
        return testing::UnorderedElementsAreArray(with);
    }
};

TEST_F(AssetsTest, ChooseByValue) {
    EXPECT_EQ(Assets.BoxIconAsync(BoxType::HuntIdol).Result(), "boxes/hunt");
    // A number that gets no picture of its own still gives an answer, here a picture for the
    // unknown, and not an exception.
    EXPECT_EQ(Assets.BoxIconAsync(BoxType(13)).Result(), "boxes/unknown");
    EXPECT_EQ(Assets.BoxIconAsync(BoxType::SurfaceEpic).Result(), "boxes/surface_epic");
    EXPECT_EQ(Assets.SurfaceIconAsync(SurfaceType::Plain).Result(), "icons/surface_plain");
    EXPECT_EQ(Assets.SurfaceIconAsync(SurfaceType::Any).Result(), "signs/question");
    EXPECT_EQ(Assets.GradeCarCardAsync(std::nullopt).Result(), "grades/car_none");
    // The same call ends in three ways: with the question mark, with the plain picture of the
    // league, and with a numbered one, where 5 leads to "master_4".
    EXPECT_EQ(Assets.LeagueResearchAsync(LeagueType::Platinum, 3).Result(), "signs/question");
    EXPECT_EQ(Assets.LeagueResearchAsync(LeagueType::Gold, 9).Result(), "leagues/gold");
    EXPECT_EQ(Assets.LeagueResearchAsync(LeagueType::Master, 5).Result(), "leagues/master_4");
    // Compared with the answer for another league and not with a fixed colour, so the shade may
    // change freely. The cell background below is checked in the same way.
    EXPECT_EQ(Assets.LeagueShineColor(LeagueType::Champion).Result(),
              Assets.LeagueShineColor(LeagueType::Platinum).Result());
    EXPECT_EQ(Assets.PilotMetaScoreSurfaceIcon(SurfaceType::Icy, GradeType::Epic, false).Result(), "skills/icy_epic");
    // Locked overrides the grade: Legendary with true gives "any_locked", while Epic with false
    // gives "icy_epic" above.
    EXPECT_EQ(Assets.PilotMetaScoreSurfaceIcon(SurfaceType::Any, GradeType::Legendary, true).Result(),
              "skills/any_locked");
    // The part from the dot on is dropped, so a replica shows the preview of its track.
    EXPECT_EQ(Assets.TrackPreviewIconAsync("greenValleyNight.replica2").Result(), "tracks/greenValleyNight");
    EXPECT_EQ(Assets.TrackPreviewIconAsync("nowhere").Result(), "signs/question");
    EXPECT_EQ(Assets.CarResearchIconWithBuffAsync("duck").Result(), "cars/duck");
    EXPECT_EQ(Assets.CarResearchIconWithBuffAsync("dodo").Result(), "signs/question");
    EXPECT_EQ(Assets.IndexedCollectableIconAsync(CollectableType::Keys, 9).Result(), "signs/question");
    EXPECT_EQ(Assets.IndexedCollectableIconAsync(CollectableType::Keys, 0).Result(), "packs/keys");
    EXPECT_EQ(Assets.CellBackgroundColorAsync(OfferType(90)).Result(),
              Assets.CellBackgroundColorAsync(OfferType::Unknown).Result());
    // A missing glow is a valid answer; EveryLineHasItsPictures lets an empty "glow" pass for the
    // same reason.
    EXPECT_FALSE(Assets.BackgroundGlowImageAsync(OfferType::NoAds1).Result());
}

TEST_F(AssetsTest, EventsShowTheirKindBeforeTheirReward) {
    const auto look = [this](VisualType type, CollectableType reward) {
        return Assets.EventBackgroundSprite(type, reward).Result();
    };
    // Daily wins over its reward. Rare gives way to Soft, which has a picture of its own among the
    // events, but not to Cups, so there the kind is shown after all.
    EXPECT_EQ(look(VisualType::Daily, CollectableType::Hard), "events/daily");
    EXPECT_EQ(look(VisualType::Rare, CollectableType::Soft), "events/soft");
    EXPECT_EQ(look(VisualType::Rare, CollectableType::Cups), "events/rare");
    // Experience has no line. The sprite falls back to the question mark, but the colour has
    // nothing to fall back on and throws.
    EXPECT_EQ(look(VisualType::Experience, CollectableType::Cups), "signs/question");
    EXPECT_THROW((void)Assets.EventShineColor(VisualType::Experience, CollectableType::Cups),
                 ArgumentOutOfRangeException);
    EXPECT_THROW((void)Assets.GradeGradientBgAsync(GradeType(7)), ArgumentOutOfRangeException);
}

TEST_F(AssetsTest, SurfacesAreWrittenInTheirColour) {
    // Red, given as 1, 0, 0, 1, is written FF0000, without the alpha. The {0} must survive, as the
    // text itself is put in later.
    EXPECT_EQ(Assets.SurfaceTextFormatAsync(SurfaceType::Icy, Color{1, 0, 0, 1}).Result(),
              "<sprite=2><uppercase><color=#FF0000>{0}</color></uppercase>");
    // Any has no sprite, hence the -1, and without a colour argument white is written.
    EXPECT_EQ(Assets.SurfaceTextFormatAsync(SurfaceType::Any).Result(),
              "<sprite=-1><uppercase><color=#FFFFFF>{0}</color></uppercase>");
}

TEST_F(AssetsTest, EveryValueHasItsLine) {
    // A new enum value without a line fails here, and so does a line whose value is gone.
    EXPECT_THAT(Lines<SurfaceLook>(), Named<SurfaceType>());
    EXPECT_THAT(Lines<GradeLook>(), Named<GradeType>());
    EXPECT_THAT(Lines<LeagueLook>(), Named<LeagueType>());
    EXPECT_THAT(Lines<BoxLook>(), Named<BoxType>({"HuntRegular", "HuntIdol", "HuntSpecial"}));  // all hunts look alike
    EXPECT_THAT(Lines<CurrencyLook>(), Named<CollectableType>({"None"}));
    // Soft and Hard are rewards and not kinds of event, but they have lines here because a rare
    // event can show its reward. Experience is left out, and the test of events above relies on
    // that.
    EXPECT_THAT(Lines<EventLook>(), Named<VisualType>({"Experience"}, {"Soft", "Hard"}));
    EXPECT_THAT(Lines<OfferLook>(), Named<OfferType>());
}

// Every picture exists; they are all on a sheet.
TEST_F(AssetsTest, EveryLineHasItsPictures) {
    std::vector<std::string> pictures;
    // Goes through the fields of every component by their type, so a new look is covered without a
    // change here. Fields that are neither a string nor a list of strings are passed over.
    for (Behaviour* line : Assets.Object().FindAll<Behaviour>())
        for (FieldBase* field : line->Fields().All()) {
            if (field->Name() == "stars" || field->Name() == "_leagueStars") continue;  // materials
            if (const auto* one = dynamic_cast<Value<std::string>*>(field)) {
                if (field->Name() == "glow" && one->Get().empty()) continue;
                // These two fields hold only the beginning of a name. "skills/icy" stands for five
                // pictures, from "skills/icy_locked" to "skills/icy_legendary", and all five must
                // exist.
                const bool isAtGrades = field->Name() == "skill" || field->Name() == "_shield";
                for (const char* grade : {"_locked", "_common", "_rare", "_epic", "_legendary"})
                    if (isAtGrades) pictures.push_back(one->Get() + grade);
                if (!isAtGrades) pictures.push_back(*one);
            } else if (const auto* several = dynamic_cast<Value<std::vector<std::string>>*>(field)) {
                // An empty list would add nothing to check and so pass unseen; it has to be
                // reported here.
                EXPECT_FALSE(several->Get().empty()) << line->Object().Name() << " has no " << field->Name();
                pictures.insert(pictures.end(), several->Get().begin(), several->Get().end());
            }
        }
    const auto params = FromJson<Shared<ParamsWrapper>>(ReadFile("assets/settings/params-master.json"));
    // A car has an entry for each level but one picture, so its id is taken from level 1 only.
    for (const Shared<CarLevel>& car : params->Cars->Levels)
        if (car->Level == 1) pictures.push_back("cars/" + car->Id);
    // Replicas share the picture of their track, as in ChooseByValue.
    for (const Shared<Track>& track : params->Races->Tracks)
        pictures.push_back("tracks/" + TrackExtensions::NonReplicatedId(track->TrackId()));

    const auto sheet = Templates::Parse(
        "<Element anchors='stretch'><With><Canvas/></With><Image anchors='stretch' color='row'/>"
        "<GridLayout name='grid' anchors='stretch' cell='80 80' spacing='8' padding='20' horizontal='Left' "
        "vertical='Top'/></Element>");
    const Ref<SceneObject> page = sheet->Copy();
    // The set drops names used by several lines and sorts the rest, so each picture has one cell
    // and the catalogue keeps its order from run to run.
    for (const std::string& name : std::set(pictures.begin(), pictures.end())) {
        const SpritePtr sprite = Sprites::Load(name);
        // Doesn't stop the test, so one run names all the missing pictures. Their cells are still
        // made, only without a sprite.
        EXPECT_TRUE(sprite) << "There is no picture \"" << name << "\".";
        const Ref<SceneObject> cell = SceneObject::CreateElement(name, *page->Child("grid"));
        Image& image = cell->Add<Image>();
        if (sprite) image.SetSprite(sprite);
    }
    World.Frames(2);
    // The catalogue is for looking at; nothing is compared with it.
    SavePicture(World.World(), "catalogue", 1125, 2436);
}

}
