#include <gtest/gtest.h>

#include "engine/audio/audio_clip.h"
#include "engine/audio/sound_cache.h"
#include "engine/core/file.h"
#include "engine/core/worker.h"
#include "support/temporary_folder.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

const SoundSamples Beep{{1, -2, 30000, 4}, true};

TEST(SoundCache, GivesBackOnlyWhatIsWhole) {
    const Testing::TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "sounds" / "beep";
    EXPECT_EQ(SoundCache::Read(file), nullptr);
    SoundCache::Write(file, Beep);
    const std::string whole = ReadFile(file);
    std::string flipped = whole;
    flipped.back() ^= 1;
    for (const std::string& damaged :
         {std::string(), whole.substr(0, 30), whole.substr(0, whole.size() - 2), flipped}) {
        ReplaceFile(file, damaged);
        EXPECT_EQ(SoundCache::Read(file), nullptr) << damaged.size() << " bytes";
        SoundCache::Write(file, Beep);
        const auto samples = SoundCache::Read(file);
        ASSERT_TRUE(samples);
        EXPECT_EQ(samples->Values, Beep.Values);
        EXPECT_TRUE(samples->IsStereo);
    }
}

// Each start has a folder of assets of its own, so that nothing is left in memory.
TEST(SoundCache, HoldsTheSoundsOfTheLastStart) {
    const Testing::TemporaryFolder player;
    const auto start = [&](const std::string& sound) {
        const Testing::TemporaryFolder assets;
        ReplaceFile(assets.Path / "sounds/Beep.xml", sound);
        TestWorld world({.Assets = assets.Path});
        AudioClip::PrepareAll("Beep", player.Path);
        Workers::Drain();
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(player.Path))
            names.push_back(file.path().filename().string());
        EXPECT_EQ(names, std::vector{SoundCache::NameOf(sound, "")});
        return player.Path / names.at(0);
    };
    const std::string low = R"(<Sound seconds="0.01"><Tone pitch="200"/></Sound>)";
    const std::filesystem::path first = start(low);
    const auto written = std::filesystem::last_write_time(first);
    EXPECT_EQ(std::filesystem::last_write_time(start(low)), written);
    EXPECT_NE(start(R"(<Sound seconds="0.01"><Tone pitch="900"/></Sound>)"), first);
}

}
