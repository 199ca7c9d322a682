#include <gmock/gmock.h>

#include "base/nop_services.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "model/activity.h"
#include "model/box_result.h"
#include "model/pilot.h"
#include "screens/boxes/box_result_overlay.h"
#include "screens/boxes/box_socket_info_overlay.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/store/nop_store_service.h"
#include "services/store/store_apply_service.h"
#include "support/garage_world.h"

namespace Tavren::Services {
namespace {

using Engine::Format;
using testing::Contains;
using testing::HasSubstr;
using Ui::BoxResultOverlay;

// Boxes that always hold the same.
const char* const Boxes = R"({
    "boxes": [{"id": "slotBox", "type": "silver", "openTimeSeconds": 3600, "collectables": "soft:50:50", "stepsPool": "cards, skill, bonus"},
              {"id": "coins", "type": "wooden", "collectables": "soft:7:7"},
              {"id": "choice", "type": "epic", "collectables": "soft:9:9", "stepsPool": "chosen, chosen"},
              {"id": "cars", "type": "epic", "collectables": "soft:9:9", "stepsPool": "chosen, chosenCar"},
              {"id": "newCar", "type": "epic", "collectables": "soft:9:9", "stepsPool": "spider, chosen"}],
    "pools": [{"id": "cards", "values": "badger:3:3:1"}, {"id": "skill", "values": "icy:4:4:1"},
              {"id": "bonus", "isReward": true, "values": "badger:10:10:1"}, {"id": "chosen", "values": "surface:7:7:1:choice"},
              {"id": "chosenCar", "values": "common:7:7:1:choice"}, {"id": "spider", "values": "spider:2:2:1"}],
    "converts": [{"convertType": "common", "hardValue": 2, "nonExistentHardValue": 2, "maxAdConvertValue": 20},
                 {"convertType": "surface", "hardValue": 2, "maxAdConvertValue": 20}]})";

struct TestAds final : Lumo::NopAdsService {
    Engine::Completion<bool> Watching;
    bool Available(const Lumo::IAdPlacement&) override { return true; }
    Engine::Task<bool> RewardedAsync(Lumo::AdPlacementPtr) override { return Watching.Task(); }
    Engine::Ready<bool> ImplicitEnabledAsync() override { return true; }
};

struct EmptyStore final : Lumo::NopStoreService, IStoreApplyService {
    Engine::Task<bool> ApplyAsync(Shared<Product>) override { return true; }
};

// One run of the game, with few and long frames.
struct Session {
    TestAds Ads;
    EmptyStore Store;
    Engine::Task<> Resuming;
    GarageWorld Game{
        ParamsWrapper::Builder(GarageWorld::GameParams()).Boxes(Share(Engine::FromJson<BoxesWrapper>(Boxes))).Build(),
        {.FrameSeconds = 0.2}};

    explicit Session(const std::string& stored = "") {
        Game.Ads = &Ads;
        Game.Services.Add<Lumo::IStoreService>(Store);
        if (stored.empty()) {
            Game.Own("badger", 1, 5);
            Game.Save(Properties::Builder(Game.Me()).Collectables({{CollectableType::Hard, 100}}));
            return;
        }
        Game.User.Set(Engine::FromJson<Shared<Properties>>(stored, Engine::JsonProfile::Document));
        Resuming = Game.Get<IBoxesUiService>().ResumeAsync();  // as the hub does
    }
    std::string Stored() { return Engine::ToJson(Game.Me(), Engine::JsonProfile::Document); }
    int Held(CollectableType type) { return Game.Me()->Collectables.Safe(type); }
    int Cards(const char* carId) {
        for (const Shared<Car>& car : Game.Me()->Cars)
            if (car->Id == carId) return car->Count;
        return 0;
    }
    float Skill() {
        const Pilot& pilot = *Game.Me()->Pilot;
        return pilot.Plain + pilot.OffRoad + pilot.Icy + pilot.Rainy;
    }
    std::string Holdings() {
        return Format("{0} gems, {1} coins, {2} badgers, {3} spiders, skill {4}", Held(CollectableType::Hard),
                      Held(CollectableType::Soft), Cards("badger"), Cards("spider"), Skill());
    }

    bool CanTap(const char* name) {
        try {
            return Game.Finger.WhyNot(name).empty();
        } catch (const Engine::Error&) {
            return false;  // it isn't there
        }
    }
    // Somebody who taps whatever asks for it, once a frame at most.
    void Tap(const std::vector<const char*>& names = {"item0", "_bonusLayout/_closeButton", "_actionButton"}) {
        for (const char* name : names) {
            if (!CanTap(name)) continue;
            Game.Finger.Find(name).Get<Engine::Button>()->Click();
            return;
        }
    }
    void Play(int frames) {
        while (frames-- > 0) {
            Tap();
            Game.World.Frames();
        }
    }
    void PlayUntilQuiet() {
        Game.World.RunUntil(
            [this] {
                Tap();
                return Resuming.IsFinished() && Game.Get<Lumo::IUiService>().Overlays().empty();
            },
            60.0);
    }
    BoxResultOverlay* Screen() {
        const auto screens = Engine::FindEverywhere<BoxResultOverlay>();
        return screens.empty() ? nullptr : screens.back();
    }

    void PutInSlot(const char* boxId) {
        const Shared<Box> box = Game.Get<IBoxesService>().FindAsync(boxId).Result();
        Game.Save(Properties::Builder(Game.Me()).BoxSockets(
            {BoxSocket::Builder().Id("socket0").Box(box).Build(), BoxSocket::Builder().Id("socket1").Build()}));
    }
    Engine::Task<> Open(std::string boxId) {
        auto& boxes = Game.Get<IBoxesService>();
        return Game.Get<IBoxesUiService>().OpenAsync(
            BoxResultContext::Builder().Result(boxes.ApplyAsync(boxes.FindAsync(boxId).Result()).Result()).Build(),
            Lumo::OpenType::Stack);
    }
    void Owe(const std::vector<const char*>& boxIds) {
        Properties::Builder changed(Game.Me());
        for (const char* boxId : boxIds)
            changed.OwedBox(Share(OwedBox{boxId, BoxSourceType::Store}));
        Game.Save(changed.Collectables(Game.Me()->Collectables.Decrease(CollectableType::Hard, 40)));
    }
    void ReachBonus() {
        Game.World.RunUntil([this] {
            Tap({"item0", "_actionButton"});
            return CanTap("_purchaseContextButton");
        });
    }
};

}

// The player pays, and the game ends at any frame between that and the last screen. After the next start everything is
// there once, and nothing is left over.
TEST(BoxOpening, GivesEverythingOnceWhereverTheGameEnds) {
    struct Case {
        const char* Name;
        std::function<void(Session&)> Begin;
        const char* Before;
        const char* After;
    };
    const Case cases[] = {
        {"a box of a slot, opened for gems",
         [](Session& run) {
             run.PutInSlot("slotBox");
             run.Game.Open<Ui::BoxSocketInfoOverlay>(BoxSocketInfoContext{run.Game.Me()->BoxSockets[0]});
             run.Game.Finger.Find("_forceOpenButton").Get<Engine::Button>()->Click();
         },
         "100 gems, 0 coins, 5 badgers, 0 spiders, skill 40", "{0} gems, 50 coins, 8 badgers, 0 spiders, skill 44"},
        {"two boxes of one product",
         [](Session& run) {
             run.Owe({"coins", "slotBox"});
             Engine::Start(run.Game.Get<IBoxesUiService>().OpenOwedAsync(Lumo::OpenType::Stack));
         },
         "", "60 gems, 57 coins, 8 badgers, 0 spiders, skill 44"},
        {"two choices",
         [](Session& run) {
             run.Owe({"choice"});
             Engine::Start(run.Game.Get<IBoxesUiService>().OpenOwedAsync(Lumo::OpenType::Stack));
         },
         "", "60 gems, 9 coins, 5 badgers, 0 spiders, skill 54"},
        {"a choice of skill, and one of cars",
         [](Session& run) {
             // Of both cars the badger comes first.
             run.Game.Save(Properties::Builder(run.Game.Me()).BoxSeedIndex(2));
             run.Owe({"cars"});
             Engine::Start(run.Game.Get<IBoxesUiService>().OpenOwedAsync(Lumo::OpenType::Stack));
         },
         "", "60 gems, 9 coins, 12 badgers, 0 spiders, skill 47"},
    };
    for (const Case& one : cases) {
        bool hasEnded = false;
        for (int endsAt = 0; !hasEnded; ++endsAt) {
            SCOPED_TRACE(Format("{0}, ended at frame {1}", one.Name, endsAt));
            std::string stored;
            int price = 0;
            {
                Session run;
                one.Begin(run);
                price = 100 - run.Held(CollectableType::Hard);
                run.Play(endsAt);
                hasEnded = run.Game.Get<Lumo::IUiService>().Overlays().empty();
                stored = run.Stored();
            }
            Session run(stored);
            run.PlayUntilQuiet();
            EXPECT_EQ(run.Holdings(), Format(one.After, 100 - price));
            EXPECT_FALSE(run.Game.Me()->PendingBoxIndex);
            EXPECT_THAT(run.Game.Me()->OwedBoxes, testing::IsEmpty());
            for (const Shared<BoxSocket>& socket : run.Game.Me()->BoxSockets)
                EXPECT_TRUE(socket->Empty());
            EXPECT_THAT(run.Game.Me()->Activities, testing::IsEmpty());
            if (testing::Test::HasFailure() || endsAt > 200) return;
        }
    }
}

TEST(BoxOpening, CostsOnceForManyQuickTaps) {
    Session run;
    run.PutInSlot("slotBox");
    run.Game.Open<Ui::BoxSocketInfoOverlay>(BoxSocketInfoContext{run.Game.Me()->BoxSockets[0]});
    auto& button = *run.Game.Finger.Find("_forceOpenButton").Get<Engine::Button>();
    for (int i = 0; i < 5; ++i)
        button.Click();
    const int left = run.Held(CollectableType::Hard);
    EXPECT_LT(left, 100);
    run.PlayUntilQuiet();
    EXPECT_EQ(run.Holdings(), Format("{0} gems, 50 coins, 8 badgers, 0 spiders, skill 44", left));
    EXPECT_THAT(run.Game.Analytics.Events, Contains(HasSubstr("dm_Meta_boxCompleteOpen")).Times(1));

    // Without enough gems the box stays where it is.
    run.PutInSlot("slotBox");
    run.Game.Save(Properties::Builder(run.Game.Me()).Collectables({}));
    run.Game.Open<Ui::BoxSocketInfoOverlay>(BoxSocketInfoContext{run.Game.Me()->BoxSockets[0]});
    run.Game.Finger.Find("_forceOpenButton").Get<Engine::Button>()->Click();
    run.Game.World.Frames(3);
    EXPECT_FALSE(run.Screen());
    EXPECT_TRUE(run.Game.Me()->BoxSockets[0]->Box);
}

// Ten cards for twenty gems or an advertisement, on top of three.
TEST(BoxOpening, GivesTheBonusToWhoEarnsIt) {
    const auto end = [](Session& run) {
        run.PlayUntilQuiet();
        EXPECT_FALSE(run.Game.Me()->PendingBoxIndex);
        return Format("{0} badgers, {1} gems", run.Cards("badger"), run.Held(CollectableType::Hard));
    };
    for (const bool isWatched : {true, false}) {
        Session run;
        Engine::Start(run.Open("slotBox"));
        run.ReachBonus();
        run.Game.World.Frames(2);
        const auto* cards = run.Game.Finger.Find("_bonusLayout/_slider/_text").Get<Engine::Text>();
        EXPECT_THAT(cards->Content(), testing::StartsWith("8/"));  // with those that the box has just given
        run.Game.Finger.Find("_adContextButton").Get<Engine::Button>()->Click();
        run.Play(5);  // nobody can leave meanwhile
        EXPECT_EQ(run.Cards("badger"), 5);
        run.Ads.Watching.Succeed(isWatched);
        EXPECT_EQ(end(run), isWatched ? "18 badgers, 100 gems" : "8 badgers, 100 gems");
    }
    {
        Session run;
        Engine::Start(run.Open("slotBox"));
        run.ReachBonus();
        auto& button = *run.Game.Finger.Find("_purchaseContextButton").Get<Engine::Button>();
        button.Click();
        button.Click();
        EXPECT_EQ(end(run), "18 badgers, 80 gems");
    }
    std::string stored;
    // Too few gems. The player buys a pack with a box in it, which opens on top, and goes without the bonus then.
    {
        Session run;
        run.Game.Save(Properties::Builder(run.Game.Me()).Collectables({{CollectableType::Hard, 3}}));
        Engine::Start(run.Open("slotBox"));
        run.ReachBonus();
        run.Game.Finger.Find("_purchaseContextButton").Get<Engine::Button>()->Click();
        run.Game.World.Frames(2);
        const auto offers = Engine::FindEverywhere<Ui::ShopTripleOfferOverlay>();
        ASSERT_EQ(offers.size(), 1u);
        Engine::Start(offers[0]->CloseAsync());
        run.Game.Save(Properties::Builder(run.Game.Me()).OwedBox(Share(OwedBox{"coins", BoxSourceType::Store})));
        Engine::Start(run.Game.Get<IBoxesUiService>().OpenOwedAsync(Lumo::OpenType::Stack));
        run.Game.World.Frames(2);
        stored = run.Stored();
        EXPECT_EQ(end(run), "8 badgers, 3 gems");
        EXPECT_EQ(run.Held(CollectableType::Soft), 57);
    }
    // Both were open when the game ended.
    Session next(stored);
    EXPECT_EQ(end(next), "8 badgers, 3 gems");
    EXPECT_EQ(next.Held(CollectableType::Soft), 57);
}

// The player buys another box while the first of two is open: everything that is owed opens on top, and nothing twice.
TEST(BoxOpening, OpensWhatIsOwedOnce) {
    Session run;
    run.Owe({"coins", "slotBox"});
    auto& boxes = run.Game.Get<IBoxesService>();
    List<BoxResultContext> contexts;
    for (const char* boxId : {"coins", "slotBox"})
        contexts.push_back(BoxResultContext::Builder()
                               .Result(boxes.ApplyAsync(boxes.FindAsync(boxId).Result()).Result())
                               .SourceType(BoxSourceType::Store)
                               .Build());
    Engine::Start(run.Game.Get<IBoxesUiService>().OpenAsync(contexts, Lumo::OpenType::Stack));
    run.Game.World.Frames(2);
    run.Owe({"choice"});
    Engine::Start(run.Game.Get<IBoxesUiService>().OpenOwedAsync(Lumo::OpenType::Stack));
    run.PlayUntilQuiet();
    EXPECT_EQ(run.Holdings(), "20 gems, 66 coins, 8 badgers, 0 spiders, skill 58");
    EXPECT_FALSE(run.Game.Me()->PendingBoxIndex);
}

TEST(BoxOpening, SkipsToTheChoicesAndLeavesNothingBehindThem) {
    Session run;
    Engine::Start(run.Open("newCar"));
    run.Game.World.RunUntil([&] {
        run.Tap({"_actionButton"});
        const Engine::SceneObject* car = Engine::FindByName("_carRoot");
        return car && !car->Children().empty();
    });
    run.Game.World.Frames();
    run.Game.Finger.Find("_skipButton").Get<Engine::Button>()->Click();
    run.Game.World.RunUntil([&] { return run.CanTap("item1"); });
    EXPECT_EQ(run.Game.Finger.Find("_stepsLeftText").Get<Engine::Text>()->Content(), "1");
    for (const char* name :
         {"_newCarLayout", "_carRoot", "_newCarText", "_boxTitledCarResultStepView", "_boxImage", "_skipButton"})
        EXPECT_ANY_THROW(run.Game.Finger.Find(name)) << name;
    run.PlayUntilQuiet();
    EXPECT_EQ(run.Holdings(), "100 gems, 9 coins, 5 badgers, 2 spiders, skill 47");
}

}
