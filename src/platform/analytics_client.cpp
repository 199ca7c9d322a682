/*
 * Turns analytics calls into records of an event file. Each public method packs its arguments into
 * named members and passes them to Write, which checks initialisation and consent. What Write
 * turns away is lost, not kept for later.
 */
#include "platform/analytics_client.h"

#include "platform/consent.h"
#include "platform/event_file.h"

using namespace Engine;

namespace Platform {

FileAnalyticsClient::FileAnalyticsClient(std::filesystem::path file)
    : _events(std::make_unique<EventFile>(std::move(file))) {}

// Defined here because the header merely declares EventFile, and unique_ptr needs the full type to
// delete it.
FileAnalyticsClient::~FileAnalyticsClient() = default;

// Neither address nor key is written: the key is a secret, and nothing is sent there.
void FileAnalyticsClient::Initialize(const std::string& address, const std::string& key) {
    // Set before the write, or the record of the initialisation would itself be dropped.
    _isInitialized = true;
    Write("initialize");
}

void FileAnalyticsClient::SetUserId(const std::string& id) {
    Write("user", {{"id", Any(id)}});
}

void FileAnalyticsClient::SetGroup(const std::string& type, const std::string& name) {
    Write("group", {{"type", Any(type)}, {"name", Any(name)}});
}

void FileAnalyticsClient::SetUserProperty(const std::string& name, const std::string& value) {
    Write("property", {{"name", Any(name)}, {"value", Any(value)}});
}

void FileAnalyticsClient::LogEvent(const std::string& name, const AnyMap& properties) {
    AnyMap members = {{"name", Any(name)}};
    if (!properties.empty()) members.emplace_back("properties", Any(properties));
    Write("event", std::move(members));
}

void FileAnalyticsClient::Write(const std::string& kind, AnyMap members) {
    // Consent is asked for each record, so a withdrawal counts from the next call. A player who
    // hasn't been asked yet is still recorded.
    if (_isInitialized && PlayerConsent() != Consent::Revoked) _events->Write(kind, std::move(members));
}

}
