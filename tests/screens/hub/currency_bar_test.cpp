/*
 * Drives the real currency bar and reads back what a player would see: the numbers, the icons in
 * flight, and which counters are visible or lifted above screens. A change of money takes two
 * steps, first the player's record through Own, then an append or subtract on the service, and the
 * number has to hold still until the icons have had time to arrive. A fake stack of screens and
 * two fake overlays decide which currencies are needed. Own or Save usually comes before ShowBar,
 * so the bar starts from a known record.
 */
#include <gmock/gmock.h>

#include "model/unit_ref.h"
#include "screens/hub/collectables_behaviour.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

// A screen that needs what the test says.
struct NeedyOverlay final : Tavren::Services::BaseOverlay<UnitRef>, Tavren::Services::ICollectablesNeeds {
    // A plain field, so the bar can't notice a change to it. The test has to emit Changes, or a
    // change of tab, to make it ask again.
    std::vector<CollectableType> Types;
    bool IsAboveOthers = false;
    Engine::Subject<Engine::Unit> Changes;

    Engine::Task<> RenderAsync(Shared<UnitRef>) override { return {}; }
    std::vector<CollectableType> NeededCollectables() const override { return Types; }
    Engine::Stream<Engine::Unit>* NeedsChangedListener() override { return &Changes; }
    // An overlay with no others is always lifted for. With others it depends on the flag, which is
    // how one test covers both a refused and a granted lift.
    bool NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>& others) const override {
        return others.empty() || IsAboveOthers;
    }
};
BEHAVIOUR(NeedyOverlay)

struct LessonOverlay final : Tavren::Services::BaseOverlay<UnitRef>, Tavren::Services::ILeavesCollectables {
    Engine::Task<> RenderAsync(Shared<UnitRef>) override { return {}; }
};
BEHAVIOUR(LessonOverlay)

namespace {

class TestScreens final : public Lumo::IUiService {
public:
    Engine::Subject<OverlayRef> Opened;
    Engine::Subject<OverlayRef> Closed;
    std::vector<OverlayRef> All;

    // The list changes before the signal goes out, here and in CloseAsync, so a listener that
    // reads Overlays while it is being told already sees the new state.
    void Open(Lumo::IOverlayBase* overlay) {
        All.push_back(overlay);
        Opened.Emit(overlay);
    }
    Engine::Stream<OverlayRef>& OpenListener() override { return Opened; }
    Engine::Stream<OverlayRef>& CloseListener() override { return Closed; }
    std::vector<OverlayRef> Overlays() const override { return All; }
    Engine::Task<> CloseAsync(OverlayRef overlay) override {
        std::erase(All, overlay);
        Closed.Emit(overlay);
        return {};
    }
    Engine::Task<> CloseAsync() override { return {}; }

protected:
    // Opens nothing. The tests build their overlays with Show and hand them to Open above.
    Engine::Task<Engine::Ref<SceneObject>> OpenAsync(std::string, Lumo::OpenType, bool, Render) override {
        return Engine::Ref<SceneObject>();
    }
};

class CurrencyBar : public HubWidgets {
protected:
    // Null until ShowBar, which has to run before the helpers below.
    CollectablesBehaviour* Bar = nullptr;

    void ShowBar() {
        Bar = ShowWidget("<CollectablesBehaviour name='widget' tag='Collectables' template='hub/CollectablesBar'/>")
                  .Get<CollectablesBehaviour>();
    }
    // Gives an empty string when there is no counter of that type. The search passes true and so
    // also reaches counters that are not seen, unlike the one in Counters.
    std::string Shown(CollectableType type) {
        for (CollectableView* view : Bar->Object().FindAll<CollectableView>(true))
            if (view->Type() == type) return TextOf(view->Object(), "_valueText");
        return {};
    }
    std::size_t FlyingIcons() const { return Bar->Object().FindAll<AppendCollectableView>(true).size(); }
    // Those that are seen, with a star for the ones above screens.
    std::vector<std::string> Counters() const {
        // Names come in the order in which the bar holds its counters, so the expected lists check
        // their places too.
        std::vector<std::string> names;
        for (const CollectableView* view : Bar->Object().FindAll<CollectableView>())
            names.push_back(
                std::string(Engine::EnumText(view->Type())) +
                (view->Object().Find<Engine::Canvas>()->Order() == CollectableView::OverlayOrder ? "*" : ""));
        return names;
    }
};

TEST_F(CurrencyBar, CoinsFlyInAndEndOnWhatThePlayerOwns) {
    auto& currencies = Services.Container.Get<Tavren::Services::ICollectablesService>();
    Own({{CollectableType::Soft, 1000}, {CollectableType::Hard, 20}});
    ShowBar();
    EXPECT_EQ(Shown(CollectableType::Soft), "1000");

    Own({{CollectableType::Soft, 1300}, {CollectableType::Hard, 20}});
    World->Until(currencies.AppendAsync({{CollectableType::Soft, 300}}));
    // The record already says 1300, but the bar keeps the old number while the coins are on their
    // way.
    EXPECT_EQ(Shown(CollectableType::Soft), "1000");
    // 300 coins make 10 icons plus one for each full hundred, which is 13.
    EXPECT_EQ(FlyingIcons(), 13u);
    World->Seconds(0.5);
    SavePicture(World->World(), "currency_bar_flight");
    EXPECT_EQ(Shown(CollectableType::Soft), "1000");

    // Another gain and a price come on top, and the player hurries through the pages.
    Own({{CollectableType::Soft, 1350}, {CollectableType::Hard, 20}});
    World->Until(currencies.AppendAsync({{CollectableType::Soft, 50}}));
    EXPECT_EQ(Shown(CollectableType::Soft), "1000");
    World->Seconds(0.2);
    Own({{CollectableType::Soft, 1250}, {CollectableType::Hard, 20}});
    World->Until(currencies.SubtractAsync({{CollectableType::Soft, 100}}));
    // Two frames for each page are far too few for the coins to land, so the changes of tab fall
    // into the middle of the count and must not upset it.
    for (const TabType tab : {TabType::Garage, TabType::Shop, TabType::Pilot, TabType::Events, TabType::Hub}) {
        Tabs.Changes.Emit(tab);
        World->Frames(2);
    }
    SavePicture(World->World(), "currency_bar_count");
    World->Seconds(2);
    // 1000 + 300 + 50 - 100 = 1250, the same as the record. Overlapping gains and prices must not
    // leave the bar with a sum of its own.
    EXPECT_EQ(Shown(CollectableType::Soft), "1250");
    EXPECT_EQ(FlyingIcons(), 0u);
    EXPECT_THAT(Bar->Object().FindAll<SpendCollectableView>(true), IsEmpty());
    EXPECT_EQ(std::ranges::count(Audio.Played, "Counting 1.00"), 2);
    // The last sound call has to be the stop, or the counting would go on after the icons are
    // gone.
    EXPECT_EQ(Audio.Played.back(), "stop Counting");
}

TEST_F(CurrencyBar, MoreIsShownByMoreIcons) {
    // Up to 10 there is one icon for each unit, and none for zero or less. Above that the values
    // are 10 plus the full tens up to 100, the full hundreds up to 1000 and the full thousands
    // beyond: 101 gives 10 + 1 = 11, and 25000 gives 10 + 25 = 35. The number therefore drops just
    // past 100 and 1000.
    const std::pair<int, int> cases[] = {{-5, 0},   {0, 0},    {7, 7},     {10, 10},   {11, 11},
                                         {100, 20}, {101, 11}, {1000, 20}, {1001, 11}, {25000, 35}};
    for (const auto& [amount, icons] : cases)
        EXPECT_EQ(CollectablesBehaviour::FetchRenderValue(amount), icons) << amount;
}

TEST_F(CurrencyBar, LiftsWhatTheTopScreenNeeds) {
    TestScreens screens;
    // Set before the bar is made, so that it starts with this stack.
    Screens = &screens;
    ShowBar();
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard"));
    Save(Properties::Builder(PlayerRecord()).EventsUnlocked(true));
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard", "Tickets"));

    auto& training = *Show("<NeedyOverlay/>").Get<NeedyOverlay>();
    training.Types = {CollectableType::SimpleDumbbell, CollectableType::Soft};
    screens.Open(&training);
    // Soft is lifted where it stands. SimpleDumbbell has no standing counter, so it is added, and
    // Tickets give way to it.
    EXPECT_THAT(Counters(), ElementsAre("Soft*", "Hard", "SimpleDumbbell*"));
    training.Types = {CollectableType::Keys};
    training.Changes.Emit();
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard", "Keys*"));

    // A lesson changes nothing, and counts for nothing.
    auto& lesson = *Show("<LessonOverlay/>").Get<LessonOverlay>();
    screens.Open(&lesson);
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard", "Keys*"));
    // Makes the bar work out its counters again while the lesson is on top; the screen below it
    // must still decide.
    Tabs.Changes.Emit(TabType::Garage);
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard", "Keys*"));
    World->Until(screens.CloseAsync(&lesson));

    auto& prompt = *Show("<NeedyOverlay/>").Get<NeedyOverlay>();
    prompt.Types = {CollectableType::Hard};
    screens.Open(&prompt);
    // The prompt lies over the training screen and its flag is false, so nothing is lifted. The
    // Keys of the screen below are not used instead, and Tickets return.
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard", "Tickets"));
    prompt.IsAboveOthers = true;
    Tabs.Changes.Emit(TabType::Garage);
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard*", "Tickets"));
    World->Until(screens.CloseAsync(&prompt));
    // With the prompt gone, the training screen decides again, still with the Keys it asked for
    // last.
    EXPECT_THAT(Counters(), ElementsAre("Soft", "Hard", "Keys*"));
    SavePicture(World->World(), "currency_bar_keys");

    // The task is kept so that a picture can be taken 0.15 seconds into the flight, before the
    // test waits for its end.
    const Engine::Task<> flight = Bar->SubtractAsync(CollectableType::Keys, {560.0f, 900.0f, 0.0f});
    World->Seconds(0.15);
    SavePicture(World->World(), "currency_bar_key_flies");
    World->Until(flight);
    World->Seconds(0.6);
    EXPECT_THAT(Bar->Object().FindAll<SpendKeyView>(true), IsEmpty());
    // For Soft there is no flight to wait for, so the task is already done when it comes back.
    EXPECT_TRUE(Bar->SubtractAsync(CollectableType::Soft, {}).IsDone());
}

TEST_F(CurrencyBar, TapsLeadToTheShop) {
    Save(Properties::Builder(PlayerRecord()).EventsUnlocked(true));
    ShowBar();
    SavePicture(World->World(), "currency_bar");
    Player player(*World);
    player.Tap("tickets/_button");
    // An assertion that ends the test, because the next lines read the first entry.
    ASSERT_EQ(Tabs.Selected.size(), 1u);
    EXPECT_EQ(Tabs.Selected[0].Type, TabType::Shop);
    EXPECT_EQ(Tabs.Selected[0].CollectableType, CollectableType::Tickets);
}

// Tickets come back while the player looks at the hub.
TEST_F(CurrencyBar, TicketsComeBackWithTime) {
    const BaseValuesWrapper& values = *Params.Params->Values->Default;
    // One ticket is missing and its wait starts now, so a single refresh fills the counter.
    Save(Properties::Builder(PlayerRecord())
             .EventsUnlocked(true)
             .LastTicketsRefreshAt(Engine::Clock::Now())
             .Collectables({{CollectableType::Tickets, values.TicketsMaxCount - 1}}));
    Services.Container.Get<Tavren::Services::ICollectablesService>();  // tells the bar
    ShowBar();
    World->Seconds(1);
    SavePicture(World->World(), "currency_bar_tickets");
    const std::string full = Engine::Format("{0}/{0}", values.TicketsMaxCount);
    EXPECT_NE(Shown(CollectableType::Tickets), full);
    // One second more than a ticket takes, so it is due whatever the parameters say.
    World->MoveClock(Engine::Duration::FromSeconds(values.SingleTicketRefreshSeconds + 1));
    // Runs after the frames that follow, so a label that shows "Next in 0s" for just one frame is
    // caught as well.
    World->AfterFrame = [this] { EXPECT_NE(TextOf(Bar->Object(), "_timerText"), "Next in 0s"); };
    World->Seconds(1);
    EXPECT_EQ(Shown(CollectableType::Tickets), full);
}

}
