/*
 * Tests DefaultOffersService against a small store of seven products: which offers show at a
 * place, how cars that the player looked at turn into offers, and how entry offers follow one
 * another. The service runs on a StoreWorld, while test doubles replace what would be drawn.
 * TestLooks hands out templates of TestOfferView, which remembers its product, and TestScreens
 * records the overlays that get opened. The tests read product ids from those views or car ids
 * from the player's record.
 */
#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "framework/ui_service.h"
#include "model/offers.h"
#include "model/values.h"
#include "screens/store/default_offer_overlay.h"
#include "screens/store/default_offers_service.h"
#include "screens/store/offers_ui_service.h"
#include "services/progress/virtual_time_service.h"
#include "support/silent_services.h"
#include "support/store_world.h"
#include "support/test_context.h"

namespace Tavren::Services {

// Says what it shows.
struct TestOfferView final : Engine::Behaviour, IOffersView {
    ProductPtr Shown;
    DisplayType Place = DisplayType::Shop;
    Engine::Subject<ProductPtr> Purchased;
    Engine::Subject<ProductPtr> Expired;

    Engine::SceneObject& Object() const override { return Behaviour::Object(); }
    ProductPtr Product() const override { return Shown; }
    Engine::Stream<ProductPtr>& PurchaseListener() override { return Purchased; }
    Engine::Stream<ProductPtr>& ExpireListener() override { return Expired; }
    Engine::Task<> RenderAsync(ProductPtr product, DisplayType type) override {
        Shown = product;
        Place = type;
        return {};
    }
};
BEHAVIOUR(TestOfferView)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

// Gives the same templates for every OfferType. The names button and cell end up in the strings of
// ShownAt, which is how a test sees which of the two the service asked for. Callers get plain
// pointers, so this object has to outlive the service.
struct TestLooks final : IOffersUiService {
    std::unique_ptr<Engine::Template> Button = Engine::Templates::Parse("<TestOfferView name=\"button\"/>");
    std::unique_ptr<Engine::Template> Cell = Engine::Templates::Parse("<TestOfferView name=\"cell\"/>");
    Engine::Ready<const Engine::Template*> ButtonAsync(OfferType) override { return Button.get(); }
    Engine::Ready<const Engine::Template*> CellAsync(OfferType) override { return Cell.get(); }
};

// Opens the only screen that offers need.
struct TestScreens final : Lumo::IUiService {
    std::unique_ptr<Engine::Template> Screen = Engine::Templates::Parse(R"(
        <DefaultOfferOverlay>
          <Element name="_cellParent"/>
          <Text name="_notesText"/><Text name="_previousPriceText"/><Text name="_currentPriceText"/>
          <ContextButtonBehaviour name="_actionButton"><With><Button/></With></ContextButtonBehaviour>
          <Button name="_closeButton"/>
        </DefaultOfferOverlay>)");
    // Nothing is taken out when an overlay closes, so the size counts the openings since the
    // start, and back() is the latest one.
    std::vector<Engine::Ref<Ui::DefaultOfferOverlay>> Opened;
    Engine::Subject<OverlayRef> Stream;

    Engine::Stream<OverlayRef>& OpenListener() override { return Stream; }
    Engine::Stream<OverlayRef>& CloseListener() override { return Stream; }
    std::vector<OverlayRef> Overlays() const override { return {}; }
    Engine::Task<> CloseAsync(OverlayRef) override { return {}; }
    Engine::Task<> CloseAsync() override { return {}; }
    Engine::Task<Engine::Ref<Engine::SceneObject>> OpenAsync(std::string, Lumo::OpenType, bool,
                                                             Render render) override {
        const Engine::Ref<Engine::SceneObject> object = Engine::Copy(Screen.get());
        // Recorded before render is awaited, so the overlay is already listed while its content is
        // being set.
        Opened.push_back(object->Get<Ui::DefaultOfferOverlay>());
        co_await render(*object);
        co_return object;
    }
};

struct Offers : testing::Test {
    TestServices Services;
    TestAudio Audio;
    TestHaptic Haptic;
    StoreWorld Game;
    TestLooks Looks;
    TestScreens Screens;
    // Last of the members and so destroyed first, while the Looks, Screens and Game it was given
    // still exist.
    std::unique_ptr<DefaultOffersService> Service;

    Offers() {
        BaseValuesWrapper values = *Game.Params->Values->Default;
        // The limit that the first test stands on: the save below sets MaxCups to exactly 50,
        // which is enough, and with 49 the left side is empty. The delay of 12 hours is what the
        // entry test steps over with 12.1.
        values.AfterRaceAdsCupsValue = 50;
        values.EntryOffersDelayHours = 12;
        // The products differ by the rule they are here for. noAds carries the ads tag and depends
        // on Game.Ads, off is inactive, a, b and c compete for the same places, and epic and
        // legend need a car from the player's record. The params are replaced before StartGame, so
        // that the game begins with this store.
        Game.Params = ParamsWrapper::Builder(Game.Params)
                          .Values(Share(ValuesWrapper{Share(values)}))
                          .Store(Share(Engine::FromJson<StoreWrapper>(R"({"default": [
                              {"productId": "noAds", "active": true, "tags": ["offer", "ads", "left", "shop", "entry"]},
                              {"productId": "a", "active": true, "tags": ["offer", "left", "right", "shop", "entry"]},
                              {"productId": "off", "active": false, "tags": ["offer", "left", "shop"]},
                              {"productId": "b", "active": true, "tags": ["offer", "left", "right", "entry", "hint"]},
                              {"productId": "c", "active": true, "tags": ["offer", "left", "hint", "entry"]},
                              {"productId": "epic", "active": true, "tags": ["offer", "dynamic", "shop"],
                               "contents": [{"type": "dynamicCar", "value": "2"}],
                               "requirements": [{"type": "duration_hours", "value": "24"}, {"type": "recurring_hours", "value": "1"}],
                               "features": [{"type": "custom_value", "value": "offerType:epic1"}]},
                              {"productId": "legend", "active": true, "tags": ["offer", "dynamic", "shop"],
                               "contents": [{"type": "dynamicCar", "value": "1"}],
                               "requirements": [{"type": "duration_hours", "value": "24"}, {"type": "recurring_hours", "value": "1"}],
                               "features": [{"type": "custom_value", "value": "offerType:legendary1"}]}]})")))
                          .Build();
        Services.Add<IOffersUiService>(Looks);
        Game.StartGame();
        Game.Save(Properties::Builder(Game.Player()).MaxCups(50));
        Service = std::make_unique<DefaultOffersService>(
            Game.Get<Lumo::IStoreService>(), Looks, Game.Get<Lumo::ILocalizationService>(), Game.Ads, Screens,
            Game.Get<Lumo::IUserService>(), Game.Get<Lumo::IParamsService>(), Game.Get<IVirtualTimeService>(),
            Game.Logger, Game.Get<Lumo::ISerializeService>());
        Services.Add<IOffersService>(*Service);
        Services.Add<IAudioTrackService>(Audio);
        Services.Add<Lumo::IAudioService>(Audio);
        Services.Add<Lumo::IHapticService>(Haptic);
    }
    // Keeps the order in which the service returns its views, so ElementsAre also checks who comes
    // first. An entry reads like "button a": the template's name, then the product.
    std::vector<std::string> ShownAt(DisplayType place) {
        std::vector<std::string> shown;
        for (const auto& view : Game.World.Until(Service->RenderAsync({}, place)))
            shown.push_back(view->Object().Name() + " " + view->Product()->ProductId);
        return shown;
    }
    void View(const char* carId) { Game.World.Until(Service->UpdateDynamicsAsync(Car::Builder().Id(carId).Build())); }
    std::vector<std::string> Dynamics() {
        std::vector<std::string> ids;
        for (const Shared<DynamicCar>& car : Game.Player()->OffersIndex->Dynamics)
            ids.push_back(car->Id);
        return ids;
    }
};

TEST_F(Offers, StandWhereTheyBelong) {
    // Four active products have the left tag and two are shown. On the right a is preferred to b,
    // and in the hints b to c, as one offer is shown at each of these.
    EXPECT_THAT(ShownAt(DisplayType::Left), ElementsAre("button noAds", "button a"));
    EXPECT_THAT(ShownAt(DisplayType::Right), ElementsAre("button a"));
    EXPECT_THAT(ShownAt(DisplayType::Shop), ElementsAre("cell a"));
    EXPECT_THAT(ShownAt(DisplayType::Hints), ElementsAre("cell b"));
    // Without advertisements noAds is dropped, and b moves up into the second place.
    Game.Ads.IsOn = false;
    EXPECT_THAT(ShownAt(DisplayType::Left), ElementsAre("button a", "button b"));
    Game.Save(Properties::Builder(Game.Player()).MaxCups(49));
    EXPECT_THAT(ShownAt(DisplayType::Left), IsEmpty());
    EXPECT_EQ(Game.World.Until(Service->TitleAsync(OfferType::Power2)), "offers_power2_title");
}

TEST_F(Offers, AreMadeForCarsThatThePlayerLookedAt) {
    View("fox");
    EXPECT_THAT(Dynamics(), IsEmpty());
    // Five looks leave three cars: the second look at dragon adds no second entry, and beetle is
    // no longer in the list.
    for (const char* car : {"walrus", "beetle", "dragon", "kraken", "dragon"})
        View(car);
    EXPECT_THAT(Dynamics(), ElementsAre("walrus", "dragon", "kraken"));
    EXPECT_THAT(ShownAt(DisplayType::Shop), ElementsAre("cell a", "cell epic", "cell legend"));
    const auto offerFor = [this](const char* carId) {
        return Game.World.Until(Service->FetchDynamicAsync(Car::Builder().Id(carId).Build()));
    };
    EXPECT_EQ(offerFor("dragon")->Product()->ProductId, "legend");
    // The value in the product's own contents is joined to the car's id, so 1 becomes dragon:1.
    EXPECT_EQ(offerFor("dragon")->Product()->Contents[0].Value, "dragon:1");
    EXPECT_FALSE(offerFor("kraken"));
    // Two days are more than the 24 hours of duration_hours, so the older cars drop out by the
    // next look and beetle stands alone.
    Game.World.MoveClock(Engine::Duration::FromDays(2));
    View("beetle");
    EXPECT_THAT(Dynamics(), ElementsAre("beetle"));
}

TEST_F(Offers, GreetThePlayerOneAfterTheOther) {
    std::vector<std::string> bought;
    const auto present = [&] {
        Game.World.Until(Service->PresentAsync(
            DisplayType::Entry, [&](const Shared<Product>& product) { bought.push_back(product->ProductId); }));
        Game.World.Frames();
    };
    const auto view = [&] { return Screens.Opened.back()->Object().Find<TestOfferView>(); };
    // Emits the overlay's close event in place of a tap, then lets frames pass in which the
    // service can open the next offer.
    const auto close = [&] {
        Screens.Opened.back()->CloseSubject().Emit({});
        Game.World.Frames();
    };
    present();
    EXPECT_THAT(Screens.Opened, IsEmpty());  // not unlocked
    Game.World.Until(Service->UnlockEntryOffersAsync(true));
    EXPECT_FALSE(Game.Player()->EntryOffersUnlocked);
    Game.World.Until(Service->UnlockEntryOffersAsync(false));
    EXPECT_TRUE(Game.Player()->EntryOffersUnlocked);

    present();
    // Has to be read before close, because closing opens the next overlay and view looks at the
    // latest.
    std::vector<std::string> seen{view()->Shown->ProductId};
    close();
    seen.push_back(view()->Shown->ProductId);
    close();
    seen.push_back(view()->Shown->ProductId);
    close();
    EXPECT_THAT(seen, UnorderedElementsAre("noAds", "a", "b"));
    // Four products have the entry tag, but one round ends after three, and c is not reached.
    EXPECT_THAT(Screens.Opened, SizeIs(3));
    present();
    EXPECT_THAT(Screens.Opened, SizeIs(3));  // too early

    Game.World.MoveClock(Engine::Duration::FromHours(12.1));
    present();
    // The screen closes before it tells of the purchase, so one more comes, and then none.
    const auto first = Screens.Opened.back();
    // first and wanted are kept because close brings up the fifth overlay, while the click has to
    // go to the fourth, whose product is the one expected in bought.
    const std::string wanted = view()->Shown->ProductId;
    close();
    first->Object().Find<Ui::ContextButtonBehaviour>()->ActionButton().Click();
    EXPECT_THAT(bought, ElementsAre(wanted));
    EXPECT_THAT(Screens.Opened, SizeIs(5));
    close();
    EXPECT_THAT(Screens.Opened, SizeIs(5));
}

}
}
