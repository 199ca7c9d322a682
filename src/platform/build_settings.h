#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/enum.h"
#include "engine/core/record.h"

namespace Platform {

enum class DeviceType { Editor, Android, Iphone };
ENUM_NAMES(DeviceType, Editor, Android, Iphone)

// What this build is told from outside: assets/settings/build.json, and arguments like --device=android for one run.
// Addresses and keys of outside services are empty until somebody has such a service.
struct BuildSettings {
    // What the game takes the machine for. It decides quality, store, haptics and the rate prompt.
    DeviceType Device = DeviceType::Editor;
    int ProcessorMhz = 3000;
    int MemoryMb = 8192;
    std::string Region = "US";  // whose prices are shown; see assets/settings/prices.json

    // Hosts of the remote parameters, as in "https://settings.example.org".
    std::string DevelopHost;
    std::string MasterHost;

    std::string PublisherKeyApple;
    std::string PublisherKeyOther;
    std::string PrivacyPolicyLink;
    std::string TermsOfUseLink;
    std::string SupportLink;
    std::string AppleStoreLink;
    std::string OtherStoreLink;
    std::string AnalyticsAddress;

    // What the publisher would set for all players from outside.
    int SupportedVersion = 1;
    std::string AbTestGroup;
    std::string AmplitudeKey;
    float AmplitudeSamplingRate = 0.0f;
    std::string OverwriteParamsUrl;
    bool ConsentApplies = true;

    static void Describe(Engine::Description<BuildSettings>& type);
};

// "0.13.2"
std::string_view GameVersion();

const BuildSettings& Settings();
void SetSettings(BuildSettings settings);

// For --help and --version: what the terminal shall say instead of a game. Else nothing.
std::optional<std::string> AnswerTo(std::span<const char* const> arguments);

// A missing file leaves the defaults. An argument that names no setting, and a value that doesn't fit its setting,
// raise a format error.
BuildSettings ReadBuildSettings(const std::filesystem::path& file, std::span<const char* const> arguments = {});

}
