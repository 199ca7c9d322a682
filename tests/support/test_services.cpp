/*
 * Implements the in-memory services: user changes go out through one property, JSON uses the
 * service profile, and logs and events become lines of text to search. Each change to the player
 * wraps the properties in a new user object, so a user obtained earlier keeps its old state.
 */
#include "support/test_services.h"

#include "engine/core/json.h"

using Tavren::Models::Properties;

namespace {

// Id and creation time are fixed, so they survive every update and removal.
struct TestUser final : Lumo::IReadOnlyUser {
    explicit TestUser(std::shared_ptr<const Lumo::IUserProperties> properties) {
        Id = "test-player";
        CreatedAt = Engine::DateTime::Of(2026, 1, 1).UnixSeconds();
        _properties = std::move(properties);
    }
};

}

TestUserService::TestUserService(const Properties& properties)
    : _users(std::make_shared<const TestUser>(std::make_shared<const Properties>(properties))) {}

Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> TestUserService::UpdateAsync(
    std::shared_ptr<const Lumo::IUserProperties> properties) {
    _users.Set(std::make_shared<const TestUser>(std::move(properties)));
    return Latest();
}

Engine::Ready<> TestUserService::RemoveAsync() {
    // Removal leaves a user with default properties rather than none.
    Set(std::make_shared<const Properties>());
    return {};
}

std::shared_ptr<const Properties> TestUserService::Player() const {
    return Latest()->Properties<Properties>();
}

void TestUserService::Set(std::shared_ptr<const Properties> properties) {
    _users.Set(std::make_shared<const TestUser>(std::move(properties)));
}

std::string TestSerializeService::Write(const Engine::ValueType& type, const void* value) {
    return Engine::WriteJson(type, value, Engine::JsonProfile::Service);
}

void TestSerializeService::Read(const Engine::ValueType& type, void* value, std::string_view text) {
    Engine::ReadJson(type, value, text, Engine::JsonProfile::Service);
}

bool TestLogger::Has(std::string_view part) const {
    // Matches any part of a line, including the level in front.
    return std::ranges::any_of(Lines, [part](const auto& line) { return line.find(part) != std::string::npos; });
}

void TestLogger::Error(const std::exception_ptr& error) {
    // Gives lines such as "Error: [Kind]: message".
    const Engine::ErrorText text = Engine::Describe(error);
    Add("Error", "[" + text.Kind + "]: " + text.Message);
}

void TestAnalytics::Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) {
    // An event without arguments is kept as its bare name, with no trailing space.
    Events.push_back(event->Name() + (event->Args() ? " " + Engine::ToJson(Engine::Any(*event->Args())) : ""));
}
