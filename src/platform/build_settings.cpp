/*
 * Describes the build settings for the JSON reader, reads them from a file and from arguments, and
 * keeps the current ones for the whole program. One table of fields serves the file, the argument
 * names and the help text. Reading just returns a value; it takes effect when it is passed to
 * SetSettings.
 */
#include "platform/build_settings.h"

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"

using namespace Engine;

namespace Platform {

// These names are the keys in the file and the arguments after "--". A new member without a line
// here can be set by neither and is missing from the help.
RECORD(BuildSettings, "Platform.BuildSettings, Platform") {
    type.Field("device", &BuildSettings::Device);
    type.Field("processorMhz", &BuildSettings::ProcessorMhz);
    type.Field("memoryMb", &BuildSettings::MemoryMb);
    type.Field("region", &BuildSettings::Region);
    type.Field("developHost", &BuildSettings::DevelopHost);
    type.Field("masterHost", &BuildSettings::MasterHost);
    type.Field("publisherKeyApple", &BuildSettings::PublisherKeyApple);
    type.Field("publisherKeyOther", &BuildSettings::PublisherKeyOther);
    type.Field("privacyPolicyLink", &BuildSettings::PrivacyPolicyLink);
    type.Field("termsOfUseLink", &BuildSettings::TermsOfUseLink);
    type.Field("supportLink", &BuildSettings::SupportLink);
    type.Field("appleStoreLink", &BuildSettings::AppleStoreLink);
    type.Field("otherStoreLink", &BuildSettings::OtherStoreLink);
    type.Field("analyticsAddress", &BuildSettings::AnalyticsAddress);
    type.Field("supportedVersion", &BuildSettings::SupportedVersion);
    type.Field("abTestGroup", &BuildSettings::AbTestGroup);
    type.Field("amplitudeKey", &BuildSettings::AmplitudeKey);
    type.Field("amplitudeSamplingRate", &BuildSettings::AmplitudeSamplingRate);
    type.Field("overwriteParamsUrl", &BuildSettings::OverwriteParamsUrl);
    type.Field("consentApplies", &BuildSettings::ConsentApplies);
}

namespace {

// Holds the defaults of the struct until SetSettings is called.
BuildSettings& Current() {
    static BuildSettings settings;
    return settings;
}

// Two fields a and b with ", " between give "--a=, --b="; the first gets no separator.
std::string KnownArguments(std::string_view between) {
    std::string known;
    for (const RecordField& one : RecordTypeOf<BuildSettings>().Fields)
        known += (known.empty() ? "--" : std::string(between) + "--") + std::string(one.Name) + "=";
    return known;
}

// Texts and enum names need quotes in JSON; numbers and booleans must stand without them.
bool IsText(const RecordField& field) {
    return field.Type->Kind == ValueKind::Text || field.Type->Kind == ValueKind::Enum;
}

}

std::string_view GameVersion() {
    return GAME_VERSION;
}

const BuildSettings& Settings() {
    return Current();
}

// Replaces the object behind Settings(), so references to it stay valid but show the new values.
// Pointers into its old texts don't survive.
void SetSettings(BuildSettings settings) {
    Current() = std::move(settings);
}

// Has to be asked before ReadBuildSettings, which would refuse "--help" as an unknown argument.
// Help wins when both are asked for.
std::optional<std::string> AnswerTo(std::span<const char* const> arguments) {
    const auto asks = [arguments](std::string_view wanted) {
        return std::ranges::find(arguments, wanted) != arguments.end();
    };
    std::string version = "Tavren " + std::string(GameVersion()) + "\n";
    if (asks("--help") || asks("-h"))
        return version +
               "\nWhat stands in assets/settings/build.json can be said otherwise for one run, as in "
               "--device=android:\n\n  " +
               KnownArguments("\n  ") + "\n";
    if (asks("--version")) return version;
    return std::nullopt;
}

// Defaults come first, then the file, then the arguments in their order, so the last word on a
// setting wins. The program's own name must not be among the arguments: it would be refused as
// unknown.
BuildSettings ReadBuildSettings(const std::filesystem::path& file, std::span<const char* const> arguments) {
    BuildSettings settings;
    const ValueType& type = ValueTypeOf<BuildSettings>();
    // Each source is read into the same settings, which relies on ReadJson leaving alone what the
    // text doesn't name. Errors get the file's path or the argument in front, to show where the
    // bad value stands.
    const auto read = [&](const std::string& json, const std::string& source) {
        try {
            ReadJson(type, &settings, json, JsonProfile::Service);
        } catch (const Error& error) {
            throw FormatException(source + ": " + error.Message());
        }
    };
    if (std::filesystem::exists(file)) read(ReadFile(file), file.string());
    const std::vector<RecordField>& fields = RecordTypeOf<BuildSettings>().Fields;
    for (const std::string_view argument : arguments) {
        const std::size_t equals = argument.find('=');
        const bool isSetting = argument.starts_with("--") && equals != std::string_view::npos;
        // In "--device=android" the equals sign is at 8, so the name is the 6 letters from 2:
        // "device". Anything of another form gets an empty name, matches no field and is refused
        // below.
        const std::string_view name = isSetting ? argument.substr(2, equals - 2) : std::string_view();
        const auto field = std::ranges::find(fields, name, &RecordField::Name);
        if (field == fields.end())
            throw FormatException("The game doesn't know the argument " + std::string(argument) + ". It knows " +
                                  KnownArguments(", "));
        // The first equals sign splits the argument, so a value may contain more of them.
        const std::string value(argument.substr(equals + 1));
        // The argument becomes a small JSON object, so values obey the same rules as in the file:
        // "--memoryMb=4096" gives {"memoryMb":4096}, and "--device=android" gives
        // {"device":"android"}.
        read("{" + ToJson(std::string(name)) + ":" + (IsText(*field) ? ToJson(value) : value) + "}",
             std::string(argument));
    }
    return settings;
}

}
