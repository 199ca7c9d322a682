#pragma once

#include <string>
#include <vector>

#include "base/nop_services.h"
#include "framework/serialize_service.h"
#include "model/params.h"
#include "model/properties.h"

// The framework's services in their simplest form, for tests of the services above them.

// Holds the player in memory.
class TestUserService final : public Lumo::IUserService {
public:
    // The user exists from here on, so Latest gives one even before AuthorizeAsync is called.
    explicit TestUserService(const Tavren::Models::Properties& properties = {});

    Engine::Stream<std::shared_ptr<const Lumo::IReadOnlyUser>>& UpdateListener() override { return _users; }
    std::shared_ptr<const Lumo::IReadOnlyUser> Latest() const override { return _users.Value(); }
    // Does no sign-in; it answers with the current user.
    Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> AuthorizeAsync() override { return Latest(); }
    Engine::Ready<std::shared_ptr<const Lumo::IReadOnlyUser>> UpdateAsync(
        std::shared_ptr<const Lumo::IUserProperties> properties) override;
    Engine::Ready<> RemoveAsync() override;

    std::shared_ptr<const Tavren::Models::Properties> Player() const;
    // Replaces all properties at once, so pass a full set and not only the changed fields.
    void Set(std::shared_ptr<const Tavren::Models::Properties> properties);

private:
    Engine::Property<std::shared_ptr<const Lumo::IReadOnlyUser>> _users;
};

class TestParamsService final : public Lumo::IParamsService {
public:
    explicit TestParamsService(std::shared_ptr<const Tavren::Models::ParamsWrapper> params)
        : Params(std::move(params)) {}

    // Public so that a test can put in another set midway; CurrentRecord reads it anew at each
    // call.
    std::shared_ptr<const Tavren::Models::ParamsWrapper> Params;

protected:
    Engine::Any CurrentRecord() const override { return Params; }
};

class TestSerializeService final : public Lumo::ISerializeService {
protected:
    std::string Write(const Engine::ValueType& type, const void* value) override;
    // Adds no handling of its own, so an error in Write comes through here as well.
    std::string WriteSafely(const Engine::ValueType& type, const void* value) override { return Write(type, value); }
    void Read(const Engine::ValueType& type, void* value, std::string_view text) override;
};

// Keeps what was written, each line behind its level: "Info: …".
class TestLogger final : public Lumo::ILoggerService {
public:
    std::vector<std::string> Lines;
    bool Has(std::string_view part) const;

    void Verbose(std::string_view message) override { Add("Verbose", message); }
    void Debug(std::string_view message) override { Add("Debug", message); }
    void Info(std::string_view message) override { Add("Info", message); }
    void Warning(std::string_view message) override { Add("Warning", message); }
    void Error(std::string_view message) override { Add("Error", message); }
    void Error(const std::exception_ptr& error) override;

private:
    // The inner parentheses make a string first, since two character pointers can't be added.
    void Add(const char* level, std::string_view message) { Lines.push_back(level + (": " + std::string(message))); }
};

// Keeps the events, each as its name and its arguments: "dm_Meta_newCarReceived {"carId":"fox"}".
class TestAnalytics final : public Lumo::NopAnalyticsService {
public:
    using IAnalyticsService::Event;
    std::vector<std::string> Events;

    // Declaring this overload hides the inherited ones of the same name, which the using line
    // above brings back.
    void Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) override;
};
