/*
 * Runs the store's services against a simulated phone, with a small catalogue of products and
 * boxes and with screens that only use up frames. StartGame registers everything in a new
 * container, bootstraps it, gives a player without a pilot a starting state and resumes unpaid
 * boxes. A purchase then goes through BuyAsync, which pays and afterwards grants. EndGame tears it
 * all down in a fixed order, with or without saving, so that a test can start again on the same
 * phone and see what survived.
 */
#include "support/store_world.h"

#include "base/local_user_service.h"
#include "common/collectables_service.h"
#include "engine/core/json.h"
#include "framework/bootstrap_service.h"
#include "framework/default_json_serialize_service.h"
#include "framework/framework_services.h"
#include "framework/local_settings_service.h"
#include "model/ads.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/pilot.h"
#include "model/product.h"
#include "platform/analytics_client.h"
#include "platform/haptics.h"
#include "platform/register.h"
#include "platform/system_dialog.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/boxes/default_boxes_service.h"
#include "services/garage/default_car_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "services/store/default_daily_service.h"
#include "services/store/default_providers.h"
#include "services/store/default_store_apply_service.h"
#include "services/store/filters.h"
#include "services/store/lazy_store_service.h"
#include "services/store/store_ui_service.h"
#include "services/tracks/default_tracks_service.h"
#include "support/progress_world.h"

namespace Tavren::Services {

namespace {

// Waits for that many frames; zero or a negative count finishes without waiting.
Engine::Task<> Frames(int count) {
    while (count-- > 0)
        co_await Engine::WaitFrame();
}

// Money, boxes, a car and an advertisement, each in one product.
const char* const Products = R"({"default": [
    {"productId": "gems1", "active": true, "contents": [{"type": "hard", "value": "80"}], "tags": ["shop", "hard"],
     "requirements": [{"type": "consumable"}, {"type": "delete_after_days", "value": "7"}]},
    {"productId": "triple1", "active": true, "tags": ["triple"], "requirements": [{"type": "consumable"}],
     "contents": [{"type": "hard", "value": "300"}, {"type": "box", "value": "keysBox"}, {"type": "car", "value": "lynx:2"},
                  {"type": "box", "value": "diceBox"}]},
    {"productId": "legendaryCar1", "active": true, "tags": ["offer", "dynamic"], "requirements": [{"type": "consumable"}],
     "contents": [{"type": "dynamicCar", "value": "3"}],
     "features": [{"type": "custom_value", "value": "offerType:legendary1"}]},
    {"productId": "noAds1", "active": true, "contents": [{"type": "noAds"}], "tags": ["ads", "offer"],
     "requirements": [{"type": "non_consumable"}, {"type": "stock_limit", "value": "1"}]},
    {"productId": "boxEpic", "active": true, "contents": [{"type": "box", "value": "keysBox"}], "tags": ["shop", "boxes"],
     "requirements": [{"type": "hard_value", "value": "90"}]},
    {"productId": "coinsFree", "active": true, "contents": [{"type": "soft", "value": "200"}], "tags": ["shop", "soft"],
     "requirements": [{"type": "ads", "value": "ad_rewarded_shop"}, {"type": "stock_limit", "value": "1"},
                      {"type": "delete_after_days", "value": "7"}]}
]})";

// The ids have to match the box contents in Products: keysBox is used by triple1 and boxEpic,
// diceBox by triple1 alone.
const char* const Boxes = R"({"boxes": [
    {"id": "keysBox", "type": "epic", "collectables": "keys:3", "stepsPool": ""},
    {"id": "diceBox", "type": "epic", "collectables": "simpledice:5", "stepsPool": ""}]})";

// Screens and animations take a few frames each.
struct SlowBar final : ICollectablesService {
    Engine::Task<> RefreshAsync() override { return {}; }
    Engine::Task<> AppendAsync(CompositeCollectable) override { return Frames(1); }
    Engine::Task<> SubtractAsync(CompositeCollectable) override { return Frames(1); }
    Engine::Task<> SubtractAsync(CompositeCollectable, Engine::Vector3) override { return Frames(1); }
};

struct SlowCarScreens final : IStoreUiService {
    Engine::Task<> OpenCarResearchAsync(std::string) override { return Frames(1); }
    Engine::Task<> OpenCarRewardAsync(Shared<CarRewardResult>) override { return Frames(1); }
};

// The box is paid when its screen closes; until then it is pending.
struct SlowBoxScreens final : IBoxesUiService {
    // The boxes service is registered further down in StartGame than these screens, so they must
    // not be asked for until registration is complete.
    explicit SlowBoxScreens(IBoxesService& boxes) : Boxes(boxes) {}
    IBoxesService& Boxes;
    int Opened = 0;

    // A box that stays would be opened for ever, and no test would end.
    void Count() {
        // One counter serves both newly opened boxes and those paid on resuming, and it is not
        // reset while the object lives. Twenty pass and the twenty-first throws.
        if (++Opened > 20) throw Engine::InvalidOperationException("The same box comes again and again.");
    }
    Engine::Task<> OpenAsync(List<BoxResultContext> contexts, Lumo::OpenType openType) override {
        // One box at a time: the next opens only after the previous one is paid and its screen has
        // closed.
        for (const Shared<BoxResultContext>& context : contexts)
            co_await OpenAsync(context, openType);
    }
    Engine::Task<> OpenOwedAsync(Lumo::OpenType openType) override {
        // Asks again after every box and ends at the first null context. It relies on OpenAsync
        // having settled the box, or the same one would come back until Count throws.
        while (const Shared<BoxResultContext> context = co_await Boxes.NextOwedAsync())
            co_await OpenAsync(context, openType);
    }
    Engine::Task<> ResumeAsync() override {
        // Boxes left pending by a game that ended in mid-screen are paid first, without a screen;
        // only then are the owed ones opened.
        for (; co_await Boxes.HasPendingAsync(); Count())
            co_await Boxes.PersistPendingAsync();
        co_await OpenOwedAsync(Lumo::OpenType::Stack);
    }
    Engine::Task<> OpenAsync(Shared<BoxResultContext> context, Lumo::OpenType) override {
        Count();
        // Marked as pending before the first wait, so a game that ends during the next two frames
        // can leave a trace for ResumeAsync to find.
        co_await Boxes.SetPendingAsync(context->Result->Box->Id, context->SourceType, context->SocketId);
        co_await Frames(2);
        // Paid before the mark is removed. The other way round there would be a moment when the
        // box is neither pending nor paid, and ending the game then would lose it.
        co_await Boxes.PersistAsync(context->Result, false);
        co_await Boxes.ResetPendingAsync(context->Result->Box->Id, context->SourceType, context->SocketId);
        co_await Frames(1);
    }
};

}

Engine::Task<bool> StoreAds::RewardedAsync(Lumo::AdPlacementPtr placement) {
    // Noted before the wait, so Shown also lists an advertisement that the game's end cut short.
    Shown.push_back(placement->Name());
    co_await Frames(3);
    // Read after the three frames, so a test can still change the outcome while the advertisement
    // is running.
    co_return IsWatched;
}

// The parameters are built once, from the road parameters with the store and the boxes set to the
// texts above, and are reused by each game started in this world.
StoreWorld::StoreWorld()
    : Params(ParamsWrapper::Builder(RoadParams())
                 .Store(Share(Engine::FromJson<StoreWrapper>(Products)))
                 .Boxes(Share(Engine::FromJson<BoxesWrapper>(Boxes)))
                 .Build()) {}

StoreWorld::~StoreWorld() {
    // A game still running is ended as a saved one. After an explicit EndGame the container is
    // null and nothing is done twice.
    if (_container) EndGame(true);
}

void StoreWorld::StartGame(bool isNewPlayer) {
    _storage = Device::MakeStore();
    _container = std::make_unique<Engine::Container>();
    Engine::Container& container = *_container;
    // The interface is named explicitly at each call, because deduction would give the concrete
    // type, such as StoreAds, and register the service under that. The object is only referred to
    // and has to outlive the container.
    const auto add = [&]<class I>(I& service) { container.Factory<I>([&service] { return &service; }); };
    // For services that nobody else holds: the factory keeps a copy of the shared pointer, so the
    // service lives as long as the factory does.
    const auto own = [&]<class I>(std::shared_ptr<I> service) {
        container.Factory<I>([service] { return service.get(); });
    };
    add.operator()<Lumo::IAdsService>(Ads);
    add.operator()<Lumo::IAnalyticsService>(Analytics);
    add.operator()<Lumo::ILoggerService>(Logger);
    // The same storage object is registered under two interfaces, so both see the same data.
    add.operator()<Lumo::IStorageService>(*_storage);
    add.operator()<IBufferedStorageService>(*_storage);
    own.operator()<Lumo::IParamsService>(std::make_shared<TestParamsService>(Params));
    own.operator()<Lumo::ILocalizationService>(std::make_shared<Lumo::NopLocalizationService>());
    own.operator()<ITutorialService>(std::make_shared<TestTutorial>(false));
    own.operator()<ICollectablesService>(std::make_shared<SlowBar>());
    own.operator()<IStoreUiService>(std::make_shared<SlowCarScreens>());
    container.Single<IBoxesUiService, SlowBoxScreens>();
    Platform::RegisterPlatform(container);
    container.Single<Lumo::ISerializeService, Lumo::DefaultJsonSerializeService>();
    container.Single<Lumo::ISettingsService, Lumo::LocalSettingsService>();
    container.Single<Lumo::IUserService, Lumo::LocalUserService>();
    container.Single<IActivityService, LocalActivityService>();
    container.Single<IVirtualTimeService, LocalVirtualTimeService>();
    container.Single<IProgressService, DefaultProgressService>();
    container.Single<ITracksService, DefaultTracksService>();
    container.Single<ICarService, DefaultCarService>();
    container.Single<IBoxesService, DefaultBoxesService>();
    container.Single<Lumo::IStoreService, LazyStoreService>();
    container.Single<IPaidPurchases, LazyStoreService>();
    container.Single<IProductsProvider, DefaultProductsProvider>();
    container.Single<IStorageProvider, DefaultStorageProvider>();
    container.Single<IFilterBaseProvider, DefaultFilterBaseProvider>();
    container.Single<IStoreApplyService, DefaultStoreApplyService>();
    container.Single<IDailyService, DefaultDailyService>();
    container.Collection<Lumo::IBootstrapService, Lumo::LocalUserService, LazyStoreService>();

    // The result is dropped on purpose: the call is here so that the service is made before the
    // bootstrap services run.
    Get<IStoreApplyService>();
    // Each service is finished before the next begins, and all of them before Player() is read
    // below.
    for (const auto& service : container.GetAll<Lumo::IBootstrapService>())
        World.Until(service->InitializeAsync());
    // Only a player without a pilot gets the starting state. After a saved game the pilot is there
    // already, so a second start keeps the gems, coins and cars as they were left.
    if (!Player()->Pilot && !isNewPlayer)
        Save(Properties::Builder(Player())
                 .Pilot(Share(Pilot{.Name = "Ayrton"}))
                 .Cars({Car::Builder().Id("fox").Level(1).SkinId("default").Count(1).Build()})
                 .SelectedCarId("fox")
                 .Collectables({{CollectableType::Hard, 100}, {CollectableType::Soft, 1000}}));
    // As the hub does it.
    Engine::Start(Get<IBoxesUiService>().ResumeAsync());
}

void StoreWorld::EndGame(bool isSaved) {
    // The only step that depends on isSaved; the rest is the same for a player who leaves and for
    // an empty battery.
    if (isSaved) _storage->Persist();
    // Flows go first, since a suspended one, such as an open box, still refers to services that
    // the container is about to release.
    Engine::DropAllFlows();
    for (Platform::SystemDialog* dialog : Engine::FindEverywhere<Platform::SystemDialog>())
        dialog->Object().DestroyNow();
    // The container goes before the storage, because its factories hand out references to it.
    _container.reset();
    _storage->Object().DestroyNow();
    _storage = nullptr;
    Platform::ReopenDevicePreferences();
}

// Fetched anew on each call. Ask again after a Save or a purchase instead of keeping an earlier
// result.
Shared<Properties> StoreWorld::Player() {
    return Get<Lumo::IUserService>().Latest()->Properties<Properties>();
}

void StoreWorld::Save(const Properties::Builder& player) {
    // Returns only when the update is done, so the next line of a test can already rely on it.
    World.Until(Get<Lumo::IUserService>().UpdateAsync(player.Build()));
}

Shared<Product> StoreWorld::Find(const std::string& productId) {
    const auto products =
        World.Until(Get<Lumo::IStoreService>().ListAsync(std::make_shared<const Lumo::EmptyFilter>()));
    // The id must belong to a product that the store lists at this moment; one that is sold out or
    // filtered away does not qualify.
    return *std::ranges::find(products, productId, [](const auto& one) { return one->ProductId; });
}

Engine::Task<> StoreWorld::BuyAsync(std::string productId) {
    // Outside the try, so a failure to list the products reaches the caller and is not added to
    // Failures.
    const Shared<Product> product = Find(productId);
    try {
        // If paying throws, ApplyAsync is skipped and nothing is granted here.
        co_await Get<Lumo::IStoreService>().PurchaseAsync(product);
        co_await Frames(1);  // the screen that says "please wait" closes
        co_await Get<IStoreApplyService>().ApplyAsync(product);
    } catch (const std::exception& error) {
        // The task still ends normally, so a test has to look at Failures to tell a failed
        // purchase from a successful one.
        Failures.push_back(error.what());
    }
}

bool StoreWorld::IsAsked() const {
    // Any system dialog counts, whoever opened it. EndGame destroys them, so one left open does
    // not answer for the next game.
    return !Engine::FindEverywhere<Platform::SystemDialog>().empty();
}

}
