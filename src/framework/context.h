/*
 * Declares one access point through which behaviours reach the game's services. The accessors
 * return references, so there is no null to test for, and a caller can use a service without
 * knowing its implementation.
 */
#pragma once

namespace Lumo {

// Declarations are enough for returning references, and they keep this widely used header free of
// the service headers.
struct IAdsService;
class IAnalyticsService;
struct IAudioService;
struct IEnvironmentService;
class IHapticService;
struct IInputService;
struct ILocalizationService;
struct ILoggerService;
class IParamsService;
struct IPrivacyService;
class IScenesService;
class ISerializeService;
struct ISettingsService;
class IStorageService;
struct IStoreService;
class IUiService;
struct IUserService;

// The services that every behaviour receives. Include the header of each one you use.
struct IContext {
    // Every accessor is pure virtual, so a service added here must also be added to each
    // implementation before that can be created.
    virtual ~IContext() = default;
    virtual IAdsService& Ads() const = 0;
    virtual IAnalyticsService& Analytics() const = 0;
    virtual IAudioService& Audio() const = 0;
    virtual IEnvironmentService& Environment() const = 0;
    virtual IHapticService& Haptic() const = 0;
    virtual IInputService& Input() const = 0;
    virtual ILocalizationService& Localization() const = 0;
    virtual ILoggerService& Logger() const = 0;
    virtual IParamsService& Params() const = 0;
    virtual IPrivacyService& Privacy() const = 0;
    virtual IScenesService& Scenes() const = 0;
    virtual ISerializeService& Serialize() const = 0;
    virtual ISettingsService& Settings() const = 0;
    virtual IStorageService& Storage() const = 0;
    virtual IStoreService& Store() const = 0;
    virtual IUiService& Ui() const = 0;
    virtual IUserService& User() const = 0;
};

}
