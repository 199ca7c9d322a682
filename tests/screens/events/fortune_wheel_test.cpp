#include <gmock/gmock.h>

#include "model/event.h"
#include "model/params.h"
#include "model/player.h"
#include "model/race.h"
#include "model/wheel.h"
#include "screens/events/fortune_wheel_overlay.h"
#include "services/events/events_service.h"
#include "support/game_run.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// After a race that asked for the third place.
Shared<RaceRewardsContext> RaceWithPlace(int place) {
    List<RaceSubject> subjects;
    for (int one = 1; one <= 6; ++one)
        subjects.push_back(RaceSubject::Builder()
                               .Type(one == place ? RaceSubjectType::Player : RaceSubjectType::Rival)
                               .ResultPlace(one)
                               .Build());
    return Share(RaceRewardsContext{
        RaceResult::Builder().Race(Share(Race())).Chain(Share(Chain{.RequiredPlace = 3})).Subjects(subjects).Build()});
}

// With a different number of coins in each place.
class WheelOfCoins : public HubWidgets {
protected:
    std::optional<::Player> Finger;
    std::vector<TabType> Ways;

    void SetUp() override {
        WheelWrapper wheel{.Settings = Share(WheelSettings{20})};
        for (int coins = 1; coins <= 20; ++coins) {
            const std::string text = "soft:" + std::to_string(coins);
            wheel.Values.push_back(Share(
                WheelValuePool{.RewardText = text, .WinRate = 1.0f, .Reward = WheelExtensions::TryGetReward(text)}));
        }
        Params.Params = ParamsWrapper::Builder(Params.Params).Wheel(Share(wheel)).Build();
        HubWidgets::SetUp();
        Finger.emplace(*World);
    }
    void Open(int place) {
        const auto screen = World->Until(Ui->OpenOverlayAsync<FortuneWheelOverlay>(RaceWithPlace(place)));
        screen->ContinueListener().Subscribe([this](RaceContinue way) { Ways.push_back(way.Tab); });
    }
    int Coins() const { return PlayerRecord()->Collectables.Safe(CollectableType::Soft); }
    std::string AtTheArrow() {
        const float arrow = Finger->Find("_arrowObject").Position().X;
        for (const WheelRewardView* view : Engine::FindEverywhere<WheelRewardView>())
            if (std::abs(view->Object().Position().X - arrow) < 2.0f) return TextOf(view->Object(), "_countText");
        return "between two";
    }
    // Pays at once, and shows at the end what it was.
    void ExpectSpin(const char* button) {
        const int before = Coins();
        Finger->Tap(button);
        World->Frames(2);
        const std::string won = "x" + std::to_string(Coins() - before);
        EXPECT_NE(won, "x0");
        World->RunUntil([&] { return Ui->Overlays().size() == 2; });
        EXPECT_EQ(AtTheArrow(), won);
        World->Seconds(0.5);
        Finger->Tap("_actionButton");
        World->Seconds(0.5);
        EXPECT_EQ("x" + std::to_string(Coins() - before), won);
        // The next spin has a strip of its own.
        EXPECT_EQ(Finger->Find("_scrollRect").Get<Engine::ScrollView>()->Offset().X, 0.0f);
    }
};

TEST_F(WheelOfCoins, StopsOnWhatItHasPaid) {
    Open(3);
    ExpectSpin("_spinButton");
    Ads.Watched = false;
    Finger->Tap("_adButton");
    World->Seconds(0.5);
    Ads.Watched = true;
    ExpectSpin("_adButton");
    EXPECT_EQ(Ads.RewardedCount, 2);
    EXPECT_EQ(Finger->WhyNot("_purchaseButton"), "");
    Finger->Tap("_closeButton");
    EXPECT_THAT(Ways, ElementsAre(TabType::Events));
}

TEST_F(WheelOfCoins, LetsThePlayerGoWhenASpinFails) {
    Open(1);
    User.IsBroken = true;
    World->ExpectError("The disk is full.");
    Finger->Tap("_spinButton");
    World->Seconds(0.5);
    EXPECT_EQ(Coins(), 0);
    Finger->Tap("_closeButton");
    EXPECT_THAT(Ways, ElementsAre(TabType::Events));
}

TEST_F(WheelOfCoins, IsNotForAMissedPlace) {
    Open(4);
    EXPECT_THAT(Ways, ElementsAre(TabType::Events));
    EXPECT_THAT(Ui->Overlays(), IsEmpty());
}

TEST(FortuneWheel, MovesItsEventOnWithTheSpin) {
    GameRun game(GameRun::ThirtyDays());
    game.ReachScene("Main");
    auto& events = game.Get<Tavren::Services::IEventsService>();
    const List<Event>& templates = ParamsOf(game.Get<Lumo::IParamsService>())->Events->Events;
    const auto wheel = std::ranges::find(templates, VisualType::FortuneWheel, &Event::VisualType);
    const Shared<Chain> step = Share(Chain{});
    game.World.Until(
        game.Get<Lumo::IUserService>().UpdateAsync(Properties::Builder(game.Me())
                                                       .EventsSocket(EventSocket::Builder()
                                                                         .Id("wheel")
                                                                         .TemplateId((*wheel)->TemplateId)
                                                                         .VisualType(VisualType::FortuneWheel)
                                                                         .CreatedAt(Engine::Clock::Now())
                                                                         .DynamicChain(List<Chain>{step})
                                                                         .Build())
                                                       .Build()));
    const auto find = [&] {
        const List<EventSocket> sockets = game.Me()->EventsSockets;
        return *std::ranges::find(sockets, "wheel", &EventSocket::Id);
    };
    RaceResult::Builder race(*RaceWithPlace(1)->Result);
    race.Chain(step);
    race.EventResult(game.World.Until(events.CompleteNextAsync(Share(EventContext{find(), step}), race.Build(), true)));
    EXPECT_FALSE(find()->Completed);
    game.World.Until(
        game.Get<Lumo::IUiService>().OpenOverlayAsync<FortuneWheelOverlay>(Share(RaceRewardsContext{race.Build()})));
    game.World.Seconds(0.5);
    EXPECT_FALSE(find()->Completed);
    game.Finger.Tap("_spinButton");
    EXPECT_TRUE(find()->Completed);
}

// In the whole game, with its shop.
TEST(FortuneWheel, GoesOnWhenMissingGemsAreBought) {
    GameRun game(GameRun::ThirtyDays());
    game.ReachScene("Main");
    const auto held = [&] { return game.Me()->Collectables.Safe(CollectableType::Hard); };
    game.World.Until(game.Get<Lumo::IUserService>().UpdateAsync(
        Properties::Builder(game.Me()).Collectables({{CollectableType::Hard, 19}}).Build()));
    const auto wheel =
        game.World.Until(game.Get<Lumo::IUiService>().OpenOverlayAsync<FortuneWheelOverlay>(RaceWithPlace(1)));
    std::vector<TabType> ways;
    wheel->ContinueListener().Subscribe([&](RaceContinue way) { ways.push_back(way.Tab); });
    const auto shoot = [&](const char* name) { SavePicture(game.World.World(), name); };
    // Whatever is won is looked at for a moment only.
    const auto wait = [&](const std::function<bool()>& until) {
        for (int step = 0; !until(); ++step) {
            ASSERT_LT(step, 120);
            game.World.Seconds(0.25);
            const auto overlays = game.Get<Lumo::IUiService>().Overlays();
            if (overlays.size() > 1) Engine::Start(overlays.back()->CloseAsync());
        }
    };
    const auto isOffered = [&](const char* button) {
        return [&game, button] { return Engine::FindByName(button) && game.Finger.WhyNot(button).empty(); };
    };
    game.World.Seconds(0.5);
    shoot("wheel");
    game.Finger.Tap("_spinButton");
    game.World.Seconds(2);
    shoot("wheel_runs");
    wait(isOffered("_adButton"));
    shoot("wheel_ad");
    game.Finger.Tap("_adButton");
    game.World.Seconds(20);
    game.Finger.Tap("_closeButton");
    wait(isOffered("_purchaseButton"));
    game.World.Until(game.Get<Lumo::IUserService>().UpdateAsync(
        Properties::Builder(game.Me()).Collectables({{CollectableType::Hard, 19}}).Build()));
    game.World.Frames(2);
    shoot("wheel_gems");
    game.Finger.Tap("_purchaseButton");
    game.World.Seconds(0.5);
    shoot("wheel_offer");
    game.Finger.Tap("left");
    game.World.Seconds(0.3);
    game.Finger.Tap("_acceptButton");
    game.World.RunUntil([&] { return held() > 19; });
    game.World.Seconds(1);
    EXPECT_THAT(ways, IsEmpty());
    wait([&] { return !ways.empty(); });
    EXPECT_THAT(ways, ElementsAre(TabType::Events));
}

}
