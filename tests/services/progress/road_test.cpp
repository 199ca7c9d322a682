/*
 * Checks what a player's cups bring: milestones on the road, ranks, open tabs, rewards and the
 * bars that show them. Each test builds its own ProgressWorld, sets cups or swaps in changed
 * parameters, then asks the service and takes the Result() at once. Two numbers matter throughout:
 * the present cups, which SetCups may lower, and MaxCups, which UpdateMaxCupsAsync raises and
 * doesn't take back.
 */
#include <gmock/gmock.h>

#include "engine/core/format.h"
#include "model/box_result.h"
#include "model/pilot.h"
#include "services/progress/migrate_actions.h"
#include "services/tracks/default_tracks_service.h"
#include "support/progress_world.h"

using namespace Engine;
using namespace Tavren::Services;
using testing::ElementsAre;

namespace {

std::string TextOf(const Shared<ResearchDetails>& details) {
    return Format("{0} {1}: {2:0.##}", details->Type, details->RankCups, details->Progress);
}

TEST(ResearchRoad, TheMilestoneReachedAndTheWayToTheNext) {
    ProgressWorld world;
    // Progress is the share of the way from the milestone reached to the next: at 120 it is (120 -
    // 100) / (150 - 100) = 0.4, at 949 it is 49 / 50 = 0.98. Nothing follows the milestone at
    // 1000, so there it stays 1.
    const std::pair<int, const char*> cases[] = {
        {0, "League 0: 0"},      {50, "League 0: 0.5"},  {100, "Rank 100: 0"},    {120, "Rank 100: 0.4"},
        {150, "None 150: 0"},    {225, "None 150: 0.5"}, {300, "Event 300: 0"},   {500, "League 500: 0"},
        {949, "Rank 900: 0.98"}, {975, "None 950: 0.5"}, {1000, "Event 1000: 1"}, {99999, "Event 1000: 1"}};
    for (const auto& [cups, expected] : cases) {
        world.SetCups(cups);
        EXPECT_EQ(TextOf(world.Progress.ResearchDetailsAsync().Result()), expected) << cups;
    }
    // The loop has left 99999 cups, yet the best milestone is still the first, because SetCups
    // alone doesn't touch MaxCups. The second update, made with 5 cups, must not lower it.
    EXPECT_EQ(TextOf(world.Progress.MaxResearchDetailsAsync().Result()), "League 0: 0");
    world.Progress.UpdateMaxCupsAsync().Result();
    world.SetCups(5);
    world.Progress.UpdateMaxCupsAsync().Result();
    EXPECT_EQ(world.User.Player()->MaxCups, 99999);
    world.SetCups(-1);
    EXPECT_THROW(world.Progress.ResearchDetailsAsync().Result(), InvalidOperationException);
}

TEST(ResearchRoad, TheHighlightedEventIsListedTwiceWhenItIsOneOfTheRoad) {
    ProgressWorld world;
    const auto ids = [&] {
        std::vector<std::string> found;
        const List<Event> events = world.Progress.ListEventsAsync().Result();
        for (const Shared<Event>& event : events)
            found.push_back(event->TemplateId + (event->IsSpecial() ? "!" : ""));
        return found;
    };
    EXPECT_THAT(ids(), ElementsAre("dice", "cup!"));
    // The parameters are shared, so the wrapper and the event are copied before the change. The
    // lambda ids refers to the world and sees the new parameters at its next call.
    EventsWrapper events = *world.Params.Params->Events;
    Event cup = *events.Events[0];
    cup.DisplayAsResearch = true;
    events.Events[0] = Share(cup);
    world.Params.Params = ParamsWrapper::Builder(world.Params.Params).Events(Share(events)).Build();
    EXPECT_THAT(ids(), ElementsAre("dice", "cup!", "cup!"));
    world.SetCups(1000);
    EXPECT_EQ(TextOf(world.Progress.ResearchDetailsAsync().Result()), "Event 1000: 1");
    world.Params.Params = ParamsWrapper::Builder(world.Params.Params).Events(Share(EventsWrapper())).Build();
    EXPECT_THROW(ids(), InvalidOperationException);
}

TEST(ResearchRoad, TabsShareABannerWhenTheyOpenTogether) {
    const auto bannersOf = [](int shop, int garage, int events) {
        BaseValuesWrapper values = *TestParams()->Values->Default;
        values.ShopUnlockCupsCount = shop;
        values.GarageUnlockCupsCount = garage;
        values.EventsUnlockCupsCount = events;
        ProgressWorld world(ParamsWrapper::Builder(RoadParams()).Values(Share(ValuesWrapper{Share(values)})).Build());
        std::string text;
        const List<Banner> banners = world.Progress.ListBannersAsync().Result();
        for (const Shared<Banner>& banner : banners) {
            text += std::to_string(banner->Cups);
            for (const TabType tab : banner->Types)
                text += " " + EnumText(tab);
            text += ";";
        }
        return text;
    };
    // When all three open at 100, two tabs share a banner and Shop gets a second one with the same
    // cups. A shared banner comes before the single one.
    EXPECT_EQ(bannersOf(100, 100, 100), "100 Events Garage;100 Shop;");
    EXPECT_EQ(bannersOf(100, 200, 100), "100 Events Shop;200 Garage;");
    EXPECT_EQ(bannersOf(100, 100, 200), "100 Garage Shop;200 Events;");
    EXPECT_EQ(bannersOf(1, 2, 3), "3 Events;2 Garage;1 Shop;");
}

TEST(ResearchRoad, AChangeOfCupsInBarsToAnimate) {
    ProgressWorld world;
    // The service is told the change and not the start, so the cups must already be at the new
    // amount: with 130 cups and a change of 50 it counts back to 80.
    const auto barsOf = [&](int from, int to) {
        world.SetCups(to);
        std::vector<std::string> bars;
        const List<ResearchEffectDetails> details = world.Progress.ListEffectDetailsAsync(to - from).Result();
        for (const Shared<ResearchEffectDetails>& bar : details)
            bars.push_back(Format("{0}: {1}-{2} {3:0.##}-{4:0.##}", bar->RankCups, bar->CupsFrom, bar->CupsTo,
                                  bar->ProgressFrom, bar->ProgressTo));
        return bars;
    };
    // One bar for each stretch crossed: the first fills from 0.8 to 1, and the remaining 30 cups
    // fill 30 / 50 = 0.6 of the next. A loss gives the same bars backwards.
    EXPECT_THAT(barsOf(80, 130), ElementsAre("0: 80-100 0.8-1", "100: 100-130 0-0.6"));
    EXPECT_THAT(barsOf(130, 80), ElementsAre("100: 130-100 0.6-0", "0: 100-80 1-0.8"));
    // A start exactly on a milestone belongs to the stretch above it, so no full bar comes first.
    // No change at all still gives one bar, with equal ends.
    EXPECT_THAT(barsOf(100, 110), ElementsAre("100: 100-110 0-0.2"));
    EXPECT_THAT(barsOf(110, 110), ElementsAre("100: 110-110 0.2-0.2"));
    // Two tabs at 150: the first one's bar has no length and counts as full.
    EXPECT_THAT(barsOf(125, 225), ElementsAre("100: 125-150 0.5-1", "150: 150-150 1-1", "150: 150-225 0-0.5"));
    // Bars stop at the last milestone, so only 25 of the 225 cups gained are shown; a change
    // wholly beyond it gives none.
    EXPECT_THAT(barsOf(975, 1200), ElementsAre("950: 975-1000 0.5-1"));
    EXPECT_THAT(barsOf(1100, 1200), ElementsAre());
}

TEST(Ranks, TheLastOneReachedInTheOrderOfTheParametersCounts) {
    ProgressWorld world;
    const auto rankAt = [&](int cups) { return world.Progress.RankByCupsAsync(cups).Result()->Level; };
    EXPECT_EQ(rankAt(0), 1);
    EXPECT_EQ(rankAt(99), 1);
    EXPECT_EQ(rankAt(100), 2);
    EXPECT_EQ(rankAt(99999), 5);
    EXPECT_THROW(rankAt(-1), InvalidOperationException);

    const auto track = [](const char* id) { return Track::Builder().IndexedTrackId(id).Build(); };
    EXPECT_EQ(world.Progress.RankByTrackAsync(track("hillsDay")).Result()->Level, 1);
    EXPECT_THROW(world.Progress.RankByTrackAsync(track("moonDay")).Result(), InvalidOperationException);

    // The swap puts rank 2 at the end of the list. 950 cups reach it, and position decides, not
    // the highest number of cups, so it wins over ranks that need more.
    ProgressWrapper unsorted = *RoadParams()->Progress;
    std::swap(unsorted.Ranks[1], unsorted.Ranks[4]);
    ProgressWorld other(ParamsWrapper::Builder(RoadParams()).Progress(Share(unsorted)).Build());
    EXPECT_EQ(other.Progress.RankByCupsAsync(950).Result()->Level, 2);

    unsorted.Researches.clear();
    ProgressWorld broken(ParamsWrapper::Builder(RoadParams()).Progress(Share(unsorted)).Build());
    // EXPECT_THROW can't check the text, which has to name both the research and the rank.
    // ADD_FAILURE reports a call that returns normally.
    try {
        broken.Progress.ListRanksAsync(false).Result();
        ADD_FAILURE();
    } catch (const InvalidOperationException& error) {
        EXPECT_EQ(error.Message(), "can't map research fox for research rank 1");
    }
}

TEST(Unlocks, GrowWithTheRoad) {
    ProgressWorld world;
    world.SetCups(499);
    EXPECT_EQ(world.Progress.CurrentLeagueAsync().Result()->Level, 1);
    EXPECT_THAT(world.Progress.ListUnlockedCarsAsync(nullptr).Result(), ElementsAre("fox", "badger"));
    EXPECT_THAT(world.Progress.ListUnlockedTracksAsync().Result(), ElementsAre("hillsDay"));
    EXPECT_EQ(world.Progress.CountAvailableUnlockablesAsync().Result(), 5);
    world.SetCups(500);
    // The step to 500 adds at the end and removes nothing. The list isn't made unique: fox is in
    // it twice.
    EXPECT_THAT(world.Progress.ListUnlockedCarsAsync(nullptr).Result(), ElementsAre("fox", "badger", "lynx", "fox"));
    EXPECT_THAT(world.Progress.ListUnlockedRivalsAsync().Result(), ElementsAre("fox", "", "badger", "lynx"));
    EXPECT_THAT(world.Progress.ListUnlockedTracksAsync().Result(), ElementsAre("hillsDay", "sandDay"));
    world.Progress.ResearchAsync("badger").Result();
    EXPECT_EQ(world.Progress.CountAvailableUnlockablesAsync().Result(), 3);
}

TEST(Unlocks, TabsStayOpenWhenCupsAreLost) {
    ProgressWorld world;
    const auto isOpen = [&](TabType tab) { return world.Progress.HasUnlockedTab(tab).Result(); };
    EXPECT_FALSE(isOpen(TabType::Shop) || isOpen(TabType::Garage) || isOpen(TabType::Events));
    EXPECT_TRUE(isOpen(TabType::Hub) && isOpen(TabType::Pilot) && isOpen(TabType::Research));
    // The update has to run while the cups are at 150. After the drop to 0 it would find nothing
    // to raise, and the tabs would stay shut.
    world.SetCups(150);
    world.Progress.UpdateMaxCupsAsync().Result();
    world.SetCups(0);
    EXPECT_TRUE(isOpen(TabType::Shop) && isOpen(TabType::Garage) && isOpen(TabType::Events));
    world.User.Set(Properties::Builder().Build());
    world.Tutorial.HasCompleted = true;
    EXPECT_TRUE(isOpen(TabType::Shop));
}

TEST(Research, IsTakenAndPaid) {
    ProgressWorld world;
    // Each call pays 500 soft and sends an event, but the list of unlockables holds the research
    // just once.
    for (int i = 0; i < 2; ++i)
        world.Progress.ResearchAsync("soft").Result();
    EXPECT_EQ(world.User.Player()->Collectables.Safe(CollectableType::Soft), 1000);
    EXPECT_EQ(world.Progress.ListUnlockablesAsync().Result().size(), 1u);
    EXPECT_EQ(world.Analytics.Events.size(), 2u);

    // Either failure has to come before anything is saved or reported: the player is the one from
    // before, and no event joins the two of the loop.
    const auto before = world.User.Player();
    EXPECT_THROW(world.Progress.ResearchAsync("odd").Result(), FormatException);
    EXPECT_THROW(world.Progress.ResearchAsync("none").Result(), InvalidOperationException);
    EXPECT_EQ(world.User.Player(), before);
    EXPECT_EQ(world.Analytics.Events.size(), 2u);
}

// Whatever ends the game from then on, the player gets the box.
TEST(Research, OwesItsBoxWhenItIsNoted) {
    ProgressWorld world;
    int changes = 0;
    const Subscription counting = world.User.UpdateListener().Subscribe([&](const auto&) { ++changes; });
    changes = 0;
    world.Progress.ResearchAsync("box").Result();
    const Shared<Properties> player = world.User.Player();
    ASSERT_EQ(player->OwedBoxes.size(), 1u);
    EXPECT_EQ(player->OwedBoxes[0]->Id, "silver");
    EXPECT_EQ(player->OwedBoxes[0]->SourceType, BoxSourceType::Research);
    EXPECT_EQ(player->Unlockables.size(), 1u);
    // The box and the research that brought it are saved in one change, so a game that ends in
    // between can't leave one without the other.
    EXPECT_EQ(changes, 1);
    // The listener refers to changes, which is destroyed before world, so the subscription ends
    // first.
    counting.Dispose();
}

// Their ids have changed, and the road has new stops below the player.
TEST(Research, GiftsOfTheOldRoadDontComeTwice) {
    ProgressWorld world;
    DefaultTracksService tracks(world.User, world.Params, world.Progress);
    const auto taken = [&](std::vector<std::string> ids) {
        Properties player;
        player.MaxCups = 899;
        for (const std::string& id : ids)
            player.Unlockables.push_back(
                ProgressExtensions::AsDefaultUnlockable({id, ResearchType::Collectable, "soft.5"}));
        world.User.Set(Share(player));
        RoadGiftsMigrateAction(world.User, world.Params, tracks).ApplyAsync().Result();
        ids.clear();
        for (const auto& one : world.User.Player()->Unlockables)
            ids.push_back(one->ResearchId);
        return ids;
    };
    // An old id such as rank3.Soft shows a player of the old road: it is dropped, and soft is
    // added as already taken. Without one, nothing is added.
    EXPECT_THAT(taken({"rank3.Soft", "sand"}), ElementsAre("sand", "soft"));
    EXPECT_THAT(taken({"sand"}), ElementsAre("sand"));  // began with the new road
}

// The publisher wants to know the pilot's skills, and so the first event of all hires one.
TEST(Research, LosesNothingThatItsEventChanges) {
    // Changes the player from within the analytics call, while ResearchAsync is at work. A service
    // that then saved a player read earlier would lose the pilot. SoftSeen shows that the pay was
    // saved before the event went out.
    struct Hirer final : Lumo::NopAnalyticsService {
        explicit Hirer(TestUserService& user) : User(user) {}
        TestUserService& User;
        int SoftSeen = 0;
        void Event(std::shared_ptr<const Lumo::IAnalyticsEvent>) override {
            SoftSeen = User.Player()->Collectables.Safe(CollectableType::Soft);
            User.Set(Properties::Builder(User.Player()).Pilot(Pilot::Builder().Name("Ayla").Build()).Build());
        }
    };
    ProgressWorld world;
    Hirer hirer(world.User);
    // A service of its own lets the hirer listen while user, parameters and tutorial stay those of
    // the world. The temporary lives until Result() has returned.
    DefaultProgressService(world.User, world.Params, hirer, world.Tutorial).ResearchAsync("soft").Result();
    ASSERT_TRUE(world.User.Player()->Pilot);
    EXPECT_EQ(hirer.SoftSeen, 500);
}

// The hub's bar: to the next rank with a reward.
TEST(ProgressDetails, LeadToTheNextReward) {
    ProgressWorld world;
    // 50 cups are half way to the rank at 100, which brings badger. Beyond the last reward, box
    // stays with a full bar.
    const std::tuple<int, const char*, float> cases[] = {
        {0, "badger", 0.0f}, {50, "badger", 0.5f}, {200, "soft", 0.5f}, {600, "box", 0.5f}, {5000, "box", 1.0f}};
    for (const auto& [cups, research, progress] : cases) {
        world.SetCups(cups);
        const auto details = world.Progress.ProgressDetailsAsync().Result();
        EXPECT_EQ(details->Research->Id, research) << cups;
        EXPECT_FLOAT_EQ(details->Progress, progress) << cups;
        EXPECT_EQ(details->Cups, cups);
    }
    // Cups are lost again; what they have brought isn't.
    world.User.Set(Properties::Builder(world.User.Player()).MaxCups(600).Build());
    world.SetCups(90);
    const auto details = world.Progress.ProgressDetailsAsync().Result();
    // The reward is chosen by the best of 600 cups, the fill by the present 90. They lie below the
    // bar's start, so it shows 0 and nothing negative.
    EXPECT_EQ(details->Research->Id, "box");
    EXPECT_EQ(details->Progress, 0.0f);
}

}
