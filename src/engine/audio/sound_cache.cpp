/*
 * Stores rendered sounds as files named after everything that shapes them, so a changed text or
 * synthesizer leads to another name and never to an old sound. Read checks the hash at the head of
 * a file before it uses the samples, Write puts that hash there, and KeepOnly clears out names no
 * longer wanted.
 */
#include "engine/audio/sound_cache.h"

#include <algorithm>
#include <cstring>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/text.h"

namespace Engine::SoundCache {

namespace {

constexpr std::uintmax_t LeastSpace = 100'000'000;  // bytes that stay free

// A file holds the hash of the rest, one letter for its channels, and the samples.
constexpr std::size_t HashLength = 64;
constexpr std::size_t HeaderLength = HashLength + 1;
constexpr char Stereo = '2';
constexpr char Mono = '1';

// Uses everything that the synthesizer can do: when it sounds different, so may all sounds.
constexpr std::string_view Probe = R"(
<Sound seconds="0.03" room="0.2 0.3" echo="0.01 0.4 0.3" chorus="0.3">
  <Instrument name="all"><Tone fm="2 1 0.02" decay="0.02"/><Pluck gain="0.5" decay="0.1"/></Instrument>
  <Tone wave="saw" unison="3" spread="12" pitch="C4 C5 0.02" decay="0.02" sustain="0.5" vibrato="20 1" lowpass="900 4000"/>
  <Tone wave="square" steady="true" pitch="200" tremolo="40 0.5" drive="0.3" highpass="200"/>
  <Tone wave="triangle" pan="-0.5" length="0.01" attack="0.004" release="0.01" bandpass="500" q="2"/>
  <Noise color="white" gain="0.2"/><Noise color="pink"/><Noise color="brown"/><Noise color="dust" grains="900"/>
  <Group at="0.004" drive="0.2" repeat="3" every="0.006 0.9" repeatGain="0.8" repeatPitch="2"><Tone decay="0.01"/></Group>
  <Melody instrument="all" tempo="6000" transpose="2" hold="2" notes="C4! [E4 G4]:0.5? A4"/>
</Sound>)";

// Only a view: it lasts as long as the samples do.
std::string_view BytesOf(const SoundSamples& samples) {
    return {reinterpret_cast<const char*>(samples.Values.data()), samples.Values.size() * sizeof(std::int16_t)};
}

// What this program makes of the probe, once and as a loop.
const std::string& Voice() {
    // Rendered on the first call only; other threads that come meanwhile wait for it.
    static const std::string voice = [] {
        // A copy, because the plan that is returned is const and IsLoop changes below.
        SoundPlan plan = *ReadSoundPlan("probe", Probe);
        std::string heard(BytesOf(RenderSound(plan)));
        plan.IsLoop = true;
        return Sha256(heard.append(BytesOf(RenderSound(plan))));
    }();
    return voice;
}

}

// The two texts are hashed apart, so that moving a piece from the end of one to the start of the
// other still gives a new name.
std::string NameOf(std::string_view xml, std::string_view instruments) {
    return Sha256(Voice() + Sha256(instruments) + Sha256(xml));
}

std::shared_ptr<SoundSamples> Read(const std::filesystem::path& file) {
    std::error_code error;
    if (!std::filesystem::exists(file, error)) return nullptr;
    try {
        const std::string content = ReadFile(file);
        // The min keeps substr from throwing on a file shorter than a hash; the rest is then empty
        // and fails the check below.
        const std::string_view rest = std::string_view(content).substr(std::min(HashLength, content.size()));
        if (rest.size() > 1 && Sha256(rest) == content.substr(0, HashLength)) {
            auto samples = std::make_shared<SoundSamples>();
            samples->IsStereo = rest[0] == Stereo;
            samples->Values.resize((rest.size() - 1) / sizeof(std::int16_t));
            // The samples begin at byte 65, an odd place for 16-bit values, so they are copied and
            // not read in place.
            std::memcpy(samples->Values.data(), rest.data() + 1, samples->Values.size() * sizeof(std::int16_t));
            return samples;
        }
    } catch (const IoException&) {
        // Like a damaged one, it goes and is worked out anew.
    }
    std::filesystem::remove(file, error);
    return nullptr;
}

void Write(const std::filesystem::path& file, const SoundSamples& samples) {
    std::error_code error;
    if (samples.Values.empty() || std::filesystem::exists(file, error)) return;
    // The last room on a disk belongs to the player.
    if (std::filesystem::space(file.parent_path(), error).available < LeastSpace) return;
    // Spaces hold the place of the hash, which can only be worked out once the rest is there.
    std::string content(HashLength, ' ');
    content.reserve(HeaderLength + BytesOf(samples).size());
    content += samples.IsStereo ? Stereo : Mono;
    content += BytesOf(samples);
    content.replace(0, HashLength, Sha256(std::string_view(content).substr(HashLength)));
    try {
        ReplaceFile(file, content);
    } catch (const IoException&) {
        // The next start works it out again.
    }
}

void KeepOnly(const std::filesystem::path& folder, const std::vector<std::string>& names) {
    std::error_code error;
    // Gathered first, since deleting while the iterator walks the folder leaves open what it still
    // finds. A folder that can't be read gives an empty list.
    std::vector<std::filesystem::path> unwanted;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (std::ranges::find(names, entry.path().filename().string()) == names.end()) unwanted.push_back(entry.path());
    for (const std::filesystem::path& file : unwanted)
        std::filesystem::remove(file, error);
}

}
