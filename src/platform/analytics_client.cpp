#include "platform/analytics_client.h"

#include "platform/event_file.h"

using namespace Engine;

namespace Platform {

FileAnalyticsClient::FileAnalyticsClient(std::filesystem::path file)
    : _events(std::make_unique<EventFile>(std::move(file))) {}

FileAnalyticsClient::~FileAnalyticsClient() = default;

// Neither address nor key is written: the key is a secret, and nothing is sent there.
void FileAnalyticsClient::Initialize(const std::string& address, const std::string& key) {
    _isInitialized = true;
    _events->Write("initialize");
}

void FileAnalyticsClient::SetUserId(const std::string& id) {
    if (_isInitialized) _events->Write("user", {{"id", Any(id)}});
}

void FileAnalyticsClient::SetGroup(const std::string& type, const std::string& name) {
    if (_isInitialized) _events->Write("group", {{"type", Any(type)}, {"name", Any(name)}});
}

void FileAnalyticsClient::SetUserProperty(const std::string& name, const std::string& value) {
    if (_isInitialized) _events->Write("property", {{"name", Any(name)}, {"value", Any(value)}});
}

void FileAnalyticsClient::LogEvent(const std::string& name, const AnyMap& properties) {
    if (!_isInitialized) return;
    AnyMap members = {{"name", Any(name)}};
    if (!properties.empty()) members.emplace_back("properties", Any(properties));
    _events->Write("event", std::move(members));
}

}
