/*
 * Gives hub widget tests a fixture in which the game's rules run over test doubles that record
 * calls or can be told how to answer. SetUp fills the container, creates the world, and then
 * copies the shared assets and the overlay service into it, in that order. A test sets the
 * player's record through Save or Own, shows a widget or opens an overlay, and checks the texts or
 * what the doubles have recorded. The world is taken down before the services that its objects may
 * use.
 */
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "base/nop_services.h"
#include "base/tavren_ui_service.h"
#include "common/lazy_behaviour_collectables_service.h"
#include "common/shared_assets_service.h"
#include "common/tabs_service.h"
#include "engine/core/format.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "framework/ads_service.h"
#include "framework/environment.h"
#include "framework/ephemeral_storage_service.h"
#include "framework/local_settings_service.h"
#include "model/properties.h"
#include "model/values.h"
#include "race_engine/register.h"
#include "screens/boxes/default_boxes_ui_service.h"
#include "services/analytics/local_virtual_ads_service.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/register.h"
#include "services/developer/register.h"
#include "services/dice/register.h"
#include "services/events/register.h"
#include "services/garage/pilot_service.h"
#include "services/garage/register.h"
#include "services/hunts/register.h"
#include "services/progress/activity_service.h"
#include "services/progress/register.h"
#include "services/progress/virtual_time_service.h"
#include "services/race/register.h"
#include "services/roulette/register.h"
#include "services/tracks/register.h"
#include "support/picture.h"
#include "support/player.h"
#include "support/silent_services.h"
#include "support/test_context.h"
#include "support/test_harbor.h"
#include "support/test_params.h"
#include "support/test_tutorial.h"

// The game's rules and looks around a few widgets of the hub, with a player who has finished the tutorial.
namespace HubWidgetsTest {

using namespace Tavren::Models;
using Engine::SceneObject;

// Ads whose outcome a test decides beforehand. Availability and outcome are separate: setting
// IsAvailable to false changes neither what RewardedAsync returns nor whether it counts.
struct TestAds final : Lumo::NopAdsService {
    bool IsAvailable = true;
    int RewardedCount = 0;
    Engine::Task<bool> Watched = true;  // how the next ones end
    bool Available(const Lumo::IAdPlacement&) override { return IsAvailable; }
    // Counts the request before its outcome is known, so an ad that ends with false is counted
    // too. The placement is ignored.
    Engine::Task<bool> RewardedAsync(Lumo::AdPlacementPtr) override {
        ++RewardedCount;
        return Watched;
    }
    Engine::Ready<bool> ImplicitEnabledAsync() override { return true; }
};

// Notes each request in Opened, in the order of the calls, and opens nothing. A rating of 4 leaves
// the entry "rate 4".
struct TestPrivacy final : Lumo::NopPrivacyService {
    std::vector<std::string> Opened;
    void OpenSupportUrl() override { Opened.push_back("support"); }
    void OpenTermsOfServiceUrl() override { Opened.push_back("terms"); }
    bool OpenRateAppPopup(int rating) override {
        Opened.push_back("rate " + std::to_string(rating));
        return true;
    }
};

// Keeps the selection without any tab bar. There are no buttons, so both Find methods give null,
// and the badge methods leave no trace.
struct TestTabsService final : Tavren::Services::ITabsService {
    Engine::Subject<TabType> Changes;
    std::vector<TabOptions> Selected;
    Engine::Stream<TabType>& TabChangedListener() override { return Changes; }
    // The last selection counts as the current tab, and before the first one it is the hub.
    TabType CurrentTab() const override { return Selected.empty() ? TabType::Hub : Selected.back().Type; }
    // Recorded before it is emitted, so a listener that asks for CurrentTab already gets the new
    // tab. Selecting the same tab twice records and emits it twice.
    Engine::Task<> SelectAsync(TabOptions options) override {
        Selected.push_back(options);
        Changes.Emit(options.Type);
        return {};
    }
    Engine::Task<> ShowAsync() override { return {}; }
    Engine::Task<> HideAsync() override { return {}; }
    Engine::Ref<Engine::Button> FindPlayButton() override { return nullptr; }
    Engine::Ref<Engine::Button> FindTabButton(TabType) override { return nullptr; }
    Engine::Ready<> RefreshPilotBadgeAsync(bool) override { return {}; }
    Engine::Ready<> RefreshGarageBadgeAsync(bool) override { return {}; }
    Engine::Ready<> RefreshEventBadgeAsync(bool) override { return {}; }
    Engine::Ready<> RefreshHubBadgeAsync(bool) override { return {}; }
    Engine::Ready<> RefreshShopNewBadgeAsync(bool) override { return {}; }
};

// Can refuse to save.
struct TestUser final : Lumo::IUserService {
    // Holds the actual record. The fixture's Save and PlayerRecord go straight to it, so a test
    // can still prepare the player while IsBroken is set.
    TestUserService Memory;
    bool IsBroken = false;

    Engine::Stream<std::shared_ptr<const Lumo::IReadOnlyUser>>& UpdateListener() override {
        return Memory.UpdateListener();
    }
    std::shared_ptr<const Lumo::IReadOnlyUser> Latest() const override { return Memory.Latest(); }
    Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> AuthorizeAsync() override { return Latest(); }
    Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> UpdateAsync(
        std::shared_ptr<const Lumo::IUserProperties> properties) override {
        // Thrown before Memory is touched, so a refused save leaves the record as it was.
        if (IsBroken) throw Engine::IoException("The disk is full.");
        co_return co_await Memory.UpdateAsync(std::move(properties));
    }
    // Removes nothing: Latest gives the same record afterwards.
    Engine::Ready<> RemoveAsync() override { return {}; }
};

class HubWidgets : public testing::Test {
protected:
    TestServices Services;
    TestAudio Audio;
    TestHaptic Haptic;
    GameTexts Texts;
    TestParamsService Params{TestParams()};
    TestSerializeService Serializer;
    TestAnalytics Analytics;
    TestUser User;
    TestAds Ads;
    TestPrivacy Privacy;
    TestCoreAudio CoreAudio;
    TestHarbor Harbor;
    TestTabsService Tabs;
    TestTutorial Tutorial;
    std::optional<TestWorld> World;
    std::vector<std::unique_ptr<Engine::Template>> Sources;
    Engine::Ref<Tavren::Services::TavrenUiService> Ui;
    Engine::Ref<Tavren::Services::SharedAssetsService> Assets;
    // Looked at when the factory in SetUp runs, so a test may set it after SetUp. While it is
    // null, Ui is given out. Open goes to Ui in either case.
    Lumo::IUiService* Screens = nullptr;  // in place of the real one

    // The doubles and factories go in first, then the game's own services, and the world comes
    // after them, because the objects copied into it may ask the container for any of these.
    void SetUp() override {
        using namespace Tavren::Services;
        Services.Add<Lumo::IAudioService>(Audio);
        Services.Add<IAudioTrackService>(Audio);
        Services.Add<ICoreAudioService>(CoreAudio);
        Services.Add<Lumo::IHapticService>(Haptic);
        Services.Add<Lumo::ILocalizationService>(Texts);
        Services.Add<Lumo::IParamsService>(Params);
        Services.Add<Lumo::ISerializeService>(Serializer);
        Services.Add<Lumo::IAnalyticsService>(Analytics);
        Services.Add<Lumo::IUserService>(User);
        Services.Add<Lumo::IAdsService>(Ads);
        Services.Add<Lumo::IPrivacyService>(Privacy);
        Services.Add<IHarborService>(Harbor);
        Services.Add<ITabsService>(Tabs);
        Services.Add<ITutorialService>(Tutorial);
        // Master() is constant, while the factory has to give a pointer that isn't, hence the
        // cast.
        Services.Container.Factory<Lumo::IEnvironmentService>(
            [] { return const_cast<Lumo::Environment*>(&Lumo::Environment::Master()); });
        // Ui and Assets are still empty at this point. The lambdas capture the fixture and look at
        // the members when they run, so they give what the end of SetUp puts there.
        Services.Container.Factory<Lumo::IUiService>([this] { return Screens ? Screens : Ui.Pointer(); });
        Services.Container.Factory<IAssetsService>([this] { return Assets.Pointer(); });
        Services.Container.Single<Lumo::IStorageService, Lumo::EphemeralStorageService>();
        Services.Container.Single<Lumo::ISettingsService, Lumo::LocalSettingsService>();
        Services.Container.Single<IVirtualAdsService, LocalVirtualAdsService>();
        Services.Container.Single<ICollectablesService, LazyBehaviourCollectablesService>();
        RegisterDeveloper(Services.Container);
        RegisterProgress(Services.Container);
        RegisterGarage(Services.Container);
        RegisterBoxes(Services.Container);
        RegisterRace(Services.Container);
        RegisterEvents(Services.Container);
        RegisterHunts(Services.Container);
        RegisterDice(Services.Container);
        RegisterRoulette(Services.Container);
        RegisterTracks(Services.Container);
        RegisterRaceEngine(Services.Container);
        Services.Container.Single<IBoxesUiService, DefaultBoxesUiService>();

        World.emplace(TestWorldOptions{.HasPicture = true});
        // Comes before the overlays, so that anything in them that asks for IAssetsService while
        // it is copied finds the shared assets.
        Assets = Engine::Copy<SharedAssetsService>(Engine::Templates::Load("boot/Assets"));
        // Show lets a frame pass, which needs World to exist. Ui itself is assigned only after
        // that frame.
        Ui = Show(R"(<TavrenUiService template="boot/Overlays"/>)").Get<TavrenUiService>();
    }
    // Members are destroyed in reverse order, so without this Sources, Ui and Assets would go
    // before the world. Resetting it here ends the world while the whole fixture still exists.
    void TearDown() override { World.reset(); }

    // The template stays in Sources for the rest of the test. Things shown earlier stay in the
    // world too, so a second call adds to the first.
    SceneObject& Show(const std::string& xml) {
        Sources.push_back(Engine::Templates::Parse(xml));
        SceneObject& top = *Sources.back()->Copy();
        World->Frames(1);
        return top;
    }
    // On the blue ground of full screens; the widget has to be called "widget".
    SceneObject& ShowWidget(const std::string& xml) {
        // The result is the widget itself and not the element around it. The backdrop stands
        // before the xml among the children.
        return *Show("<Element anchors='stretch'><With><Canvas/></With><Image template='widgets/Backdrop'/>" + xml +
                     "</Element>")
                    .Child("widget");
    }
    // Waits until the overlay has opened, then lets 0.3 seconds more pass so that what it starts
    // on opening can move on. Without an argument the overlay gets default-constructed Args.
    template <class T>
    T& Open(std::shared_ptr<const typename T::Args> args = std::make_shared<const typename T::Args>()) {
        const Engine::Ref<T> overlay = World->Until(Ui->OpenOverlayAsync<T>(args));
        World->Seconds(0.3);
        return *overlay;
    }
    Shared<Properties> PlayerRecord() const { return User.Memory.Player(); }
    void Save(const Properties::Builder& player) { User.Memory.Set(player.Build()); }
    // Starts from the present record, so the player's other members, such as cars, are carried
    // over.
    void Own(CompositeCollectable collectables) {
        Save(Properties::Builder(PlayerRecord()).Collectables(std::move(collectables)));
    }
    // Gives the first text whose object has that name. If there is none, the answer says so: for
    // "price" it is "There is no text price.", so a failed comparison shows which name was looked
    // for.
    std::string TextOf(SceneObject& top, std::string_view name) {
        for (const Engine::Text* text : top.FindAll<Engine::Text>(true))
            if (text->Object().Name() == name) return text->Content();
        return "There is no text " + std::string(name) + ".";
    }
};

}
