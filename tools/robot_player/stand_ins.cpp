#include "robot_player/stand_ins.h"

#include <algorithm>

#include "engine/core/random.h"
#include "framework/analytics_service.h"
#include "framework/audio_service.h"
#include "framework/local_settings_service.h"
#include "framework/localization_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/serialize_service.h"
#include "framework/storage_service.h"
#include "framework/user_service.h"
#include "hub/collectables_service.h"
#include "model/properties.h"
#include "tutorial/tutorial_service.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace Tavren::Robot {

namespace {

struct RobotUser final : Lumo::IReadOnlyUser {
    explicit RobotUser(std::shared_ptr<const Lumo::IUserProperties> properties) {
        Id = "robot";
        _properties = std::move(properties);
    }
};

class MemoryUserService final : public Lumo::IUserService {
public:
    Engine::Stream<std::shared_ptr<const Lumo::IReadOnlyUser>>& UpdateListener() override { return _user; }
    std::shared_ptr<const Lumo::IReadOnlyUser> Latest() const override { return _user.Value(); }
    Engine::Task<std::shared_ptr<const Lumo::IReadOnlyUser>> AuthorizeAsync() override { return Latest(); }
    Engine::Task<std::shared_ptr<const Lumo::IReadOnlyUser>> UpdateAsync(
        std::shared_ptr<const Lumo::IUserProperties> properties) override {
        _user.Set(std::make_shared<const RobotUser>(std::move(properties)));
        return Latest();
    }
    Engine::Task<> RemoveAsync() override { return {}; }

private:
    Engine::Property<std::shared_ptr<const Lumo::IReadOnlyUser>> _user{
        std::make_shared<const RobotUser>(std::make_shared<const Properties>())};
};

struct FixedParamsService final : Lumo::IParamsService {
    explicit FixedParamsService(Shared<ParamsWrapper> params) : Params(std::move(params)) {}
    Engine::Any CurrentRecord() const override { return Params; }
    Shared<ParamsWrapper> Params;
};

struct KeysOnly final : Lumo::ILocalizationService {
    std::string GetString(std::string_view key, std::optional<std::string_view>) const override {
        return std::string(key);
    }
};

struct SilentLogger final : Lumo::ILoggerService {
    void Verbose(std::string_view) override {}
    void Debug(std::string_view) override {}
    void Info(std::string_view) override {}
    void Warning(std::string_view) override {}
    void Error(std::string_view) override {}
    void Error(const std::exception_ptr&) override {}
};

// Only log lines ask for it here.
struct SilentSerializer final : Lumo::ISerializeService {
    std::string Write(const Engine::ValueType&, const void*) override { return {}; }
    std::string WriteSafely(const Engine::ValueType&, const void*) override { return {}; }
    void Read(const Engine::ValueType&, void*, std::string_view) override {}
};

struct NoAnalytics final : Lumo::IAnalyticsService {
    void Event(std::shared_ptr<const Lumo::IAnalyticsEvent>) override {}
    void Property(std::shared_ptr<const Lumo::IAnalyticsProperty>) override {}
};

struct Silence final : Lumo::IAudioService {
    float Volume() const override { return 0.0f; }
    void SetVolume(float) override {}
    void Play(Engine::AudioSource&, float, OnComplete) override {}
    void Play(Lumo::AudioClipPtr, float, OnComplete) override {}
    Engine::Task<bool> PlayAsync(Engine::AudioSource&, float) override { return true; }
    Engine::Task<bool> PlayAsync(Lumo::AudioClipPtr, float) override { return true; }
    void Loop(Engine::AudioSource&, float) override {}
    void Loop(Lumo::AudioClipPtr, float) override {}
    void Stop(Engine::AudioSource&) override {}
    void Stop(Lumo::AudioClipPtr) override {}
    void Stop() override {}
    bool Active(const Engine::AudioSource&) const override { return false; }
    bool Active(Lumo::AudioClipPtr) const override { return false; }
};

// Keeps nothing: the settings read their defaults.
struct NoStorage final : Lumo::IStorageService {
    Engine::Task<> DeleteAsync(std::string) override { return {}; }
    Engine::Task<> StoreAsync(std::string, Engine::Any) override { return {}; }
    Engine::Task<Engine::Any> FetchAsync(std::string, Engine::Any value) override { return value; }
};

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
    Engine::Task<bool> HasAvailableAsync(TutorialStep, TutorialStep) override { return false; }
    Engine::Task<bool> HasCompletedAsync(TutorialStep) override { return true; }
    Engine::Task<bool> HasCompletedAsync() override { return true; }
    Engine::Task<> TapAsync(TutorialStep) override { return {}; }
    Engine::Task<> CompleteAsync(TutorialStep) override { return {}; }
};

template <class I, class T, class... Arguments>
void Add(Engine::Container& container, Arguments... arguments) {
    const auto service = std::make_shared<T>(std::move(arguments)...);
    container.Factory<I>([service] { return service.get(); });
}

}

void RegisterStandIns(Engine::Container& container, Shared<ParamsWrapper> params) {
    Add<Lumo::IUserService, MemoryUserService>(container);
    Add<Lumo::IParamsService, FixedParamsService>(container, std::move(params));
    Add<Lumo::ILocalizationService, KeysOnly>(container);
    Add<Lumo::ILoggerService, SilentLogger>(container);
    Add<Lumo::ISerializeService, SilentSerializer>(container);
    Add<Lumo::IAnalyticsService, NoAnalytics>(container);
    Add<Lumo::IAudioService, Silence>(container);
    Add<Lumo::IStorageService, NoStorage>(container);
    container.Single<Lumo::ISettingsService, Lumo::LocalSettingsService>();
    Add<ICollectablesService, NoCurrencyBar>(container);
    Add<ITutorialService, TutorialDone>(container);
}

}
