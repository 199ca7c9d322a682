#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"
#include "engine/draw/text_layout.h"

// For the files of this folder only: the game's typeface in its weights.
namespace Engine {

// Measures are in sizes: 1 is the height of the type.
struct ShapedGlyph {
    std::uint32_t Glyph = 0;
    std::uint32_t Letter = 0;  // the first one of the text that it shows
    float Advance = 0.0f;
    Vector2 Offset;
};

// The alpha of one glyph, row after row from the top.
struct GlyphPicture {
    int Left = 0;  // from the pen to the left edge, in pixels
    int Top = 0;   // from the baseline up to the top edge
    int Width = 0;
    int Height = 0;
    std::vector<std::uint8_t> Alpha;
};

class Font {
public:
    static constexpr float CapitalHeight = 0.72f;

    static Font& Get(FontWeight weight);
    ~Font();

    // The glyphs of one line in one style, with their kerning. Valid until the next call.
    const std::vector<ShapedGlyph>& Shape(std::u32string_view text, bool hasEvenDigits);
    // The shift moves it to the right by a part of a pixel. An outline makes it fatter, softness blurs it; both in
    // pixels.
    GlyphPicture Draw(std::uint32_t glyph, float pixelSize, float shift, float outline, float softness);

private:
    explicit Font(FontWeight weight);
    struct Data;
    std::unique_ptr<Data> _data;
};

}
