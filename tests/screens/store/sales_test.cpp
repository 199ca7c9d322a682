/*
 * Plays purchases through the whole game: gem packs, keys, nitro, car offers, entry offers and the
 * offers on race screens. A test typically sets the player's record with Save or Own, opens an
 * overlay or returns to the hub, taps elements by name, and lets game time run before it looks at
 * the bag and the open screens. The waits matter, since a tap is answered over the seconds that
 * follow. Greetings runs the same fixture with one more product tagged as an entry offer. The
 * pictures taken along the way are for the eye; no check here reads them.
 */
#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "framework/ads_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/box_result.h"
#include "model/offers.h"
#include "model/product.h"
#include "model/race.h"
#include "model/screens.h"
#include "model/unit_ref.h"
#include "screens/buying/buy_product.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/buying/shop_keys_offer_overlay.h"
#include "screens/buying/shop_nitro_purchase_overlay.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/race/results/race_hints_overlay.h"
#include "screens/race/results/race_rewards_lose_overlay.h"
#include "screens/store/offers_default_button_view.h"
#include "screens/store/offers_ui_service.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/race/race_service.h"
#include "services/store/filters.h"
#include "services/store/offers_service.h"
#include "services/store/store_apply_service.h"
#include "services/tracks/tracks_service.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// In the whole game, with its shop and the device's.
class Sales : public testing::Test {
protected:
    GameRun Game;

    // Lets a derived fixture start the game with other options. The game is built here, before
    // SetUp goes to the main scene.
    explicit Sales(GameRun::Options options = GameRun::ThirtyDays()) : Game(std::move(options)) {}
    void SetUp() override { Game.ReachScene("Main"); }
    template <class T>
    Engine::Ref<T> Open(std::shared_ptr<const typename T::Args> args = std::make_shared<const typename T::Args>()) {
        const Engine::Ref<T> overlay = Game.World.Until(Game.Get<Lumo::IUiService>().OpenOverlayAsync<T>(args));
        Game.World.Seconds(0.7);
        return overlay;
    }
    // Starts from the player as he is now, so a Save changes what is set on the builder and keeps
    // the rest.
    Properties::Builder Me() { return Properties::Builder(Game.Me()); }
    void Save(const Properties::Builder& player) {
        Game.World.Until(Game.Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    // Replaces the whole bag and adds nothing to it: a type that isn't listed is gone. Own with 99
    // gems, after three keys were bought, leaves no keys.
    void Own(CompositeCollectable collectables) { Save(Me().Collectables(std::move(collectables))); }
    // From another page to the hub's.
    void ComeBack() {
        Game.Finger.Tap("garageTab");
        Game.World.Seconds(0.5);
        Game.Finger.Tap("hubTab");
        Game.World.Seconds(1.2);
    }
    int Held(CollectableType type) { return Game.Me()->Collectables.Safe(type); }
    std::vector<std::string> Screens() { return Game.Screens(); }
    void Hammer(const char* name) {
        // Found once, ahead of the taps, since the first of them may take the element away. No
        // wait is put between the six, so a purchase that could start twice would do so here.
        const Engine::Vector2 point = Engine::Screen::PositionOf(Game.Finger.Find(name));
        for (int tap = 0; tap < 6; ++tap) {
            Game.Finger.Down(point);
            Game.Finger.Up();
        }
    }
    void Shoot(const char* name) { SavePicture(Game.World.World(), name); }
};

TEST_F(Sales, GemPacksThatAreLargeEnough) {
    // Pairs of missing gems and the packs expected for them, in the order of the cells. 90000
    // gives the same packs as 6500: the choice stops at the upper end of the list.
    for (const auto& [missing, packs] : {std::pair<int, std::vector<std::string>>(50, {"gems1", "triple1", "gems2"}),
                                         {501, {"gems3", "triple3", "gems4"}},
                                         {6500, {"gems4", "triple3", "gems5"}},
                                         {90000, {"gems4", "triple3", "gems5"}}}) {
        const auto offer = Open<ShopTripleOfferOverlay>(Share(NotEnoughContext{missing}));
        std::vector<std::string> shown;
        for (const ShopSectionCell* cell : offer->Object().FindAll<ShopSectionCell>())
            shown.push_back(cell->Product()->ProductId);
        EXPECT_EQ(shown, packs);
        Shoot("triple_offer");
        Game.World.Until(offer->CloseAsync());
    }
}

TEST_F(Sales, GemsForWhoeverDoesntWantTheShop) {
    // One gem can't pay for 2000 coins, so the tap on _buyButton leads to NotEnoughHardOverlay,
    // and closing that leaves the gem packs as the single screen.
    Own({{CollectableType::Hard, 1}});
    Open<NotEnoughSoftOverlay>(Share(NotEnoughContext{2000}));
    Game.Finger.Tap("_buyButton");
    Game.World.Seconds(0.5);
    // The path names the overlay, because _closeButton is a name that other overlays use as well.
    Game.Finger.Tap("NotEnoughHardOverlay.Instance.1/_closeButton");
    Game.World.Seconds(0.5);
    EXPECT_THAT(Screens(), ElementsAre("ShopTripleOfferOverlay"));
}

TEST_F(Sales, APackIsPaidOnceAndClosesTheOffer) {
    Own({{CollectableType::Hard, 10}});
    std::vector<bool> results;
    const auto offer = Open<ShopTripleOfferOverlay>(Share(NotEnoughContext{50}));
    offer->ResultListener().Subscribe([&](bool result) { results.push_back(result); });
    // Who doesn't pay stays where he was.
    Game.Finger.Tap("left");
    Game.World.Seconds(0.3);
    Game.Finger.Tap("_cancelButton");
    Game.World.Seconds(0.5);
    EXPECT_THAT(Screens(), ElementsAre("ShopTripleOfferOverlay"));
    // A cancelled payment tells the listener nothing, not even false; the result comes once, when
    // the pack is paid.
    EXPECT_THAT(results, IsEmpty());

    Game.Finger.Tap("left");
    Game.World.Seconds(0.3);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(3);
    EXPECT_THAT(results, ElementsAre(true));
    // The 10 gems from before and the 80 of the pack; a second payment would show as 170.
    EXPECT_EQ(Held(CollectableType::Hard), 90);
    EXPECT_THAT(Screens(), IsEmpty());
}

TEST_F(Sales, KeysCostTheirGems) {
    Own({{CollectableType::Hard, 100}});
    Open<ShopKeysOfferOverlay>(Share(NotEnoughContext{1}));
    Shoot("keys_offer");
    // Three keys cost 100 gems, which is the whole bag. Six taps must still end with 3 keys and 0
    // gems, and leave no screen that asks for more gems.
    Hammer("cell0");
    Game.World.Seconds(3);
    EXPECT_EQ(Held(CollectableType::Keys), 3);
    EXPECT_EQ(Held(CollectableType::Hard), 0);
    EXPECT_THAT(Screens(), IsEmpty());

    // One gem short: nothing is taken or given, and the gem packs open over the keys, one time in
    // spite of six taps.
    Own({{CollectableType::Hard, 99}});
    Open<ShopKeysOfferOverlay>(Share(NotEnoughContext{1}));
    Hammer("cell0");
    Game.World.Seconds(1);
    EXPECT_EQ(Held(CollectableType::Keys), 0);
    EXPECT_EQ(Held(CollectableType::Hard), 99);
    EXPECT_THAT(Screens(), ElementsAre("ShopKeysOfferOverlay", "ShopTripleOfferOverlay"));
}

TEST_F(Sales, NitroComesForAnAdvertisementOrForMoney) {
    Own({});
    // Filled from the listener, so it holds the nitro that the player had at the moment of the
    // event: 1 after the advertisement, then 1 + 15 = 16 after the purchase. Had the event come
    // before the bag was updated, the first entry would be 0.
    std::vector<int> seen;
    const auto open = [&] {
        Open<ShopNitroPurchaseOverlay>()->NitroPurchasedListener().Subscribe(
            [&] { seen.push_back(Held(CollectableType::Nitro)); });
    };
    open();
    Shoot("nitro_offer");
    Game.Finger.Tap("_adButton");
    Game.World.Seconds(40);
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(3);
    EXPECT_THAT(seen, ElementsAre(1));
    EXPECT_THAT(Screens(), IsEmpty());

    open();
    Game.Finger.Tap("_purchaseButton");
    Game.World.Seconds(0.3);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(3);
    EXPECT_THAT(seen, ElementsAre(1, 16));
    EXPECT_THAT(Screens(), IsEmpty());
}

TEST_F(Sales, AnOfferForACarEndsInTheGarage) {
    Save(Me().OffersIndex(
        Share(OffersIndex{.Dynamics = {Share(DynamicCar{"snowcat", Engine::DateTime::Of(2027, 1, 1)})}})));
    ComeBack();
    Shoot("hub_offers");
    // Read before the purchase, as the check below expects 3000 more than this and not a fixed
    // sum.
    const int coins = Held(CollectableType::Soft);
    Game.Finger.Tap("_leftOffersParent/_carImage");
    Game.World.Seconds(0.7);
    Shoot("offer");
    Game.Finger.Tap("_infoButton");
    Game.World.Seconds(0.5);
    Shoot("offer_info");
    EXPECT_THAT(Screens(), ElementsAre("DefaultOfferOverlay", "ShopOfferInfoOverlay"));
    Game.Finger.Tap("ShopOfferInfoOverlay.Instance.1/_closeButton");
    Game.World.Seconds(0.3);
    Game.Finger.Tap("_actionButton");
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(4);
    const List<Car> cars = Game.Me()->Cars;
    const auto car = std::ranges::find(cars, "snowcat", &Car::Id);
    ASSERT_NE(car, cars.end());
    EXPECT_EQ(Held(CollectableType::Soft), coins + 3000);
    EXPECT_FALSE(Engine::FindByName("_carImage"));
}

TEST_F(Sales, AnOfferGoesWhenItsTimeIsOver) {
    Save(Me().OffersIndex(
        Share(OffersIndex{.Dynamics = {Share(DynamicCar{"snowcat", Engine::DateTime::Of(2027, 1, 1)})}})));
    ComeBack();
    const auto& offer = *Game.Finger.Find("_leftOffersParent").Children().back()->Get<OffersDefaultButtonView>();
    ASSERT_EQ(offer.Product()->ProductId, "epicCar1");
    const Engine::Duration left = ProductExtensions::TimeLeft(*offer.Product(), Game.Get<Lumo::IUserService>());
    // Three seconds are left. After 2 seconds the offer is still there with one to go; another 2.5
    // take it 1.5 seconds past its end.
    Game.World.MoveClock(left - Engine::Duration::FromSeconds(3));
    Game.World.Seconds(2);
    EXPECT_TRUE(Engine::FindByName("_carImage"));
    Game.World.Seconds(2.5);
    EXPECT_FALSE(Engine::FindByName("_carImage"));
}

TEST_F(Sales, OneOfferGreetsThePlayer) {
    Game.World.MoveClock(Engine::Duration::FromHours(24));  // two begin
    // Entry offers wait for this flag. It is set once the clock has moved, and the return to the
    // hub is what brings the offer up.
    Save(Me().EntryOffersUnlocked(true));
    ComeBack();
    EXPECT_THAT(Screens(), ElementsAre("DefaultOfferOverlay"));
    Shoot("entry_offer");
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(0.5);
    EXPECT_THAT(Screens(), IsEmpty());
    ComeBack();
    EXPECT_THAT(Screens(), IsEmpty());
}

// A day may have more of them.
class Greetings : public Sales {
protected:
    // Options is static, so it can be called here before any part of the object exists.
    Greetings() : Sales(Options()) {}
    static GameRun::Options Options() {
        GameRun::Options options = GameRun::ThirtyDays();
        // Adds the entry tag to power1, the one change that makes two offers greet the player
        // instead of one.
        options.ChangeParams = [](nlohmann::json& params) {
            for (nlohmann::json& product : params.at("store").at("default"))
                if (product.at("productId") == "power1") product.at("tags").push_back("entry");
        };
        return options;
    }
};

TEST_F(Greetings, ComeOneAfterTheOther) {
    Game.World.MoveClock(Engine::Duration::FromHours(24));  // two begin
    Save(Me().EntryOffersUnlocked(true));
    ComeBack();
    // The number of screens left after each close: the first close brings the second offer, so 1
    // remains, and the next leaves 0.
    for (const std::size_t next : {1u, 0u}) {
        EXPECT_THAT(Screens(), ElementsAre("DefaultOfferOverlay"));
        Game.Finger.Tap("_closeButton");
        Game.World.Seconds(0.5);
        EXPECT_EQ(Screens().size(), next);
    }
    ComeBack();
    EXPECT_THAT(Screens(), IsEmpty());
}

TEST_F(Greetings, TheNextOneIsSeenWhileOneIsBought) {
    Game.World.MoveClock(Engine::Duration::FromHours(24));  // two begin
    Save(Me().EntryOffersUnlocked(true));
    // With an empty bag, the nitro at the end is what the purchase gave: 5 or 15, as the test
    // leaves open which of the two offers comes first.
    Own({});
    ComeBack();
    Hammer("_actionButton");
    Game.World.Seconds(0.5);
    EXPECT_THAT(Screens(), ElementsAre("DefaultOfferOverlay", "BlockingLoadingOverlay"));
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(6);
    EXPECT_THAT(Screens(), ElementsAre("DefaultOfferOverlay", "BoxResultOverlay"));
    EXPECT_THAT(Held(CollectableType::Nitro), testing::AnyOf(5, 15));
}

TEST_F(Sales, ALostRaceOffersHelp) {
    Game.World.MoveClock(Engine::Duration::FromHours(24));  // two begin
    const auto track = Game.World.Until(Game.Get<Tavren::Services::ITracksService>().CurrentTrackAsync());
    const auto car = Game.World.Until(Game.Get<Tavren::Services::ICarService>().SelectedAsync());
    const auto race = Game.World.Until(
        Game.Get<Tavren::Services::IRaceService>().SimulateAsync(Share(RaceBase{Game.Me()->Pilot, car, track})));
    List<RaceSubject> subjects = race->Subjects;
    // The loop changes a copy of the list and puts a newly built subject in the player's place, so
    // race keeps its own. Place 5 makes the loss, whatever the simulation gave.
    for (Shared<RaceSubject>& subject : subjects)
        if (subject->Type == RaceSubjectType::Player) subject = RaceSubject::Builder(subject).ResultPlace(5).Build();
    const auto loss = Share(RaceRewardsContext{RaceResult::Builder(race).Subjects(subjects).Build()});

    const auto screen = Open<RaceRewardsLoseOverlay>(loss);
    Game.World.Seconds(1);
    Shoot("lose_offers");
    const auto& pages = *screen->Object().Find<Engine::PagingScrollView>();
    EXPECT_EQ(pages.PageCount(), 2);
    EXPECT_TRUE(Engine::FindByName("_durationLayout"));
    EXPECT_EQ(pages.Page(), 0);
    // The pages turn by themselves after about four seconds and wrap around: 0, 1, 0.
    Game.World.Seconds(4);
    EXPECT_EQ(pages.Page(), 1);
    // Not while somebody may be reading.
    const Engine::Vector2 offer = Engine::Screen::PositionOf(pages.Object());
    Engine::Input::Feed(Engine::InputEvent::Move(offer));
    // Longer than one turn takes, so the page would have changed if the pointer over the offer
    // didn't hold it.
    Game.World.Seconds(6);
    EXPECT_EQ(pages.Page(), 1);
    const Engine::Vector2 elsewhere{offer.X, offer.Y + 1000.0f};
    Engine::Input::Feed(Engine::InputEvent::Move(elsewhere));
    Game.World.Seconds(4.1);
    EXPECT_EQ(pages.Page(), 0);
    Game.Finger.Tap("_offersView/_backgroundImage");
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_cancelButton");
    // The taps may have moved the pointer, so it is put aside again; over the offer it would hold
    // the page.
    Engine::Input::Feed(Engine::InputEvent::Move(elsewhere));
    Game.World.Seconds(4.5);
    EXPECT_EQ(pages.Page(), 1);
    Game.World.Seconds(4);
    // Page 0 has to be showing, as the next tap buys what is on it, and that purchase takes the
    // page count from 2 to 1.
    EXPECT_EQ(pages.Page(), 0);
    // Once there are no interruptions, nobody sells that any more.
    Game.Finger.Tap("_offersView/_backgroundImage");
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(2);
    EXPECT_EQ(pages.PageCount(), 1);
    EXPECT_FALSE(Game.World.Until(Game.Get<Lumo::IAdsService>().ImplicitEnabledAsync()));

    Open<RaceHintsOverlay>(Share(RaceHintsContext{.Type = RaceHintType::Pilot}));
    Shoot("hints_offers");
    Game.Finger.Tap("_offersParent/_backgroundImage");
    Game.World.Seconds(0.5);
    // The hints overlay has made way for the purchase; cancelling leads back to the lost race and
    // not to the hints.
    EXPECT_THAT(Screens(), ElementsAre("RaceRewardsLoseOverlay", "BlockingLoadingOverlay"));
    Game.Finger.Tap("_cancelButton");
    Game.World.Seconds(0.5);
    EXPECT_THAT(Screens(), ElementsAre("RaceRewardsLoseOverlay"));
}

TEST_F(Sales, ALockedCarCanBeBoughtWhereItIsLookedAt) {
    const auto car = Game.World.Until(Game.Get<Tavren::Services::ICarService>().FindAsync("spider"));
    // Comes before the overlay opens, so the locked car already has its offer when the screen is
    // rendered.
    Game.World.Until(Game.Get<Tavren::Services::IOffersService>().UpdateDynamicsAsync(car));
    const auto screen = Open<CarLevelUpOverlay>(Share(CarLevelUpContext{.Car = car, .IsLocked = true}));
    Shoot("level_up_offer");
    Game.Finger.Tap("_offerLayoutParent/_backgroundImage");
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(4);
    const List<Car> cars = Game.Me()->Cars;
    EXPECT_NE(std::ranges::find(cars, "spider", &Car::Id), cars.end());
    EXPECT_FALSE(Engine::FindByName("_offerLayoutParent"));
}

TEST_F(Sales, ABoxIsOpenedBeforeCarsAreShown) {
    const auto offers =
        Game.World.Until(Game.Get<Lumo::IStoreService>().ListAsync(std::make_shared<const Lumo::EmptyFilter>()));
    const auto kit = std::ranges::find(offers, "starter1", [](const auto& offer) { return offer->ProductId; });
    ASSERT_NE(kit, offers.end());
    // Started and not waited for: the purchase needs the tap on _acceptButton below, so a wait
    // here would hold the test up before it could tap.
    Engine::Start(BuyAsync(Game.Get<Lumo::IContext>(), Game.Get<Tavren::Services::IStoreApplyService>(), *kit));
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(4);
    EXPECT_THAT(Screens(), ElementsAre("BoxResultOverlay"));
}

TEST_F(Sales, AnOfferSaysHowMuchSkillThereIsAtLeast) {
    auto& boxes = Game.Get<Tavren::Services::IBoxesService>();
    const Shared<Box> box = Game.World.Until(boxes.FindAsync("surfaceLegendaryBox"));
    int least = INT_MAX;
    // Rolls the box with a thousand seeds and keeps the smallest sum of skill. A step without a
    // fixed reward counts its first choice. If the sums were 14, 12 and 17, the offer would have
    // to say x12.
    for (int seed = 0; seed < 1000; ++seed) {
        int skill = 0;
        const Shared<BoxResult> rolled = Game.World.Until(boxes.ApplyAsync(box, {.SeedIndex = seed}));
        for (const auto& step : rolled->Steps)
            skill += (step->Reward ? step->Reward : step->Choices.front())->Surface->Value;
        least = std::min(least, skill);
    }
    const auto look = Game.World.Until(Game.Get<Tavren::Services::IOffersUiService>().CellAsync(OfferType::Power2));
    const auto view = Engine::Copy<Tavren::Services::IOffersView>(look, nullptr);
    const auto offers =
        Game.World.Until(Game.Get<Lumo::IStoreService>().ListAsync(std::make_shared<const Lumo::EmptyFilter>()));
    const auto offer = std::ranges::find(offers, "power2", [](const auto& one) { return one->ProductId; });
    Game.World.Until(view->RenderAsync(ProductExtensions::ApplyDynamics(**offer, ""), DisplayType::Shop));
    std::vector<std::string> texts;
    for (const Engine::Text* text : view->Object().FindAll<Engine::Text>())
        texts.push_back(text->Content());
    EXPECT_THAT(texts, testing::Contains("x" + std::to_string(least)));
}

// Every kind of offer there is, as a cell and as a button.
TEST_F(Sales, EveryKindOfOfferCanBeShown) {
    const auto source = Engine::Templates::Parse(R"(
        <Element anchors="stretch">
          <With><Canvas order="900"/></With>
          <Image template="widgets/Backdrop"/>
          <ColumnLayout name="cells" anchors="stretch" margins="0 0 230 0" spacing="20"/>
          <ColumnLayout name="buttons" anchors="right stretch" pivot="1 0.5" size="230 0" spacing="60"/>
        </Element>)");
    const Engine::Ref<Engine::SceneObject> page = source->Copy();
    auto& looks = Game.Get<Tavren::Services::IOffersUiService>();
    for (const auto& offer :
         Game.World.Until(Game.Get<Lumo::IStoreService>().ListAsync(std::make_shared<const Lumo::EmptyFilter>()))) {
        if (!ProductExtensions::Has(*offer, {TagType::Offer})) continue;
        const OfferType type = ProductExtensions::OfferType(*offer);
        const Shared<Product> product =
            ProductExtensions::ApplyDynamics(*offer, type == OfferType::Epic1 ? "snowcat" : "spider");
        // The first entry spells out std::pair so that the type of the list can be deduced; the
        // second converts to it. The string is the name of the column that the view is copied
        // into.
        for (const auto& [parent, look] : {std::pair("cells", Game.World.Until(looks.CellAsync(type))),
                                           {"buttons", Game.World.Until(looks.ButtonAsync(type))}}) {
            const auto view = Engine::Copy<Tavren::Services::IOffersView>(look, page->Child(parent));
            Game.World.Until(view->RenderAsync(product, DisplayType::Shop));
        }
    }
    page->Child("cells")->SetLocalScale({0.8f, 0.8f, 1.0f});
    Game.World.Seconds(0.3);
    // There are no expectations in this test: what it shows is that the loop gets through the
    // offers, and how they look.
    SavePicture(Game.World.World(), "offers", 1125, 2436);
}

}
