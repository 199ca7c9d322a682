#include "app/root_behaviour.h"

#include "analytics/harbor_service.h"
#include "app/registrations.h"
#include "developer/sandbox_behaviour.h"
#include "engine/core/container.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/analytics_service.h"
#include "framework/environment.h"
#include "framework/loading_renderer_behaviour.h"
#include "framework/params_service.h"
#include "framework/scene_loaders.h"
#include "framework/serialize_service.h"
#include "framework/user_service.h"
#include "framework/utils/rich_device.h"
#include "framework/utils/rich_host.h"
#include "framework/utils/transform_extensions.h"
#include "garage/car_service.h"
#include "model/analytics_events.h"
#include "model/car.h"
#include "model/params.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/sandbox.h"
#include "platform/crash_reporter.h"
#include "progress/progress_service.h"
#include "tracks/tracks_service.h"

namespace Tavren::Scenes {

using namespace Models;
using namespace Services;
using namespace Utils;

BEHAVIOUR(RootBehaviour)

void RootBehaviour::OnWake() {
    Engine::Start(StartAsync());
}

void RootBehaviour::Initialize() {
    Engine::Container& container = Container();
    const Lumo::IEnvironmentService& environment = Lumo::Environment::Master();
    const auto crashReporter =
        std::make_shared<Platform::FileCrashReporter>(Engine::World::Current().Settings().PersistentData / "crashes");
    crashReporter->Start(environment.Version(), Engine::ToLower(Engine::EnumText(environment.Type())));
    container.Factory<Platform::ICrashReporter>([crashReporter] { return crashReporter.get(); });
    RegisterServices(container);
    container.Verify();
}

Engine::Task<> RootBehaviour::StartAsync() {
    const bool isQuick = RichDevice::QualityType() == QualityType::Fidelity;
    RichHost::UnlockFpsUnsafe(isQuick);
    RichHost::EnableShadowsUnsafe(isQuick);

    Lumo::LoadingRendererBehaviour& loading = *Lumo::LoadingRendererBehaviour::Instance();
    try {
        Initialize();
        loading.Initialize(Container());
        if (RichHost::IsAnyEditor()) InspectBootstrapLevels();
        co_await BootstrapAsync();
        if (!RichHost::IsAnyEditor() && _runtimeConsole) _runtimeConsole->SetActive(true);
        const IHarborService* harbor = Container().TryGet<IHarborService>();
        if (harbor && !harbor->SupportedVersion())
            loading.RequestUpdate();
        else
            co_await LoadSceneAsync();
    } catch (...) {
        const std::exception_ptr error = std::current_exception();
        Engine::ReportUnhandled(error);
        // A first scene that fails has given way to the hub, where that was possible.
        if (IsAlive()) loading.RenderException(error);
    }
}

Engine::Task<> RootBehaviour::LoadSceneAsync() {
    if (const Shared<SandboxContext> sandbox = FetchSandboxContext()) {
        co_await OpenSandboxAsync(sandbox);
        co_return;
    }
    Container().Get<Lumo::IAnalyticsService>().Event(BaseAppLoaded());
    const Shared<Properties> player = Container().Get<Lumo::IUserService>().Latest()->Properties<Properties>();
    if (player->RaceIndex && player->RaceIndex->Base > 0)
        co_await Container().Get<Lumo::IScenesService>().OpenAsync<MainLoader>();
    else
        co_await OpenFirstRaceAsync();
}

// Whoever has never raced does so before anything else.
Engine::Task<> RootBehaviour::OpenFirstRaceAsync() {
    auto& cars = Container().Get<ICarService>();
    auto& tracks = Container().Get<ITracksService>();
    const Shared<Car> car = co_await cars.SelectedAsync();
    const Shared<Track> track = co_await tracks.CurrentTrackAsync();
    const Shared<TrackPool> pool = co_await tracks.CurrentPoolAsync(track, nullptr);
    const Shared<Rank> rank = co_await Container().Get<IProgressService>().CurrentRankAsync();
    const bool isRecommended = co_await cars.VerifyRecommendedAsync(std::nullopt, track);
    Container().Get<Lumo::IAnalyticsService>().Event(
        CoreRaceLevelStart(rank->Level, 0, track->TrackId(), *pool, car->Id, isRecommended));
    co_await Container().Get<Lumo::IScenesService>().OpenAsync<CoreLoader>(Share(CoreContext{car, track}));
}

Engine::Task<> RootBehaviour::OpenSandboxAsync(Shared<SandboxContext> sandbox) {
    const Shared<ParamsWrapper> params = Container().Get<Lumo::IParamsService>().Current<ParamsWrapper>();
    const Shared<CoreContext> context =
        Share(CoreContext{SandboxContextExtensions::AsCar(*sandbox),
                          SandboxContextExtensions::AsTrack(*sandbox, *params), false, nullptr, sandbox});
    auto& users = Container().Get<Lumo::IUserService>();
    co_await users.UpdateAsync(
        Properties::Builder(users.Latest()->Properties<Properties>())
            .RaceIndex(Share(RaceIndex{.Base = sandbox->RaceIndex}))
            .Collectables(CompositeCollectable({Collectable(CollectableType::Cups, sandbox->Cups)}))
            .Build());
    co_await Container().Get<ICarService>().AcquireAsync(sandbox->CarId);
    co_await Container().Get<Lumo::IScenesService>().OpenAsync<CoreLoader>(context);
}

Shared<SandboxContext> RootBehaviour::FetchSandboxContext() {
    for (Engine::SceneObject* child : TransformExtensions::GetChildren(&Object())) {
        SandboxBehaviour* sandbox =
            child->Name() == SandboxBehaviour::ObjectName ? child->Get<SandboxBehaviour>() : nullptr;
        if (!sandbox || !sandbox->HasContext()) continue;
        const auto context =
            Container().Get<Lumo::ISerializeService>().FromString<Shared<SandboxContext>>(sandbox->ContextContent());
        sandbox->DestroyNow();
        TransformExtensions::Clear(&Object());
        return context;
    }
    return nullptr;
}

}
