/*
 * Binds the framework's interfaces to the classes that implement them. Objects that live in a
 * scene are bound through lambdas that return their Instance(); the others are named by type, and
 * the container makes them. Services depend on interfaces, so exchanging an implementation mostly
 * means changing its line here.
 */
#include "base/register.h"

#include "base/buffered_storage_service_behaviour.h"
#include "base/harbor_service.h"
#include "base/local_user_service.h"
#include "base/localization_json_service.h"
#include "base/params_url_provider.h"
#include "base/scene_loaders.h"
#include "base/tavren_audio_services.h"
#include "base/tavren_ui_service.h"
#include "base/url_params_service.h"
#include "framework/async_scenes_service.h"
#include "framework/default_context.h"
#include "framework/default_json_serialize_service.h"
#include "framework/default_migrate_service.h"
#include "framework/environment.h"
#include "framework/framework_services.h"
#include "framework/loading_renderer_behaviour.h"
#include "framework/local_settings_service.h"
#include "framework/mono_audio_behaviour.h"
#include "framework/shared_event_system_behaviour.h"
#include "framework/structured_logger_service.h"
#include "model/params.h"

namespace Tavren::Services {

using Models::ParamsWrapper;

void RegisterFramework(Engine::Container& container) {
    // The environment is a shared constant, while the binding needs a pointer that isn't const;
    // hence the cast. With Master bound, ParamsUrlProvider picks the master host and file.
    container.Factory<Lumo::IEnvironmentService>(
        [] { return const_cast<Lumo::Environment*>(&Lumo::Environment::Master()); });
    container.Single<Lumo::ILoggerService, Lumo::StructuredLoggerService>();
    container.Single<Lumo::ISinkProvider, TavrenSinkProvider>();
    container.Single<Lumo::ISerializeService, Lumo::DefaultJsonSerializeService>();
    // Objects of the boot scene.
    container.Factory<Lumo::IStorageService>([] { return BufferedStorageService::Instance(); });
    // The same object as for IStorageService. What services write through one interface is thus
    // what the scene loaders persist through the other.
    container.Factory<IBufferedStorageService>([] { return BufferedStorageService::Instance(); });
    // Instance() is read when the lambda runs, not when it is written down here, so the binding
    // holds no pointer of its own.
    container.Factory<Lumo::IInputService>([] { return Lumo::SharedEventSystemBehaviour::Instance(); });
    container.Factory<Lumo::IAudioService>([] { return Lumo::MonoAudioBehaviour::Instance(); });
    container.Factory<IAudioTrackService>([] { return TavrenAudioTrackService::Instance(); });
    container.Factory<Lumo::IUiService>([] { return TavrenUiService::Instance(); });
    container.Factory<Lumo::ILoadingRenderer>([] { return Lumo::LoadingRendererBehaviour::Instance(); });

    container.Single<Lumo::ISettingsService, Lumo::LocalSettingsService>();
    container.Single<Lumo::IUserService, Lumo::LocalUserService>();
    // The document type has to be the same as in the cache provider below, because
    // IParamsCacheProvider<ParamsWrapper> is a type of its own for each document.
    container.Single<Lumo::IParamsService, Lumo::UrlParamsService<ParamsWrapper>>();
    // Its constructor also takes an IHarborService, which isn't bound in this function. With a
    // null one, it uses the build's host and the group "default".
    container.Single<Lumo::IParamsUrlProvider, ParamsUrlProvider>();
    container.Single<Lumo::IParamsCacheProvider<ParamsWrapper>, Lumo::DefaultParamsCacheProvider<ParamsWrapper>>();
    container.Single<Lumo::IMigrateService, Lumo::DefaultMigrateService>();
    container.Single<Lumo::ILocalizationService, Lumo::LocalizationJsonService>();
    container.Single<Lumo::IScenesService, Lumo::AsyncScenesService>();
    // One loader for each scene reference in scene_loaders.h. A new scene needs its loader in this
    // list.
    container.Collection<Lumo::ISceneLoader, RootLoader, MainLoader, CoreLoader, RunnerLoader>();
    container.Single<Lumo::ILoadingService, Lumo::LazyBehaviourLoadingService>();
    container.Single<ICoreAudioService, LazyBehaviourCoreAudioService>();
    container.Single<Lumo::IContext, Lumo::DefaultContext>();
}

}
