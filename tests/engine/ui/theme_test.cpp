#include "engine/ui/theme.h"

#include <gtest/gtest.h>

#include "engine/core/error.h"
#include "engine/scene/fields.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

Color Read(std::string_view text) {
    Color color;
    Detail::ParseValue(text, color);
    return color;
}

TEST(Theme, TellsHowOpaqueAColourIsInPercent) {
    const TestWorld world;
    EXPECT_EQ(Read("white"), Read("#FFFFFF"));
    EXPECT_EQ(Read("white/0"), Read("#FFFFFF00"));
    EXPECT_EQ(Read("white/33.2"), Read("#FFFFFF55"));
    EXPECT_EQ(Read("white/50"), Read("#FFFFFF80"));
    EXPECT_EQ(Read("white/100"), Read("#FFFFFF"));
    // In the theme, too; and whoever asks for a see-through colour's own opacity gets that.
    EXPECT_EQ(Read("shade"), Read("midnight/72"));
    EXPECT_EQ(Read("shade/40"), Read("midnight/40"));
    for (const char* text : {"white/", "white/101", "white/-1", "white/much", "/40", "whitish/40", "#FFFFFF/40"})
        EXPECT_THROW(Read(text), FormatException) << text;
}

}
