// Writes sounds of the game as WAV files, to listen to them and to measure them.
// Usage: render_sounds FOLDER [NAME...]
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "engine/audio/audio_clip.h"
#include "engine/audio/synth.h"
#include "engine/core/error.h"

namespace {

std::string Read(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path, std::ios::binary).rdbuf();
    return text.str();
}

// Multi-byte fields go out through the number lambda low byte first, as the WAV format wants,
// whatever the byte order of the machine.
void WriteWave(const std::filesystem::path& path, const Engine::SoundSamples& samples) {
    std::ofstream file(path, std::ios::binary);
    const auto number = [&file](std::uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i)
            file.put(char(value >> (8 * i)));
    };
    const std::uint32_t channels = samples.IsStereo ? 2 : 1;
    // The size counts bytes, two for each 16-bit value. With 1000 values it is 2000, and the RIFF
    // length becomes 2036, because 36 bytes of header follow that length field before the samples.
    const auto size = std::uint32_t(samples.Values.size() * 2);
    file << "RIFF";
    number(36 + size, 4);
    file << "WAVEfmt ";
    number(16, 4);
    number(1, 2);
    number(channels, 2);
    number(Engine::AudioClip::SampleRate, 4);
    number(Engine::AudioClip::SampleRate * channels * 2, 4);
    number(channels * 2, 2);
    number(16, 2);
    file << "data";
    number(size, 4);
    // The cast to unsigned 16 bits keeps the bit pattern of negative samples: -1 becomes 65535 and
    // is written as two bytes of 255.
    for (const std::int16_t value : samples.Values)
        number(std::uint16_t(value), 2);
}

}

int main(int count, char** arguments) {
    if (count < 2) {
        std::cerr << "Usage: render_sounds FOLDER [NAME...]\n";
        return 2;
    }
    try {
        const std::filesystem::path folder = arguments[1];
        // With the folder as the sole argument this range is empty, and the filter below then lets
        // all sounds through.
        const std::vector<std::string> wanted(arguments + 2, arguments + count);
        std::filesystem::create_directories(folder);
        // A relative path, so the tool has to be started from the directory that holds assets.
        const std::filesystem::path sounds = "assets/sounds";
        const std::string instruments = Read(sounds / "instruments.xml");
        for (const auto& entry : std::filesystem::directory_iterator(sounds)) {
            const std::string name = entry.path().stem().string();
            // These two XML files are skipped as sounds of their own; the text of the instruments
            // goes into each plan instead.
            if (entry.path().extension() != ".xml" || name == "instruments" || name == "mixer") continue;
            if (!wanted.empty() && std::find(wanted.begin(), wanted.end(), name) == wanted.end()) continue;
            const auto start = std::chrono::steady_clock::now();
            WriteWave(folder / (name + ".wav"),
                      Engine::RenderSound(*Engine::ReadSoundPlan(name, Read(entry.path()), instruments)));
            const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
            std::cout << name << " " << taken.count() << " s\n";
        }
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
    return 0;
}
