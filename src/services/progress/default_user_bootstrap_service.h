/*
 * Declares the start-up step that gets the player's record ready before play. One public call runs
 * the private steps in a fixed order, and a flag keeps a completed run from being repeated; the
 * steps themselves pass nothing to each other except through the stored record.
 */
#pragma once

#include "framework/bootstrap_service.h"

namespace Lumo {
class IAnalyticsService;
struct IAudioService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct ISettingsService;
struct IUserService;
}
namespace Platform {
class ICrashReporter;
}

namespace Tavren::Services {

struct ICarService;
struct IPilotService;
struct IProgressService;
struct IVirtualTimeService;

// Prepares the player record once in each run, and gives a new player what everybody starts with.
class DefaultUserBootstrapService final : public Lumo::IBootstrapService {
public:
    DefaultUserBootstrapService(Lumo::ILoggerService& loggerService, Lumo::IAudioService& audioService,
                                Lumo::ISettingsService& settingsService, Lumo::IUserService& userService,
                                Lumo::IParamsService& paramsService, ICarService& carService,
                                IPilotService& pilotService, IProgressService& progressService,
                                Lumo::ISerializeService& serializeService, Lumo::IAnalyticsService& analyticsService,
                                IVirtualTimeService& timeService, Platform::ICrashReporter* crashReporter);

    Engine::Task<> InitializeAsync() override;
    // Stays false while InitializeAsync is still waiting or after it threw.
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(Lumo::InitializeLevelType::User); }

private:
    // Runs for each player, and first: the steps after it build on the record it saves.
    Engine::Task<> SaveSessionAsync();
    // This and the next are for new players only; GiveCarAsync is for anyone without a car.
    Engine::Task<> GiveHoldingsAsync();
    Engine::Task<> UnlockZeroRankAsync();
    Engine::Task<> GiveCarAsync();
    void Log(std::string_view line) const;

    Lumo::ILoggerService& _loggerService;
    Lumo::IAudioService& _audioService;
    Lumo::ISettingsService& _settingsService;
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    ICarService& _carService;
    IPilotService& _pilotService;
    IProgressService& _progressService;
    Lumo::ISerializeService& _serializeService;
    Lumo::IAnalyticsService& _analyticsService;
    IVirtualTimeService& _timeService;
    // May be null, unlike the services above, and is then skipped.
    Platform::ICrashReporter* _crashReporter;
    bool _isInitialized = false;
};

}
