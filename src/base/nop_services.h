/*
 * Implements the framework's service interfaces with fixed answers: empty bodies, finished tasks
 * and constant values. Callers can await or query them without a device, a network or a scene.
 * Little state is kept: a volume, a default user with its silent stream, and the parameter
 * document that the last class is given.
 */
#pragma once

#include "base/local_user_service.h"
#include "framework/ads_service.h"
#include "framework/analytics_service.h"
#include "framework/audio_service.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/privacy_service.h"

// Services that do nothing, for programs that run a part of the game and for tests. The game registers none of them.
// Derive from one to change what matters.
namespace Lumo {

struct NopLoggerService : ILoggerService {
    void Verbose(std::string_view) override {}
    void Debug(std::string_view) override {}
    void Info(std::string_view) override {}
    void Warning(std::string_view) override {}
    void Error(std::string_view) override {}
    void Error(const std::exception_ptr&) override {}
};

// Every text is its key.
struct NopLocalizationService : ILocalizationService {
    std::string GetString(std::string_view key, std::optional<std::string_view>) const override {
        return std::string(key);
    }
};

// The override below would hide the other Event overloads of the interface, so the using
// declaration brings them back for callers that hold this type.
struct NopAnalyticsService : IAnalyticsService {
    using IAnalyticsService::Event;
    void Event(std::shared_ptr<const IAnalyticsEvent>) override {}
    void Property(std::shared_ptr<const IAnalyticsProperty>) override {}
};

// Every sound ends at once.
struct NopAudioService : IAudioService {
    // The volume is remembered although nothing sounds, so code that sets it and reads it back
    // sees its own value. It starts at 0.
    float Volume() const override { return _volume; }
    void SetVolume(float volume) override { _volume = volume; }
    // The OnComplete callback is dropped, not called. Code that must go on after a sound should be
    // tested with a derived class that calls it, or through PlayAsync.
    void Play(Engine::AudioSource&, float, OnComplete) override {}
    void Play(AudioClipPtr, float, OnComplete) override {}
    // A task that is already finished, with true as its result, so an awaiting caller goes on
    // without a wait.
    Engine::Task<bool> PlayAsync(Engine::AudioSource&, float) override { return true; }
    Engine::Task<bool> PlayAsync(AudioClipPtr, float) override { return true; }
    void Loop(Engine::AudioSource&, float) override {}
    void Loop(AudioClipPtr, float) override {}
    void Stop(Engine::AudioSource&) override {}
    void Stop(AudioClipPtr) override {}
    void Stop() override {}
    // Matches the playing methods: even right after Loop, nothing counts as active.
    bool Active(const Engine::AudioSource&) const override { return false; }
    bool Active(AudioClipPtr) const override { return false; }

private:
    float _volume = 0.0f;
};

struct NopHapticService : IHapticService {
    bool Enabled() const override { return false; }
    void Vibrate(HapticClipPtr) override {}
    // The cancellation token is ignored, as there is nothing left to cancel in a finished task.
    Engine::Task<> VibrateAsync(HapticClipPtr, Engine::CancellationToken) override { return {}; }
    void Accumulate(HapticClipPtr, std::shared_ptr<const IAccumulateOptions>) override {}
    Engine::Task<> AccumulateAsync(HapticClipPtr, std::shared_ptr<const IAccumulateOptions>,
                                   Engine::CancellationToken) override {
        return {};
    }
    void Acquire() override {}
    void Release() override {}
};

// Has nothing to show.
struct NopAdsService : IAdsService {
    bool Available(const IAdPlacement&) override { return false; }
    void Banner(bool) override {}
    Engine::Task<> InterstitialAsync(AdPlacementPtr) override { return {}; }
    // False in line with Available(): a caller that grants its reward only on true grants none.
    Engine::Task<bool> RewardedAsync(AdPlacementPtr) override { return false; }
    Engine::Ready<> ImplicitEnableAsync(bool) override { return {}; }
    // Stays false even after ImplicitEnableAsync(true), which stores nothing.
    Engine::Ready<bool> ImplicitEnabledAsync() override { return false; }
};

// A player whom no privacy law asks for consent.
struct NopPrivacyService : IPrivacyService {
    std::string PrivacyPolicyUrl() const override { return "https://example.com"; }
    std::string TermsOfServiceUrl() const override { return "https://example.com"; }
    int GdprStatus() const override { return 1; }
    // A set optional that holds false, which differs from an empty one: has_value() is true here.
    // A test of the optional alone would therefore take the wrong branch; its value must be read.
    std::optional<bool> GdprApplicable() const override { return false; }
    void OpenSupportUrl() override {}
    void OpenTermsOfServiceUrl() override {}
    // Reports true although no popup opens, whatever number is passed.
    bool OpenRateAppPopup(int) override { return true; }
    void GrantGdprConsent() override {}
    void RevokeGdprConsent() override {}
};

// Nobody, who never changes.
struct NopUserService : IUserService {
    Engine::Stream<std::shared_ptr<const IReadOnlyUser>>& UpdateListener() override { return _updated; }
    // Not null, unlike LocalUserService before it has authorized, so callers may dereference it
    // from the start.
    std::shared_ptr<const IReadOnlyUser> Latest() const override { return _user; }
    Engine::Ready<std::shared_ptr<const IReadOnlyUser>> AuthorizeAsync() override { return _user; }
    // The properties are discarded: the answer is the same object as before the call, and
    // UpdateListener() emits nothing.
    Engine::Ready<std::shared_ptr<const IReadOnlyUser>> UpdateAsync(std::shared_ptr<const IUserProperties>) override {
        return _user;
    }
    Engine::Ready<> RemoveAsync() override { return {}; }

private:
    // Default-constructed, so it gets no generated id or creation time, and each instance of the
    // service has its own user.
    std::shared_ptr<const IReadOnlyUser> _user = std::make_shared<const LocalUser>();
    Engine::Subject<std::shared_ptr<const IReadOnlyUser>> _updated;
};

// Answers with an empty Any. The class of the same name in Tavren::Services below is the one that
// carries a document.
struct NopParamsService : IParamsService {
protected:
    Engine::Any CurrentRecord() const override { return {}; }
};

// A cache that is empty on each read: WriteAsync drops its document, so a following ReadAsync
// still gives a null pointer.
template <class T>
struct NopParamsCacheProvider : IParamsCacheProvider<T> {
    Engine::Task<std::shared_ptr<const T>> ReadAsync() override { return std::shared_ptr<const T>(); }
    Engine::Task<> WriteAsync(std::shared_ptr<const T>) override { return {}; }
    Engine::Task<> ClearAsync() override { return {}; }
};

}

namespace Tavren::Services {

// Loads nothing: it is made with the document.
class NopParamsService : public Lumo::IParamsService {
public:
    // T is deduced from the pointer, and the Any then holds exactly a std::shared_ptr<const T>.
    // Whoever unpacks it has to ask for that type, const included.
    template <class T>
    explicit NopParamsService(std::shared_ptr<const T> params) : _params(std::move(params)) {}

protected:
    Engine::Any CurrentRecord() const override { return _params; }

private:
    Engine::Any _params;
};

}
