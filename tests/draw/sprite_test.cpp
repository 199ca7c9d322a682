#include "engine/draw/sprite.h"

#include <gtest/gtest.h>

#include "engine/draw/sprite_source.h"

using namespace Engine;

namespace {

// While it grows over the whole screen, a glow stays the one picture that it is.
TEST(Sprites, DrawSoftOnesOnceForAllLargeSizes) {
    const auto usefulScale = [](const char* attribute, float pixelsPerUnit) {
        const SpritePtr sprite = Sprites::Parse("circle", std::string(R"(<svg width="400" height="200" )") + attribute +
                                                              R"(><circle cx="200" cy="100" r="100"/></svg>)");
        return static_cast<const SpriteSource&>(*sprite).UsefulScale(pixelsPerUnit);
    };
    for (const float size : {0.07f, 0.3f, 2.0f, 5.0f})
        EXPECT_EQ(usefulScale(R"(data-soft-pixels="100")", size), 0.25f);
    EXPECT_EQ(usefulScale(R"(data-soft-pixels="100")", 0.05f), 0.05f);
    EXPECT_EQ(usefulScale("", 5.0f), 5.0f);
}

}
