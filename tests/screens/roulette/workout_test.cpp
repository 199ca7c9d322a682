#include <gmock/gmock.h>

#include "data_rules/game_data.h"
#include "model/pilot.h"
#include "screens/roulette/roulette_overlay.h"
#include "services/roulette/roulette_service.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using Engine::Clock;

namespace {

// The ring, with the game's own data.
class Workout : public HubWidgets {
protected:
    std::optional<::Player> Finger;

    void SetUp() override {
        Params.Params = Tavren::Data::ReadGameData("assets/params").Params;
        HubWidgets::SetUp();
        Finger.emplace(*World);
    }
    void Open(CompositeCollectable held, RouletteIndex::Builder index) {
        Save(Properties::Builder(PlayerRecord())
                 .Collectables(std::move(held))
                 .Pilot(Pilot::Builder().Plain(40).OffRoad(30).Icy(20).Rainy(10).Build())
                 .RouletteIndex(index.Build()));
        const auto items = World->Until(Services.Container.Get<Tavren::Services::IRouletteService>().ListAsync());
        World->Until(Ui->OpenOverlayAsync<RouletteOverlay>(Share(RouletteContext{items})));
        World->Seconds(0.5);
    }
    std::string Top() const {
        if (Ui->Overlays().empty()) return {};
        const Lumo::IOverlayBase& top = *Ui->Overlays().back();
        return std::string(Engine::ShortTypeName(typeid(top)));
    }
    RouletteIndex Index() const { return *PlayerRecord()->RouletteIndex; }
    int Held(CollectableType type) const { return PlayerRecord()->Collectables.Safe(type); }
    // What the places say on which the light has stopped.
    std::vector<RouletteValue> Chosen() const {
        std::vector<RouletteValue> values;
        const std::vector<RouletteItemView*> places = Engine::FindEverywhere<RouletteItemView>();
        for (std::size_t i = 0; i < places.size(); ++i)
            if (places[i]->Object().Child("_bgImage")->Get<Engine::Image>()->Color().R > 0.9f)
                values.push_back(Params.Params->Roulette->Values[i]->Values[0]);
        return values;
    }
    void Shoot(const std::string& name) { SavePicture(World->World(), "workout_" + name); }
};

TEST_F(Workout, StopsOnWhatThePilotGets) {
    Open({{CollectableType::SimpleDumbbell, 50}, {CollectableType::Cups, 1}},
         RouletteIndex::Builder().SpinCount(7).FreeSpinCount(1).SkipTimerCount(1));
    const Shared<Pilot> before = PlayerRecord()->Pilot;
    Finger->Tap("_spinButtonView");
    World->Seconds(1);
    EXPECT_NE(Finger->WhyNot("_closeButton"), "");
    World->RunUntil([&] { return Chosen().size() == 3; });
    Shoot("stops");
    const std::vector<RouletteValue> chosen = Chosen();
    World->RunUntil([&] { return Top() == "PilotUpgradeResultOverlay"; });

    for (const SurfaceType surface : {SurfaceType::Plain, SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy}) {
        float points = PilotExtensions::SurfaceMetaScore(*before, surface);
        for (const RouletteValue& value : chosen)
            if (value.Surface == surface) points += float(value.Count);
        EXPECT_EQ(PilotExtensions::SurfaceMetaScore(*PlayerRecord()->Pilot, surface), points)
            << Engine::EnumText(surface);
    }
    // The free workout goes first, and a skipped rest leaves the way free for another one.
    EXPECT_EQ(Held(CollectableType::SimpleDumbbell), 50);
    EXPECT_EQ(Index().SpinCount, 8);
    EXPECT_EQ(Index().FreeSpinCount, 0);
    World->Seconds(6);
    Finger->Tap("_actionButton");
    World->Seconds(2);
    EXPECT_EQ(Finger->WhyNot("_spinButtonView"), "");
}

TEST_F(Workout, ThatFailsLetsThePlayerGo) {
    Open({{CollectableType::SimpleDumbbell, 50}, {CollectableType::Cups, 1}}, RouletteIndex::Builder());
    User.IsBroken = true;
    World->ExpectError("The disk is full.");
    Finger->Tap("_spinButtonView");
    World->Seconds(1);
    EXPECT_EQ(Index().SpinCount, 0);
    User.IsBroken = false;
    Finger->Tap("_spinButtonView");
    World->RunUntil([&] { return Top() == "PilotUpgradeResultOverlay"; });
    EXPECT_EQ(Held(CollectableType::SimpleDumbbell), 40);
}

TEST_F(Workout, IsFollowedByARestThatCanBeShortened) {
    const Engine::DateTime now = Clock::Now();
    const auto resting = [&](double minutes) {
        return RouletteIndex::Builder()
            .NextSpinAvailableAt(now + Engine::Duration::FromMinutes(minutes))
            .LastFreeSpinRefreshAt(now)
            .LastSkipTimerRefreshAt(now);
    };
    Open({{CollectableType::Hard, 5}, {CollectableType::Cups, 1}}, resting(102));
    SceneObject& screen = Engine::FindEverywhere<RouletteOverlay>()[0]->Object();
    EXPECT_EQ(TextOf(screen, "_hardValueText"), "15");
    const auto price = [&] { return Finger->Find("_lockView/_priceText").Get<Engine::Text>()->Content(); };
    EXPECT_NE(price(), "Free");
    Save(Properties::Builder(PlayerRecord()).RouletteIndex(resting(102).FreeSpinCount(1).Build()));
    World->Seconds(1);
    EXPECT_EQ(price(), "Free");
    for (int watched = 1; watched <= 3; ++watched) {
        Finger->Tap("_adsButton");
        World->Seconds(0.5);
        EXPECT_EQ(Ads.RewardedCount, watched);
    }
    EXPECT_EQ(TextOf(screen, "_hardValueText"), "2");
    Finger->Tap("_adsButton");
    World->Seconds(0.5);
    EXPECT_EQ(Ads.RewardedCount, 3);
    Shoot("no_more_ads");
    World->Seconds(2);
    EXPECT_EQ(Finger->WhyNot("_adsButton"), "");
    Finger->Tap("_hardButton");
    World->Seconds(1);
    EXPECT_EQ(Held(CollectableType::Hard), 3);
    EXPECT_EQ(Finger->WhyNot("_spinButtonView"), "");
}

}
