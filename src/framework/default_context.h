/*
 * Implements the context by holding a reference to each service and handing it out unchanged. All
 * references are bound in the constructor and stay the same for the life of the object, so there
 * is no half-filled state and no order of calls to keep.
 */
#pragma once

#include "framework/context.h"

namespace Lumo {

/* Owns none of the services: they must outlive the context and everyone who keeps a reference from
   it. */
class DefaultContext final : public IContext {
public:
    /* No two parameters share a type, so the type alone tells which service belongs where. A new
       service needs a parameter, an initializer, an accessor and a member. */
    DefaultContext(IAdsService& ads, IAnalyticsService& analytics, IAudioService& audio,
                   IEnvironmentService& environment, IHapticService& haptic, IInputService& input,
                   ILocalizationService& localization, ILoggerService& logger, IParamsService& params,
                   IPrivacyService& privacy, IScenesService& scenes, ISerializeService& serialize,
                   ISettingsService& settings, IStorageService& storage, IStoreService& store, IUiService& ui,
                   IUserService& user)
        : _ads(ads),
          _analytics(analytics),
          _audio(audio),
          _environment(environment),
          _haptic(haptic),
          _input(input),
          _localization(localization),
          _logger(logger),
          _params(params),
          _privacy(privacy),
          _scenes(scenes),
          _serialize(serialize),
          _settings(settings),
          _storage(storage),
          _store(store),
          _ui(ui),
          _user(user) {}

    /* The accessors are const, yet give references that can be changed through: the const covers
       the context, not the service it refers to. */
    IAdsService& Ads() const override { return _ads; }
    IAnalyticsService& Analytics() const override { return _analytics; }
    IAudioService& Audio() const override { return _audio; }
    IEnvironmentService& Environment() const override { return _environment; }
    IHapticService& Haptic() const override { return _haptic; }
    IInputService& Input() const override { return _input; }
    ILocalizationService& Localization() const override { return _localization; }
    ILoggerService& Logger() const override { return _logger; }
    IParamsService& Params() const override { return _params; }
    IPrivacyService& Privacy() const override { return _privacy; }
    IScenesService& Scenes() const override { return _scenes; }
    ISerializeService& Serialize() const override { return _serialize; }
    ISettingsService& Settings() const override { return _settings; }
    IStorageService& Storage() const override { return _storage; }
    IStoreService& Store() const override { return _store; }
    IUiService& Ui() const override { return _ui; }
    IUserService& User() const override { return _user; }

private:
    /* Reference members can't be bound again, so a context can't be assigned to; to exchange a
       service, build a new context. Keep the members in the order of the initializers, since
       members are initialized as declared here. */
    IAdsService& _ads;
    IAnalyticsService& _analytics;
    IAudioService& _audio;
    IEnvironmentService& _environment;
    IHapticService& _haptic;
    IInputService& _input;
    ILocalizationService& _localization;
    ILoggerService& _logger;
    IParamsService& _params;
    IPrivacyService& _privacy;
    IScenesService& _scenes;
    ISerializeService& _serialize;
    ISettingsService& _settings;
    IStorageService& _storage;
    IStoreService& _store;
    IUiService& _ui;
    IUserService& _user;
};

}
