/*
 * Sets up the global container and text dictionary that behaviours draw on, and clears both again
 * at the end. A context registered in that container forwards each request to it, so services can
 * be added after the context is made. Because the container is reached through a single instance,
 * only one TestServices may be alive at a time.
 */
#include "support/test_context.h"

#include "engine/ui/text.h"
#include "framework/context.h"
#include "framework/framework_services.h"
#include "framework/unsafe_context_container.h"

using namespace Lumo;

namespace {

struct TestContext final : IContext {
    explicit TestContext(Engine::Container& services) : Services(services) {}
    // Looked up on every call and not cached, so a service has to be registered only before it is
    // first asked for.
    Engine::Container& Services;

    IAdsService& Ads() const override { return Services.Get<IAdsService>(); }
    IAnalyticsService& Analytics() const override { return Services.Get<IAnalyticsService>(); }
    IAudioService& Audio() const override { return Services.Get<IAudioService>(); }
    IEnvironmentService& Environment() const override { return Services.Get<IEnvironmentService>(); }
    IHapticService& Haptic() const override { return Services.Get<IHapticService>(); }
    IInputService& Input() const override { return Services.Get<IInputService>(); }
    ILocalizationService& Localization() const override { return Services.Get<ILocalizationService>(); }
    ILoggerService& Logger() const override { return Services.Get<ILoggerService>(); }
    IParamsService& Params() const override { return Services.Get<IParamsService>(); }
    IPrivacyService& Privacy() const override { return Services.Get<IPrivacyService>(); }
    IScenesService& Scenes() const override { return Services.Get<IScenesService>(); }
    ISerializeService& Serialize() const override { return Services.Get<ISerializeService>(); }
    ISettingsService& Settings() const override { return Services.Get<ISettingsService>(); }
    IStorageService& Storage() const override { return Services.Get<IStorageService>(); }
    IStoreService& Store() const override { return Services.Get<IStoreService>(); }
    IUiService& Ui() const override { return Services.Get<IUiService>(); }
    IUserService& User() const override { return Services.Get<IUserService>(); }
};

Engine::Container& NewContainer() {
    // Disposed before the container is fetched, so registrations left by an earlier test do not
    // leak into this one.
    UnsafeContextContainer::Instance().Dispose();
    return UnsafeContextContainer::Instance().Container();
}

}

TestServices::TestServices() : Container(NewContainer()), _context(std::make_unique<TestContext>(Container)) {
    // The factory and the dictionary below capture this, so the object must stay where it was
    // built.
    Container.Factory<IContext>([this] { return _context.get(); });
    Add<ILoggerService>(Logger);
    Engine::Text::SetDictionary([this](std::string_view key) {
        // Without a localization service each key becomes an empty text instead of an error.
        const ILocalizationService* texts = Container.TryGet<ILocalizationService>();
        return texts ? texts->GetString(key) : "";
    });
}

TestServices::~TestServices() {
    // The dictionary goes first because it looks into the container. Both are cleared before the
    // members are destroyed, while the logger and context that the factories point to still exist.
    Engine::Text::SetDictionary({});
    UnsafeContextContainer::Instance().Dispose();
}
