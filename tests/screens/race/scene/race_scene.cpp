#include "screens/race/scene/race_scene.h"

#include <gtest/gtest.h>

#include "common/shared_assets_service.h"
#include "engine/physics/rigidbody.h"
#include "framework/environment.h"
#include "framework/ephemeral_storage_service.h"
#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/default_cards_service.h"
#include "race_engine/shared_object_pool_service.h"
#include "race_engine/tracks/default_road_builder_service.h"
#include "race_engine/tracks/shared_track_assets_service.h"
#include "screens/tutorial/default_tutorial_overlay_factory.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/events/wheel_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "services/tutorial/register.h"
#include "support/after_race.h"
#include "support/test_tutorial.h"

using namespace Engine;
using namespace Tavren;
using namespace Tavren::Models;
using namespace Tavren::Services;
using Tavren::Scenes::CoreBehaviour;

namespace {

struct Events final : RaceEvents {
    std::vector<Shared<RaceResult>> Completed;
    Ready<Shared<EventResult>> CompleteNextAsync(Shared<EventContext> context, Shared<RaceResult> result,
                                                 bool) override {
        Completed.push_back(result);
        return Share(EventResult{.Socket = context->Socket});
    }
    Ready<Shared<Event>> FindAsync(SocketPtr) override { return Shared<Event>(); }
    Ready<List<Chain>> FindChainAsync(SocketPtr) override { return List<Chain>(); }
    Ready<List<EventSocket>> ListActiveAsync(bool) override { return List<EventSocket>(); }
};

// With coins in every place.
struct Wheel final : IWheelService {
    Ready<bool> TryCompleteNextSpinAsync(int, Shared<EventReward>) override { FailUnused(); }
    Ready<Shared<EventReward>> ToEventRewardAsync(Shared<WheelRewardValue>) override {
        return Share(EventReward{.Collectable = Collectable{CollectableType::Soft, 5}});
    }
    Ready<List<EventReward>> PreviewListAsync() override { FailUnused(); }
    Ready<List<EventReward>> RewardsListAsync() override { FailUnused(); }
    Ready<> ApplyRewardAsync(Shared<EventReward>) override { return {}; }
};

struct BoxScreens final : IBoxesUiService {
    Task<> OpenAsync(List<BoxResultContext>, Lumo::OpenType) override { FailUnused(); }
    Task<> OpenAsync(Shared<BoxResultContext>, Lumo::OpenType) override { FailUnused(); }
    Task<> OpenOwedAsync(Lumo::OpenType) override { FailUnused(); }
    Task<> ResumeAsync() override { FailUnused(); }
};

}

struct RaceScene::Fakes {
    Fakes(Shared<ParamsWrapper> params, TestServices& services) : Rules(std::move(params)), AfterRace(services) {}
    RaceWorld Rules;
    TestTracks Tracks;
    TestCars Cars{*Rules.Params.Params};
    NopPilotService Pilots{Models::Pilot::Builder().Name("Me").Plain(40).OffRoad(40).Icy(40).Rainy(40).Build()};
    Events Events;
    Wheel Wheel;
    BoxScreens BoxScreens;
    TestTutorial Tutorial;
    DefaultRoadBuilderService Roads;
    TestCoreAudio CoreAudio;
    TestScenes Scenes;
    TestHarbor Harbor;
    TestHaptic Haptic;
    GameTexts Texts;
    DefaultCardsService Cards{Rules.Params};
    Lumo::EphemeralStorageService Storage;
    std::optional<Lumo::Environment> Environment;
    AfterRace AfterRace;
    LocalVirtualTimeService Time{Texts};
};

RaceScene::RaceScene(Options options) : FirstRaceIndex(options.RaceIndex), _options(std::move(options)) {
    const Shared<ParamsWrapper> params = Data::ReadGameData("assets/params").Params;
    Game = std::make_unique<Fakes>(params, Services);
    Fakes& game = *Game;
    game.Cars.AreReal = _options.HasRealCars;
    game.Environment = Lumo::Environment::Builder(Lumo::Environment::Master()).Type(_options.Environment).Build();
    game.Rules.Progress.UnlockedRivals.clear();
    for (const Shared<League>& league : params->Progress->Leagues)
        std::ranges::copy(league->UnlocksCars, std::back_inserter(game.Rules.Progress.UnlockedRivals));
    game.Rules.User.Set(Properties::Builder().RaceIndex(Share(RaceIndex{.Base = _options.RaceIndex})).Build());

    Services.Add<Lumo::IUserService>(game.Rules.User);
    Services.Add<Lumo::IParamsService>(game.Rules.Params);
    Services.Add<Lumo::IAnalyticsService>(game.Rules.Analytics);
    Services.Add<Lumo::IStorageService>(game.Storage);
    Services.Add<Lumo::IScenesService>(game.Scenes);
    Services.Add<Lumo::IEnvironmentService>(*game.Environment);
    Services.Add<Lumo::ILocalizationService>(game.Texts);
    Services.Add<Lumo::IHapticService>(game.Haptic);
    Services.Add<Lumo::IAudioService>(Audio);
    Services.Add<IAudioTrackService>(Audio);
    Services.Add<IHarborService>(game.Harbor);
    Services.Add<IRaceService>(game.Rules.Races);
    Services.Add<ITracksService>(game.Rules.Tracks);
    Services.Add<ICarService>(game.Rules.Cars);
    Services.Add<IProgressService>(game.Rules.Progress);
    Services.Add<IPilotService>(game.Pilots);
    Services.Add<IEventsService>(game.Events);
    Services.Add<IWheelService>(game.Wheel);
    Services.Add<IBoxesUiService>(game.BoxScreens);
    if (_options.HasLessons) {
        RegisterTutorial(Services.Container);
        Services.Container.Single<ITutorialOverlayFactory, DefaultTutorialOverlayFactory>();
    } else {
        Services.Add<ITutorialService>(game.Tutorial);
    }
    Services.Container.Factory<IObjectPoolService>([] { return SharedObjectPoolService::Instance(); });
    Services.Add<IRoadBuilderService>(game.Roads);
    Services.Add<ICoreAudioService>(game.CoreAudio);
    Services.Add<ICardsService>(game.Cards);
    Services.Add<ICarAssetsService>(game.Cars);
    if (_options.HasRealCars)
        Services.Container.Factory<ITrackAssetsService>([] { return SharedTrackAssetsService::Instance(); });
    else
        Services.Add<ITrackAssetsService>(game.Tracks);
    Services.Container.Factory<IAssetsService>([] { return SharedAssetsService::Instance(); });
    Services.Add<IVirtualTimeService>(game.Time);
    Services.Container.Single<IActivityService, LocalActivityService>();
    Services.Add<IBoxesService>(game.Rules.Boxes);
    Services.Container.Factory<Lumo::IUiService>([] { return TavrenUiService::Instance(); });

    World.emplace(TestWorldOptions{.HasPicture = _options.HasPicture, .FrameSeconds = 0.02});
    if (_options.HasRealCars)
        std::erase_if(game.Rules.Progress.UnlockedRivals, [](auto& id) { return !Templates::Load("cars/" + id); });
    Finger.emplace(*World);
    if (_options.Prepare) _options.Prepare(*this);
    // Of the boot scene.
    Templates::Load("boot/Overlays")->Copy();
    Templates::Load("boot/Assets")->Copy();
    Templates::Load("race/ObjectPools")->Copy();
    SceneObject::Create("TrackAssets")->Add<SharedTrackAssetsService>();
    Open();
}

void RaceScene::Open() {
    World->Until(Engine::Scenes::LoadAsync("Core").Finished());
    Engine::Scenes::SetActive(Engine::Scenes::FindLast("Core"));
    Race().CarFinishedListener().Subscribe([this] { ++Finished; });
    const List<Models::Track>& tracks = Game->Rules.Params.Params->Races->Tracks;
    const auto track =
        std::ranges::find(tracks, _options.TrackId, [](const Shared<Track>& one) { return one->IndexedTrackId; });
    const Shared<Car> car =
        Car::Builder().Id(_options.CarId).Level(3).SkinId("default").Color(ColorType::Blue).Count(1).Build();
    Game->Rules.Cars.Selected = car;
    CoreContext context{.Car = car, .Track = *track, .UltraNitroEnabled = _options.IsUltraNitro};
    if (_options.Event) {
        Chain step = *Game->Rules.Params.Params->Events->Chains.at(0);
        step.RequiredPlace.reset();  // any will do
        context.EventContext =
            Share(EventContext{EventSocket::Builder().Id("event").TemplateId("cup").VisualType(*_options.Event).Build(),
                               Share(std::move(step))});
    }
    Opening = Driver().RenderAsync(Share(context));
}

void RaceScene::Unload() {
    Engine::Scene* race = Engine::Scenes::Active();
    Engine::Scenes::SetActive(Engine::Scenes::Loaded().front());
    World->Until(Engine::Scenes::UnloadAsync(race).Finished());
    Opening = {};
    Game->Scenes.Hub = nullptr;
}

RaceScene::~RaceScene() {
    World.reset();
}

CoreBehaviour& RaceScene::Driver() const {
    return *FindEverywhere<CoreBehaviour>(true).at(0);
}

Tumble::Race_Manager& RaceScene::Race() const {
    return *FindEverywhere<Tumble::Race_Manager>(true).at(0);
}

void RaceScene::Countdown() {
    World->RunUntil([this] { return Race().Initialzed(); });
}

void RaceScene::FinishCars(int count) {
    World->RunUntil([&] { return Finished >= count; }, 90.0);
}

void RaceScene::ReachHub() {
    TapOn(*World, [this] { return Left() != nullptr; });
}

Shared<MainContext> RaceScene::Left() const {
    return Game->Scenes.Hub;
}

std::vector<std::string> RaceScene::EventNames() const {
    std::vector<std::string> names;
    for (const std::string& event : Game->Rules.Analytics.Events)
        names.push_back(event.substr(0, event.find(' ')));
    return names;
}

int RaceScene::Switches() const {
    return Game->Scenes.Switches;
}

Shared<Properties> RaceScene::Player() const {
    return Game->Rules.User.Player();
}

int RaceScene::PlannedPlace() const {
    return Race().UnsafePlayerSubject->ResultPlace;
}

bool RaceScene::IsAudible() const {
    return Game->CoreAudio.IsEnabled;
}

AfterRaceAds& RaceScene::Ads() const {
    return Game->AfterRace.Ads;
}

TestHaptic& RaceScene::Haptic() const {
    return Game->Haptic;
}

void RaceScene::HoldPlayer() {
    Race().GetPlayerCar()->CarController->SetEnabled(false);
    Race().GetPlayerCar()->CarController->Object().Get<Rigidbody>()->SetKinematic(true);
}

void RaceScene::BreakCars() {
    Game->Cars.AreMissing = true;
}

void RaceScene::BreakSaving() {
    Game->Rules.Boxes.IsBroken = true;
}
