/*
 * Gives the container replacements for the user, storage, sound, advertisement and similar
 * services, so that the game's own services run without a device or a screen. The player lives in
 * MemoryUserService, which swaps in a whole new user at each update; the other classes here hold
 * no state and give fixed or empty answers. RegisterStandIns makes nearly all of them through Add,
 * which keeps one shared instance of each.
 */
#include "robot_player/stand_ins.h"

#include <algorithm>

#include "base/nop_services.h"
#include "common/collectables_service.h"
#include "engine/core/random.h"
#include "framework/local_settings_service.h"
#include "framework/serialize_service.h"
#include "framework/storage_service.h"
#include "framework/user_service.h"
#include "model/properties.h"
#include "services/tutorial/tutorial_service.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace Tavren::Robot {

namespace {

struct RobotUser final : Lumo::IReadOnlyUser {
    // Both members come from the base, so they are set in the body; an initializer list can't name
    // them.
    explicit RobotUser(std::shared_ptr<const Lumo::IUserProperties> properties) {
        Id = "robot";
        _properties = std::move(properties);
    }
};

class MemoryUserService final : public Lumo::IUserService {
public:
    Engine::Stream<std::shared_ptr<const Lumo::IReadOnlyUser>>& UpdateListener() override { return _user; }
    // Never null: the property starts with a user, and each update sets a newly made one.
    std::shared_ptr<const Lumo::IReadOnlyUser> Latest() const override { return _user.Value(); }
    Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> AuthorizeAsync() override { return Latest(); }
    Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> UpdateAsync(
        std::shared_ptr<const Lumo::IUserProperties> properties) override {
        // The old user is replaced, not changed, so whoever still holds it goes on seeing the old
        // properties.
        _user.Set(std::make_shared<const RobotUser>(std::move(properties)));
        return Latest();
    }
    Engine::Ready<> RemoveAsync() override { return {}; }

private:
    // Default properties make a new player, which stays until the first update.
    Engine::Property<std::shared_ptr<const Lumo::IReadOnlyUser>> _user{
        std::make_shared<const RobotUser>(std::make_shared<const Properties>())};
};

// Only log lines ask for it here.
struct SilentSerializer final : Lumo::ISerializeService {
    std::string Write(const Engine::ValueType&, const void*) override { return {}; }
    std::string WriteSafely(const Engine::ValueType&, const void*) override { return {}; }
    // Leaves the target as it was, so the caller keeps the values that it came with.
    void Read(const Engine::ValueType&, void*, std::string_view) override {}
};

// Keeps nothing: the settings read their defaults.
struct NoStorage final : Lumo::IStorageService {
    Engine::Ready<> DeleteAsync(std::string) override { return {}; }
    Engine::Ready<> StoreAsync(std::string, Engine::Any) override { return {}; }
    // Hands back the caller's own fallback: after storing 5, a fetch with 1 still gives 1.
    Engine::Ready<Engine::Any> FetchAsync(std::string, Engine::Any value) override { return value; }
};

// Adding and subtracting change no amount here, so callers can't rely on it to alter what the
// player holds.
struct NoCurrencyBar final : ICollectablesService {
    Engine::Task<> RefreshAsync() override { return {}; }
    Engine::Task<> AppendAsync(CompositeCollectable) override { return {}; }
    Engine::Task<> SubtractAsync(CompositeCollectable) override { return {}; }
    Engine::Task<> SubtractAsync(CompositeCollectable, Engine::Vector3) override { return {}; }
};

// The robot needs no lessons.
struct TutorialDone final : ITutorialService {
    void Play(Shared<TutorialStepContext>) override {}
    Engine::Task<> PlayAsync(Shared<TutorialStepContext>) override { return {}; }
    Engine::Task<> CloseAsync() override { return {}; }
    // No step is on offer while every step counts as completed, so code that waits for a lesson
    // goes on.
    Engine::Ready<bool> HasAvailableAsync(TutorialStep, TutorialStep) override { return false; }
    Engine::Ready<bool> HasCompletedAsync(TutorialStep) override { return true; }
    Engine::Ready<bool> HasCompletedAsync() override { return true; }
    Engine::Ready<> TapAsync(TutorialStep) override { return {}; }
    Engine::Ready<> CompleteAsync(TutorialStep) override { return {}; }
};

template <class I, class T, class... Arguments>
void Add(Engine::Container& container, Arguments... arguments) {
    const auto service = std::make_shared<T>(std::move(arguments)...);
    // The lambda shares ownership, so the service lives as long as the factory is kept. Each call
    // gives the same object; with a new one each time, a saved player would be lost to the next
    // reader.
    container.Factory<I>([service] { return service.get(); });
}

}

void RegisterStandIns(Engine::Container& container, Shared<ParamsWrapper> params) {
    Add<Lumo::IUserService, MemoryUserService>(container);
    Add<Lumo::IParamsService, NopParamsService>(container, std::move(params));
    Add<Lumo::ILocalizationService, Lumo::NopLocalizationService>(container);
    Add<Lumo::ILoggerService, Lumo::NopLoggerService>(container);
    Add<Lumo::ISerializeService, SilentSerializer>(container);
    Add<Lumo::IAnalyticsService, Lumo::NopAnalyticsService>(container);
    Add<Lumo::IAudioService, Lumo::NopAudioService>(container);
    Add<Lumo::IAdsService, Lumo::NopAdsService>(container);
    Add<Lumo::IStorageService, NoStorage>(container);
    // The container builds this one itself. With NoStorage behind the storage interface, it finds
    // nothing saved by an earlier run.
    container.Single<Lumo::ISettingsService, Lumo::LocalSettingsService>();
    Add<ICollectablesService, NoCurrencyBar>(container);
    Add<ITutorialService, TutorialDone>(container);
}

}
