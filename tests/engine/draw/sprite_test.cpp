/*
 * Checks how sprites become pixels and where these are kept. The first two tests reach through
 * Sprite to its SpriteSource, for the scale worth drawing at and for the averaging when a picture
 * shrinks. The other two go through the shared PictureAtlas: one draws a scene and looks for a
 * sprite that is still off the screen, the other requests many letters and compares their places
 * pair by pair.
 */
#include "engine/draw/sprite.h"

#include <gtest/gtest.h>

#include "engine/core/worker.h"
#include "engine/draw/picture_atlas.h"
#include "engine/draw/picture_file.h"
#include "engine/draw/sprite_source.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "support/picture.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// While it grows over the whole screen, a glow stays the one picture that it is.
TEST(Sprites, DrawSoftOnesOnceForAllLargeSizes) {
    const auto usefulScale = [](const char* attribute, float pixelsPerUnit) {
        const SpritePtr sprite = Sprites::Parse("circle", std::string(R"(<svg width="400" height="200" )") + attribute +
                                                              R"(><circle cx="200" cy="100" r="100"/></svg>)");
        // The cast is unchecked, so it relies on Parse giving a SpriteSource.
        return static_cast<const SpriteSource&>(*sprite).UsefulScale(pixelsPerUnit);
    };
    for (const float size : {0.07f, 0.3f, 2.0f, 5.0f})
        EXPECT_EQ(usefulScale(R"(data-soft-pixels="100")", size), 0.25f);
    // The limit of 100 pixels over a width of 400 gives the 0.25 above, which serves even a scale
    // of 0.07. At 0.05 the sprite is small enough to be drawn at its own scale.
    EXPECT_EQ(usefulScale(R"(data-soft-pixels="100")", 0.05f), 0.05f);
    EXPECT_EQ(usefulScale("", 5.0f), 5.0f);
}

TEST(Sprites, ShrinkToTheMeanOfWhatEachPixelCovers) {
    Picture picture{3, 1, {0xFF000000u, 0xFF00005Au, 0xFF0000F0u}};
    PixelBlock block;
    // Three pixels become two, each covering one and a half. In the lowest byte the first is (0 +
    // 90 / 2) / 1.5 = 30, or 0x1E, and the second (90 / 2 + 240) / 1.5 = 190, or 0xBE.
    static_cast<const SpriteSource&>(*Sprites::Create("row", picture)).Draw(2.0f / 3.0f, block);
    ASSERT_EQ(block.Width, 4);
    // The block is 4 wide because one pixel of border stands on each side. Index 5 is therefore
    // the first picture pixel of the second row.
    EXPECT_EQ(block.Pixels[5], 0xFF00001Eu);
    EXPECT_EQ(block.Pixels[6], 0xFF0000BEu);
}

TEST(Sprites, AreDrawnBeforeTheyComeIntoView) {
    TestWorld world({.HasPicture = true});
    SceneObject& canvas = *SceneObject::Create("canvas");
    canvas.Add<Canvas>();
    canvas.SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
    SceneObject& below = *SceneObject::CreateElement("below", canvas);
    below.SetSize({100, 100});
    // With half a screen being 1218 units, the element's upper edge at -1550 is well below the
    // lower edge of the picture.
    below.SetAnchoredPosition({0, -1600});
    const SpritePtr sprite =
        Sprites::Parse("square", R"(<svg width="100" height="100"><rect width="100" height="100"/></svg>)");
    below.Add<Image>().SetSprite(sprite);
    SavePicture(world.World(), "nothing", 1125, 2436);
    // The sprite may be drawn on a worker, so the lookup has to wait for the work that the frame
    // handed out.
    Workers::Drain();
    EXPECT_NE(PictureAtlas::Get().Find(sprite, 1.0f), nullptr);
}

TEST(PictureAtlas, GivesEachLetterAPlaceOfItsOwn) {
    TestWorld world({.HasPicture = true});
    std::vector<AtlasPicture> letters;
    for (std::uint32_t glyph = 1; glyph <= 100; ++glyph)
        for (const std::uint32_t size : {70u, 20u, 45u, 31u})
            if (const AtlasPicture* letter = PictureAtlas::Get().Find(
                    GlyphKey{.Glyph = glyph, .Weight = std::uint16_t(FontWeight::Bold), .Size = size * 64}))
                letters.push_back(*letter);
    // Of 400 requests some may give no picture and are skipped. This makes sure that enough are
    // left for the comparison to mean something.
    ASSERT_GT(letters.size(), 350u);
    int overlaps = 0;
    for (const AtlasPicture& one : letters)
        for (const AtlasPicture& other : letters) {
            // Strict comparisons let neighbours touch: one that ends at 10 and one that begins at
            // 10 do not overlap. Places in different layers never do.
            const PixelRect &a = one.Place, &b = other.Place;
            overlaps += &one != &other && one.Layer == other.Layer && a.X < b.X + b.Width && b.X < a.X + a.Width &&
                        a.Y < b.Y + b.Height && b.Y < a.Y + a.Height;
        }
    EXPECT_EQ(overlaps, 0);
}

}
