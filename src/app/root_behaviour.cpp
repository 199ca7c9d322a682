/*
 * Takes the game from the waking of the boot scene to its first scene. OnWake only starts
 * StartAsync and nobody awaits it, so that task handles its own errors: a session that can't begin
 * shows that nothing is saved and stops, and whatever is thrown later is reported and rendered.
 * The container has to be filled before the loading renderer and the bootstrap use it, and the
 * sandbox description is fetched last, when the serializer is there.
 */
#include "app/root_behaviour.h"

#include "app/first_scene.h"
#include "app/registrations.h"
#include "base/harbor_service.h"
#include "engine/core/container.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/environment.h"
#include "framework/loading_renderer_behaviour.h"
#include "framework/serialize_service.h"
#include "framework/utils/rich_device.h"
#include "framework/utils/rich_host.h"
#include "framework/utils/transform_extensions.h"
#include "model/sandbox.h"
#include "platform/crash_reporter.h"
#include "platform/device_preferences.h"
#include "screens/developer/sandbox_behaviour.h"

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
    // The factory's lambda holds the shared pointer, so the reporter lives as long as the factory
    // does and the raw pointers it hands out stay valid.
    const auto crashReporter =
        std::make_shared<Platform::FileCrashReporter>(Engine::World::Current().Settings().PersistentData / "crashes");
    // Started before the services are registered, so it is already running while they are.
    crashReporter->Start(environment.Version(), Engine::ToLower(Engine::EnumText(environment.Type())));
    container.Factory<Platform::ICrashReporter>([crashReporter] { return crashReporter.get(); });
    RegisterServices(container);
    container.Verify();
}

Engine::Task<> RootBehaviour::StartAsync() {
    // Dereferenced without a test, so the renderer has to be awake before this object.
    Lumo::LoadingRendererBehaviour& loading = *Lumo::LoadingRendererBehaviour::Instance();
    try {
        // Comes before any service exists: without a session the start ends here and no service is
        // ever registered.
        Platform::BeginSession(Platform::DevicePreferences());
    } catch (const Engine::Error& error) {
        Engine::Log::Error("[Root]: Nothing can be saved. " + error.Message());
        loading.RenderUnsaved(error.Message());
        co_return;
    }
    const bool isQuick = RichDevice::QualityType() == QualityType::Fidelity;
    RichHost::UnlockFpsUnsafe(isQuick);
    RichHost::EnableShadowsUnsafe(isQuick);

    try {
        Initialize();
        loading.Initialize(Container());
        if (RichHost::IsAnyEditor()) InspectBootstrapLevels();
        co_await BootstrapAsync();
        // The field is optional and may be null. The console appears only after the bootstrap has
        // gone through.
        if (!RichHost::IsAnyEditor() && _runtimeConsole) _runtimeConsole->SetActive(true);
        // Asked after the bootstrap, as the answer is a remote value. Without a harbor service the
        // version counts as supported; with an unsupported one no scene is opened.
        const IHarborService* harbor = Container().TryGet<IHarborService>();
        if (harbor && !harbor->SupportedVersion())
            loading.RequestUpdate();
        else
            co_await FirstScene(Container()).OpenAsync(FetchSandboxContext());
    } catch (...) {
        const std::exception_ptr error = std::current_exception();
        // Reports even when this object has been destroyed along with its scene; only the
        // rendering below needs it alive.
        Engine::ReportUnhandled(error);
        // A first scene that fails has given way to the hub, where that was possible.
        if (IsAlive()) loading.RenderException(error);
    }
}

Shared<SandboxContext> RootBehaviour::FetchSandboxContext() {
    for (Engine::SceneObject* child : TransformExtensions::GetChildren(&Object())) {
        SandboxBehaviour* sandbox =
            child->Name() == SandboxBehaviour::ObjectName ? child->Get<SandboxBehaviour>() : nullptr;
        // An object without a description doesn't end the search; a later child may still have
        // one.
        if (!sandbox || !sandbox->HasContext()) continue;
        const auto context =
            Container().Get<Lumo::ISerializeService>().FromString<Shared<SandboxContext>>(sandbox->ContextContent());
        // The text has been read by now, since the component goes with its object. Returning right
        // after the clearing keeps the loop from going on over children that are gone.
        sandbox->DestroyNow();
        TransformExtensions::Clear(&Object());
        return context;
    }
    // Null makes FirstScene take the player's usual way in.
    return nullptr;
}

}
