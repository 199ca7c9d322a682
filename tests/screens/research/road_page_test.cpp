#include <gmock/gmock.h>

#include <set>

#include "base/audio_track_service.h"
#include "common/tabs_service.h"
#include "engine/audio/audio_source.h"
#include "engine/core/file.h"
#include "engine/core/type_name.h"
#include "engine/ui/value_controls.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/event.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/tutorial.h"
#include "screens/research/research_behaviour.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "support/after_race.h"
#include "support/game_run.h"
#include "support/picture.h"
#include "support/temporary_folder.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct ResearchPage : testing::Test {
    std::optional<GameRun> Game;

    // In the hub with that many cups, and with everything up to there but for what is named.
    void Open(int cups, const std::vector<std::string>& missing = {},
              GameRun::Options options = GameRun::ThirtyDays()) {
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
        const auto has = [&](const std::string& id) { return std::ranges::find(missing, id) == missing.end(); };
        Properties player = *Game->Me();
        player.Unlockables.clear();
        const List<Rank> ranks = Game->Get<IProgressService>().ListRanksAsync(false).Result();
        for (const Shared<Rank>& rank : ranks)
            for (const Shared<Research>& research : rank->Researches)
                if (rank->Cups <= cups && has(research->Id))
                    player.Unlockables.push_back(ProgressExtensions::AsDefaultUnlockable(*research));
        std::erase_if(player.Cars, [&](const auto& car) { return !has(car->Id); });
        player.SelectedCarId = "pepper";
        player.TutorialStep = int(TutorialStep::Complete);
        player.EventsSockets.clear();
        player.MaxCups = cups;
        const int more = cups - player.Collectables.Safe(CollectableType::Cups);
        player.Collectables = player.Collectables.Increase(CollectableType::Cups, more);
        Save(Properties::Builder(Share(player)));
    }
    Properties::Builder Me() { return Properties::Builder(Game->Me()); }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    void Select(TabOptions options) { Engine::Start(Game->Get<ITabsService>().SelectAsync(options)); }
    TabType Tab() { return Game->Get<ITabsService>().CurrentTab(); }
    std::vector<std::string> Screens() { return Game->Screens(); }
    bool Sees(const char* name) { return Engine::FindByName(name) != nullptr; }
    Engine::ScrollView& Road() { return *Game->Finger.Find("researchPage").Find<Engine::ScrollView>(); }
    std::string TextOf(const char* name) { return Game->Finger.Find(name).Get<Engine::Text>()->Content(); }
    void Shoot(const std::string& name) { SavePicture(Game->World.World(), name); }
};

TEST_F(ResearchPage, WonCupsLeadToACarAndAHigherLeague) {
    Open(1530, {"car.husky", "husky"});
    Save(Me().MaxCups(1490));
    Select({.Type = TabType::Research, .NextType = TabType::Garage, .Amount = 40});
    const auto isCounting = [&] { return Game->Finger.Find("_counting").Get<Engine::AudioSource>()->IsPlaying(); };
    Game->World.Seconds(0.2);
    EXPECT_FALSE(isCounting()) << "the loading screen still covers it";
    EXPECT_EQ(TextOf("_sliderHandleText"), "1490");
    EXPECT_NE(Game->Finger.WhyNot("_currentView"), "");
    Game->World.Seconds(0.2);
    Game->Get<IAudioTrackService>().Stop(AudioTrackType::Counting);
    EXPECT_TRUE(isCounting()) << "only the coins have all been counted";
    Game->World.Seconds(0.55);
    Shoot("road_gain_1");
    EXPECT_NE(Game->Finger.WhyNot("_currentView"), "");
    EXPECT_THAT(Screens(), IsEmpty());
    Game->World.Seconds(1.6);
    Shoot("road_gain_2");
    EXPECT_EQ(Tab(), TabType::Garage);
    EXPECT_THAT(Screens(), ElementsAre("CarResearchResultOverlay", "ResearchLeagueNewOverlay"));
    EXPECT_FALSE(Sees("_unlockView"));  // the league waits until the car has gone
    Game->World.Seconds(3);
    Shoot("road_gain_3");
    Game->Finger.Tap("_actionButton");
    Game->World.Seconds(1.1);
    Shoot("road_gain_4");
    EXPECT_THAT(Screens(), ElementsAre("ResearchLeagueNewOverlay"));
    Game->World.Seconds(1.2);
    Shoot("road_gain_5");
    Game->Finger.Tap("_actionButton");
    Game->World.Seconds(0.5);
    EXPECT_THAT(Screens(), IsEmpty());
    EXPECT_EQ(Game->Me()->MaxCups, 1530);

    Select({.Type = TabType::Research, .NextType = TabType::Garage, .Amount = 40});
    Game->World.Seconds(5);
    EXPECT_EQ(Tab(), TabType::Garage);
    EXPECT_THAT(Screens(), IsEmpty());  // it is new once
}

TEST_F(ResearchPage, FramesTheNextStopAsSoonAsOneIsReached) {
    Open(1125, {"cups1120.Soft"});
    Save(Me().MaxCups(1100));
    Select({.Type = TabType::Research, .NextType = TabType::Garage, .Amount = 25});
    Game->World.RunUntil([&] { return Game->Me()->MaxCups == 1125; });
    Game->World.Frames(2);
    Shoot("road_next_stop");
    int framed = 0;
    for (const ResearchRankView* stop : Road().Object().FindAll<ResearchRankView>())
        if (stop->Object().Child("_nextObject")->ActiveSelf()) {
            EXPECT_GT(stop->Researchable()->Cups, 1125);
            ++framed;
        }
    EXPECT_EQ(framed, 1);
}

TEST_F(ResearchPage, LeadsToNewEventsUntilTheyAreOpened) {
    Open(1510);
    Game->World.Until(Game->Get<IEventsService>().RefreshEventsAsync());
    const auto next = [&](TabType wanted) {
        Select({.Type = TabType::Research, .NextType = wanted, .Amount = 10});
        Game->World.RunUntil([&] { return Tab() != TabType::Research; });
        return Tab();
    };
    EXPECT_EQ(next(TabType::Hub), TabType::Events);
    EXPECT_EQ(next(TabType::Garage), TabType::Garage);
    EXPECT_EQ(next(TabType::None), TabType::Hub);  // the game has just started
    const List<EventSocket> sockets = Game->Me()->EventsSockets;
    for (const Shared<EventSocket>& socket : sockets)
        Game->World.Until(Game->Get<IEventsService>().ViewEventAsync(socket));
    EXPECT_EQ(next(TabType::Hub), TabType::Hub);
}

// Beginners who have lost may have chosen a page that isn't open yet.
TEST_F(ResearchPage, LeadsToTheHubInPlaceOfALockedPage) {
    Open(10);
    Save(Me().TutorialStep(int(TutorialStep::TapToSpinLock)));
    Select({.Type = TabType::Research, .NextType = TabType::Garage, .Amount = 5});
    Game->World.Seconds(5);
    EXPECT_EQ(Tab(), TabType::Hub);
}

// The counters above the road lead to the shop while it rests.
TEST_F(ResearchPage, LetsThePlayerGoElsewhere) {
    Open(1580);
    Select({.Type = TabType::Research, .NextType = TabType::Hub, .Amount = 25});
    Game->World.Seconds(1.2);
    Game->Finger.Tap("hard/_button");
    EXPECT_EQ(Tab(), TabType::Shop);
    Game->World.Seconds(2);
    EXPECT_EQ(Tab(), TabType::Shop);
}

// Its own screen is missing on the disk.
TEST_F(ResearchPage, AFailureCostsThePlayerNothingElse) {
    ::Testing::TemporaryFolder assets;
    std::filesystem::copy("assets", assets.Path, std::filesystem::copy_options::recursive);
    std::filesystem::remove(assets.Path / "templates/Overlays/CarResearchResultOverlay.xml");
    GameRun::Options options = GameRun::ThirtyDays();
    options.Assets = assets.Path;
    Open(1530, {"car.mudlark", "mudlark", "cups1380.MagicDice"}, std::move(options));
    const int dice = Game->Me()->Collectables.Safe(CollectableType::MagicDice);
    Save(Me().MaxCups(1490));
    Game->World.ExpectError("template");
    Select({.Type = TabType::Research, .NextType = TabType::Garage, .Amount = 40});
    Game->World.Seconds(5);
    EXPECT_EQ(Tab(), TabType::Garage);
    EXPECT_EQ(Game->Me()->Collectables.Safe(CollectableType::MagicDice), dice + 1);
    EXPECT_THAT(Screens(), ElementsAre("ResearchLeagueNewOverlay"));
    Game->Finger.Tap("_actionButton");
    Game->World.Seconds(0.5);
    EXPECT_THAT(Screens(), IsEmpty());
    Select({.Type = TabType::Research});
    Game->World.Seconds(0.5);
    Game->Finger.Tap("_backButton");
    EXPECT_EQ(Tab(), TabType::Hub);
}

TEST_F(ResearchPage, ACarOutOfABoxBringsCardsAtItsStop) {
    Open(2649, {"car.ferry", "car.husky", "husky"});
    const auto ferry = [&] { return *std::ranges::find(Game->Me()->Cars, "ferry", &Car::Id); };
    const int cards = ferry()->Count;
    const List<CarLevel>& levels = ParamsOf(Game->Get<Lumo::IParamsService>())->Cars->Levels;
    const int needed = CarExtensions::FindLevel(levels, "ferry", ferry()->Level + 1)->RequiresCount;
    Select({.Type = TabType::Research});
    Game->World.Seconds(0.5);
    EXPECT_THAT(Screens(), ElementsAre("CarResearchResultOverlay", "CarRewardOverlay"));  // the husky comes first
    Game->World.Seconds(3);
    Game->Finger.Tap("_actionButton");
    Game->World.Seconds(1.5);
    EXPECT_THAT(Screens(), ElementsAre("CarRewardOverlay"));
    Shoot("road_cards");
    EXPECT_EQ(ferry()->Count, cards + needed);
    const List<IUnlockable>& received = Game->Me()->Unlockables;
    for (const char* id : {"car.ferry", "car.husky"})
        EXPECT_TRUE(std::ranges::any_of(received, [&](const auto& one) { return one->ResearchId == id; })) << id;
}

TEST_F(ResearchPage, GivesEverythingOnceHoweverThePlayerHurries) {
    Open(1200, {"cups485.Soft", "cups1120.Soft"});
    const int before = Game->Me()->Collectables.Safe(CollectableType::Soft);
    for (int i = 0; i < 4; ++i) {
        Select({.Type = TabType::Research});
        Game->World.Frames(i);
        Select({.Type = TabType::Hub});
        Game->World.Frames(i);
    }
    Select({.Type = TabType::Research});
    Game->World.Seconds(5);
    EXPECT_EQ(Game->Me()->Collectables.Safe(CollectableType::Soft), before + 350 + 750);
}

TEST_F(ResearchPage, ItsStopsShowWhatWasTaken) {
    Open(1200, {"rank31.Soft"});
    Select({.Type = TabType::Research});
    Game->World.Seconds(3);
    int taken = 0;
    for (ResearchRankView* stop : Road().Object().FindAll<ResearchRankView>())
        if (stop->Researchable()->Cups <= 1200)
            for (const ResearchItemView* gift : stop->Object().FindAll<ResearchItemView>())
                if (const Engine::SceneObject* check = gift->Object().Child("_check")) {
                    EXPECT_TRUE(check->ActiveSelf()) << stop->Researchable()->Cups;
                    ++taken;
                }
    EXPECT_GT(taken, 0);
}

// The game ends while one of two boxes is closed: the player gets what was in them, and gets it once.
TEST_F(ResearchPage, BoxesAreOpenedOnceWhereverTheGameEnds) {
    const auto openAll = [&] {
        TapOn(Game->World, [&] { return Screens().empty() && Game->Me()->OwedBoxes.empty(); });
        const Pilot& pilot = *Game->Me()->Pilot;
        return std::pair(pilot.Plain + pilot.OffRoad + pilot.Icy + pilot.Rainy, Game->Me()->BoxSeedIndex);
    };
    Open(1000, {"cups410.box", "cups1000.box"});
    const int paid = Game->Me()->BoxSeedIndex;
    std::vector<std::string> kept;
    Select({.Type = TabType::Research});
    Game->World.Seconds(1);
    EXPECT_THAT(Screens(), ElementsAre("BoxResultOverlay"));
    kept.push_back(Game->Leave());
    TapOn(Game->World, [&] { return Game->Me()->OwedBoxes.empty(); });
    kept.push_back(Game->Leave());
    const auto won = openAll();
    EXPECT_EQ(won.second, paid + 2);

    for (const std::string& stored : kept) {
        GameRun::Options options = GameRun::ThirtyDays();
        options.Stored = stored;
        Game.reset();
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
        Game->World.Seconds(1);
        EXPECT_EQ(openAll(), won);
        Select({.Type = TabType::Research});
        Game->World.Seconds(1);
        EXPECT_THAT(Screens(), IsEmpty());
    }
}

TEST_F(ResearchPage, TheWholeRoadIsThere) {
    Open(2649);
    Select({.Type = TabType::Research});
    Game->World.Seconds(0.5);
    const float home = Road().Offset().Y;
    const float length = Road().Content().Size().Y;
    std::vector<std::string> leagues;
    int specialCount = 0;
    std::set<int> next;  // stops that are framed
    for (float offset = length - 2436.0f; offset >= 0.0f; offset -= 600.0f) {
        Road().SetOffset({0.0f, offset});
        Game->World.Frames(2);
        const std::string league = TextOf("_currentView/_leagueTitleText");
        if (leagues.empty() || leagues.back() != league) {
            leagues.push_back(league);
            Game->World.Seconds(0.4);
            Shoot("road_league_" + std::to_string(leagues.size()));
        }
        // The cells touch, from the lower edge of the screen to the upper one or the end of the road.
        std::vector<std::pair<float, float>> cells;
        for (const ResearchCellView* cell : Road().Object().FindAll<ResearchCellView>()) {
            const float from = cell->Object().AnchoredPosition().Y;
            cells.emplace_back(from, from + cell->Object().Size().Y);
        }
        std::ranges::sort(cells);
        const float top = length - offset;
        float covered = top - 2436.0f;
        for (const auto& [from, to] : cells)
            if (from <= covered) covered = std::max(covered, to);
        EXPECT_GE(covered, std::min(top, length - ResearchRoad::PaddingTop)) << offset;
        // The one that stands for all special events has a picture of its own.
        for (const ResearchEventView* cell : Road().Object().FindAll<ResearchEventView>()) {
            const bool isSpecial = dynamic_cast<const Event&>(*cell->Researchable()).IsSpecial();
            const Engine::SceneObject& card = *cell->Object().Child("card");
            EXPECT_EQ(card.Child("_specialLayout")->ActiveSelf(), isSpecial);
            EXPECT_FALSE(isSpecial && card.Child("_rewardLayout")->ActiveSelf());
            specialCount += isSpecial;
        }
        for (const ResearchRankView* cell : Road().Object().FindAll<ResearchRankView>())
            if (cell->Object().Child("_nextObject")->ActiveSelf()) next.insert(cell->Researchable()->Cups);
        // What a league shows fills its cell.
        for (const ResearchLeagueView* cell : Road().Object().FindAll<ResearchLeagueView>()) {
            float height = 0.0f;
            for (const Engine::SceneObject* part : cell->Object().Child("column")->Children())
                if (part->ActiveSelf()) height += part->Size().Y;
            EXPECT_EQ(height, cell->Object().Size().Y) << cell->Researchable()->Cups;
        }
    }
    EXPECT_THAT(leagues, ElementsAre("Wooden League", "Bronze League", "Silver League", "Golden League",
                                     "Platinum League", "Diamond League", "Masters' League", "Champions' League"));
    EXPECT_GT(specialCount, 0);
    const List<Rank> ranks = Game->Get<IProgressService>().ListRanksAsync(false).Result();
    EXPECT_THAT(next,
                ElementsAre((*std::ranges::find_if(ranks, [](const auto& one) { return one->Cups > 2649; }))->Cups));
    Game->Finger.Tap("_scrollButton");
    Game->World.Seconds(0.8);
    EXPECT_NEAR(Road().Offset().Y, home, 1.0f);
    EXPECT_FALSE(Sees("_scrollButton"));

    Game->Finger.Tap("_currentView");
    Game->World.Seconds(0.5);
    Shoot("league_info");
    EXPECT_THAT(Screens(), ElementsAre("ResearchLeagueInfoOverlay"));
}

TEST_F(ResearchPage, LockedRewardsSayHowToGetThere) {
    Open(2520);
    Select({.Type = TabType::Research});
    Game->World.Seconds(0.5);
    EXPECT_FALSE(Sees("_bubbleHintView"));
    for (ResearchRankView* cell : Road().Object().FindAll<ResearchRankView>())
        if (cell->Researchable()->Cups == 2610) Game->Finger.Tap(*cell->Object().Find<ResearchItemView>());
    Game->World.Frames(2);
    Shoot("road_hint");
    EXPECT_TRUE(Sees("_bubbleHintView"));
    Game->Finger.DragBy(Engine::Vector2{200, 1200}, {0, -200});
    EXPECT_FALSE(Sees("_bubbleHintView"));
}

}
