#include <gmock/gmock.h>

#include "model/event.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/buying/not_enough_tickets_overlay.h"
#include "screens/roulette/not_enough_dumbbells_overlay.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Prompts : public HubWidgets {
protected:
    void SetUp() override {
        HubWidgets::SetUp();
        Finger.emplace(*World);
        Show("<Element anchors='stretch'><With><Canvas/></With><Image template='widgets/Backdrop'/></Element>");
    }
    NotEnoughSoftOverlay& OpenSoft(int missing) {
        auto& prompt = Open<NotEnoughSoftOverlay>(Share(NotEnoughContext{missing}));
        prompt.ActionClickListener().Subscribe([this] { ++Bought; });
        prompt.AdRewardReceivedListener().Subscribe([this] { ++Watched; });
        return prompt;
    }
    std::vector<std::string> Screens() {
        std::vector<std::string> names;
        for (const auto& overlay : Ui->Overlays()) {
            const auto& screen = *overlay;
            names.push_back(Engine::ShortTypeName(typeid(screen)));
        }
        return names;
    }
    int Held(CollectableType type) { return PlayerRecord()->Collectables.Safe(type); }
    // Whatever comes to lie under the finger meanwhile.
    void Hammer(const char* name) {
        World->Seconds(0.3);  // until the price has been seen
        const Engine::Vector2 point = Engine::Screen::PositionOf(Finger->Find(name));
        for (int tap = 0; tap < 5; ++tap) {
            Finger->Down(point);
            Finger->Up();
        }
        World->Seconds(0.3);
    }
    void Shoot(const char* name) { SavePicture(World->World(), name); }

    int Bought = 0;
    int Watched = 0;
    std::optional<Player> Finger;
};

TEST_F(Prompts, MissingCoinsComeForGems) {
    // 20 coins a gem, rounded; the missing ones exactly.
    for (const auto& [missing, price] : {std::pair(800, 40), {809, 40}, {690, 35}, {9, 0}}) {
        Own({{CollectableType::Soft, 10}, {CollectableType::Hard, 40}});
        Bought = 0;
        const auto& prompt = OpenSoft(missing);
        if (missing == 800) Shoot("not_enough_soft");
        EXPECT_EQ(TextOf(prompt.Object(), "_buyButtonText"), std::to_string(price));
        Hammer("_buyButton");
        EXPECT_EQ(Held(CollectableType::Soft), 10 + missing);
        EXPECT_EQ(Held(CollectableType::Hard), 40 - price);
        EXPECT_EQ(Bought, 1);
        EXPECT_THAT(Screens(), IsEmpty());
    }
}

TEST_F(Prompts, MissingGemsLeadToTheShopOrToPacks) {
    Own({{CollectableType::Hard, 39}});
    OpenSoft(800);
    Finger->Tap("_buyButton");
    World->Seconds(0.3);
    Shoot("not_enough_hard");
    EXPECT_EQ(Held(CollectableType::Hard), 39);
    EXPECT_EQ(Bought, 0);
    EXPECT_THAT(Screens(), ElementsAre("NotEnoughSoftOverlay", "NotEnoughHardOverlay"));
    Finger->Tap("_shopButton");
    World->Frames(2);
    EXPECT_THAT(Screens(), IsEmpty());
    ASSERT_EQ(Tabs.Selected.size(), 1u);
    EXPECT_EQ(Tabs.Selected[0].Type, TabType::Shop);
    EXPECT_EQ(Tabs.Selected[0].CollectableType, CollectableType::Hard);
}

TEST_F(Prompts, AnAdvertisementPaysOnceAndOnlyWhenItIsWatched) {
    for (const bool isWatched : {false, true}) {
        Own({{CollectableType::Soft, 10}});
        OpenSoft(800);
        const Engine::Completion<bool> advertisement;
        Ads.Watched = advertisement.Task();
        Ads.RewardedCount = 0;
        Hammer("_adsButton");
        EXPECT_EQ(Ads.RewardedCount, 1);
        EXPECT_EQ(Held(CollectableType::Soft), 10);
        advertisement.Succeed(isWatched);
        World->Seconds(0.3);
        EXPECT_EQ(Held(CollectableType::Soft), isWatched ? 110 : 10);
        EXPECT_EQ(Watched, isWatched ? 1 : 0);
        EXPECT_THAT(Screens(), IsEmpty());
    }
}

TEST_F(Prompts, SaysForTwoSecondsThatThereIsNothingToWatch) {
    Ads.IsAvailable = false;
    OpenSoft(800);
    Finger->Tap("_adsButton");
    World->Seconds(0.3);
    Shoot("not_enough_soft_no_ads");
    EXPECT_NE(Finger->WhyNot("_adsButton"), "");
    World->Seconds(1.8);
    EXPECT_EQ(Finger->WhyNot("_adsButton"), "");
    EXPECT_FALSE(Engine::FindByName("_noAdsHintLayout"));
    EXPECT_EQ(Ads.RewardedCount, 0);
}

TEST_F(Prompts, ATicketComesFromAnAdvertisementOrTheShop) {
    int used = 0;
    auto& prompt = Open<NotEnoughTicketsOverlay>();
    prompt.UseAdsListener().Subscribe([&] {
        ++used;
        EXPECT_EQ(Held(CollectableType::Tickets), 1);
    });
    Shoot("not_enough_tickets");
    Hammer("_adsButton");
    EXPECT_EQ(used, 1);
    EXPECT_EQ(Held(CollectableType::Tickets), 1);
    EXPECT_THAT(Screens(), IsEmpty());

    Open<NotEnoughTicketsOverlay>();
    Finger->Tap("_shopButton");
    World->Frames(2);
    EXPECT_THAT(Screens(), IsEmpty());
    ASSERT_EQ(Tabs.Selected.size(), 1u);
    EXPECT_EQ(Tabs.Selected[0].CollectableType, CollectableType::Tickets);
}

TEST_F(Prompts, DumbbellsComeFromRacesAndFromTheDiceWhileTheyRoll) {
    Open<NotEnoughDumbbellsOverlay>();
    EXPECT_FALSE(Engine::FindByName("_diceButton"));
    Finger->Tap("_raceButton");
    World->Frames(2);
    ASSERT_EQ(Tabs.Selected.size(), 1u);
    EXPECT_EQ(Tabs.Selected[0].Type, TabType::Hub);

    Save(Properties::Builder(PlayerRecord())
             .EventsSockets({EventSocket::Builder().VisualType(VisualType::Dice).Build()}));
    int left = 0;
    std::vector<std::string> opened;
    Ui->OpenListener().Subscribe([&](const Lumo::IUiService::OverlayRef& overlay) {
        const auto& screen = *overlay;
        opened.push_back(Engine::ShortTypeName(typeid(screen)));
    });
    Open<NotEnoughDumbbellsOverlay>().ActionListener().Subscribe([&] { ++left; });
    Shoot("not_enough_dumbbells");
    Hammer("_diceButton");
    EXPECT_EQ(left, 1);
    EXPECT_THAT(opened, ElementsAre("NotEnoughDumbbellsOverlay", "DiceGameOverlay"));
}

}
