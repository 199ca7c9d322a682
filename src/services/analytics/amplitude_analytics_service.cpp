#include "services/analytics/amplitude_analytics_service.h"

#include <thread>

#include "base/harbor_service.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "framework/environment_service.h"
#include "framework/logger_service.h"
#include "model/player.h"
#include "model/properties.h"
#include "platform/analytics_client.h"
#include "platform/build_settings.h"

namespace Tavren::Services {

using Models::Properties;

namespace {

std::string TextOf(const Engine::Any& value) {
    if (value.IsNothing()) return {};
    return value.Holds() == Engine::Any::Kind::Text ? value.AsText() : Engine::ToJson(value, Engine::JsonProfile::Log);
}

}

AmplitudeAnalyticsService::AmplitudeAnalyticsService(IHarborService& harborService, Lumo::IUserService& userService,
                                                     Lumo::ILoggerService& loggerService,
                                                     Lumo::IEnvironmentService& environmentService,
                                                     Platform::IAnalyticsClient& client)
    : _harborService(harborService),
      _userService(userService),
      _loggerService(loggerService),
      _environmentService(environmentService),
      _client(client) {}

AmplitudeAnalyticsService::~AmplitudeAnalyticsService() {
    if (_endListening) _endListening();
}

Engine::Task<> AmplitudeAnalyticsService::InitializeAsync() {
    if (_isInitialized) co_return;
    const std::optional<bool> known = Models::PlayerOf(_userService)->AmplitudeEnabled;
    _isEnabled = known ? *known : co_await DrawAsync();
    if (_isEnabled) Begin();
    _isInitialized = true;
}

Engine::Task<bool> AmplitudeAnalyticsService::DrawAsync() {
    const float rate = _harborService.AmplitudeSamplingRate();
    const double roll = Engine::Random().Unit();
    const bool isDrawn = _environmentService.Debug() || (rate > 0.0f && roll <= double(rate));
    _loggerService.Info("[Amplitude]: Initializing for the first time... " +
                        Engine::Format("Sampling roll: {0} <= {1} = {2}", roll, rate, isDrawn));
    const auto player = Models::PlayerOf(_userService);
    co_await _userService.UpdateAsync(Properties::Builder(player).AmplitudeEnabled(isDrawn).Build());
    co_return isDrawn;
}

void AmplitudeAnalyticsService::Begin() {
    const std::string group = _harborService.AbTestGroup().value_or("default");
    _client.Initialize(Platform::Settings().AnalyticsAddress, _harborService.AmplitudeKey().value_or(""));
    _client.SetGroup(GroupName, group);
    _client.SetUserProperty(GroupName, group);
    _users = _userService.UpdateListener().Subscribe([this](const std::shared_ptr<const Lumo::IReadOnlyUser>& user) {
        if (!std::exchange(_isUserKnown, true)) _client.SetUserId(user->Id);
        _users.Clear();
    });
    if (_isUserKnown) _users.Clear();
    ReportErrors();
}

void AmplitudeAnalyticsService::ReportErrors() {
    // What is logged while this runs isn't heard, so that an error in sending can't send itself. Other threads may log
    // while the service ends, so they touch nothing of it.
    _endListening = Engine::Log::Listen([this, mainThread = std::this_thread::get_id()](const auto& message) {
        if (message.Type < Engine::LogType::Error || std::this_thread::get_id() != mainThread) return;
        _client.LogEvent(ExceptionEvent, {{"notes", Engine::FirstLetters(message.Text, NotesLength)}});
    });
}

void AmplitudeAnalyticsService::Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) {
    if (event && _isEnabled) _client.LogEvent(event->Name(), event->Args().value_or(Engine::AnyMap()));
}

void AmplitudeAnalyticsService::Property(std::shared_ptr<const Lumo::IAnalyticsProperty> property) {
    if (property && _isEnabled) _client.SetUserProperty(property->Key(), TextOf(property->Value()));
}

}
