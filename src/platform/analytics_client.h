#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/core/any.h"

namespace Platform {

class EventFile;

// A product-analytics service: who plays, in which group, and what happens.
class IAnalyticsClient {
public:
    virtual ~IAnalyticsClient() = default;
    virtual void Initialize(const std::string& address, const std::string& key) = 0;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void SetGroup(const std::string& type, const std::string& name) = 0;
    virtual void SetUserProperty(const std::string& name, const std::string& value) = 0;
    // Dropped before the initialisation.
    virtual void LogEvent(const std::string& name, const Engine::AnyMap& properties = {}) = 0;
};

// Keeps everything on this machine, one line of JSON for each call, and nothing of players who have withdrawn their
// consent.
class FileAnalyticsClient final : public IAnalyticsClient {
public:
    explicit FileAnalyticsClient(std::filesystem::path file);
    ~FileAnalyticsClient() override;

    void Initialize(const std::string& address, const std::string& key) override;
    void SetUserId(const std::string& id) override;
    void SetGroup(const std::string& type, const std::string& name) override;
    void SetUserProperty(const std::string& name, const std::string& value) override;
    void LogEvent(const std::string& name, const Engine::AnyMap& properties) override;

private:
    void Write(const std::string& kind, Engine::AnyMap members = {});

    std::unique_ptr<EventFile> _events;
    bool _isInitialized = false;
};

}
