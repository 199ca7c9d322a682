/*
 * Turns a laid-out text into textured quads. AddText stacks the layers from back to front: a
 * shadow if its colour shows, an outline if it has a width, then the letters themselves. AddLayer
 * goes through the lines and glyphs of one layer, works out where a letter stands on the screen
 * and which atlas picture it needs, and passes it to AddLetter, or an icon to AddIcon. AddLetter
 * makes four corners from _common, the vertex that holds what they share, and emits them.
 */
#include <algorithm>

#include "engine/draw/font.h"
#include "engine/draw/quad_builder.h"
#include "engine/draw/text_lines.h"

// What of quad_builder.h draws texts.
namespace Engine {

// The letters themselves, their outline, or their shadow.
struct QuadBuilder::TextLayer {
    const LaidOutText& Text;
    Vector2 Position;
    CornerColors Colors;
    bool IsTop = false;  // the letters may have colours of their own, and icons stand among them
    int Outline = 0;     // 1/16 pixels
    int Softness = 0;    // 1/4 pixels
    // Must stay below Colors, since members are initialised in the order they are declared.
    bool IsPlain = Engine::IsPlain(Colors);
};

// Refers into the laid-out text and must not outlive it. AddIcon gets it before PixelSize, Pen and
// IsStill are set, so it can use nothing but the members above those.
struct QuadBuilder::Letter {
    const TextLine& Line;
    const PlacedGlyph& Glyph;
    const TextRunStyle& Style;
    float Size;           // in canvas units
    float PixelSize = 0;  // of its picture
    Vector2 Pen = {};     // on the screen
    bool IsStill = false;
};

// Type that isn't turned or scaled stands on whole pixels, drawn in exactly its size.
bool QuadBuilder::IsStill() const {
    // The slant is held tighter than the scale because it adds up along a line: 0.0005 lifts the
    // end of 1000 pixels by half a pixel.
    return _snaps && std::fabs(_transform.XAxis.X - 1.0f) < 0.002f && std::fabs(_transform.YAxis.Y - 1.0f) < 0.002f &&
           std::fabs(_transform.XAxis.Y) < 0.0005f && std::fabs(_transform.YAxis.X) < 0.0005f;
}

void QuadBuilder::AddText(const TextPiece& piece, Vector2 position) {
    // The cast is unchecked: piece.Text must be set and must be a LaidOutText.
    const auto& text = static_cast<const LaidOutText&>(*piece.Text);
    if (text.Glyphs().empty()) return;
    const TextLook& look = piece.Look;
    // A width of 2 at a picture scale of 1.5 gives 48. What rounds to 0 gets no outline layer.
    const int outline = int(std::lround(look.OutlineWidth * PictureScale() * 16.0f));
    Take(nullptr);
    if (look.ShadowColor.A > 0.0f) {
        const int softness = int(std::lround(look.ShadowSoftness * PictureScale() * 4.0f));
        // The softness is at least 1, since AddLayer takes 0 for sharp type and would snap the
        // shadow to pixels.
        AddLayer({text, position + look.ShadowOffset, look.ShadowColor, false, outline, std::max(softness, 1)});
    }
    if (outline > 0) AddLayer({text, position, look.OutlineColor, false, outline});
    AddLayer({text, position, look.Colors, true});
}

void QuadBuilder::AddLayer(const TextLayer& layer) {
    constexpr float largest = 600.0f;
    const LaidOutText& text = layer.Text;
    const bool isStill = IsStill();
    const float pictureScale = PictureScale();
    for (const TextLine& line : text.Lines()) {
        const float baseline = ToPixels(layer.Position + Vector2{0.0f, line.Baseline}).Y;
        // One shift for the whole line, so that its letters keep their heights relative to each
        // other: a baseline at 101.3 gives -0.3.
        const float lift = isStill ? std::round(baseline) - baseline : 0.0f;
        for (std::uint32_t i = line.FirstGlyph; i < line.EndGlyph; ++i) {
            const PlacedGlyph& glyph = text.Glyphs()[i];
            const TextRunStyle& style = text.Styles()[glyph.Style];
            Letter letter{line, glyph, style, text.FontSize() * style.Scale};
            if (style.Sprite) {
                if (layer.IsTop) AddIcon(layer, letter);
                continue;
            }
            letter.IsStill = isStill;
            letter.PixelSize = std::min(letter.Size * pictureScale, largest);
            letter.Pen = ToPixels(layer.Position + glyph.Pen);
            GlyphKey key{glyph.Glyph,
                         std::uint16_t(style.Weight),
                         0,
                         std::uint32_t(std::lround(letter.PixelSize * 64.0f)),
                         std::uint16_t(layer.Outline),
                         std::uint16_t(layer.Softness)};
            // The size is in 1/64 pixels, so this drops letters under one pixel. It also keeps a
            // size of 0 away from the division in AddLetter.
            if (key.Size < 64) continue;
            if (isStill && layer.Softness == 0) {
                // Small type needs finer steps than whole pixels, or the letters stand unevenly.
                const float steps = letter.PixelSize < 28.0f ? 4.0f : letter.PixelSize < 56.0f ? 2.0f : 1.0f;
                // With 4 steps, 10.3 becomes 10.25: the pen goes to pixel 10 and Shift is 1, in
                // quarters of a pixel. With 2 steps it becomes 10.5 and Shift is 2. 10.9 rounds up
                // to 11 with Shift 0.
                const float x = std::floor(letter.Pen.X * steps + 0.5f) / steps;
                key.Shift = std::uint16_t((x - std::floor(x)) * 4.0f);
                letter.Pen = {std::floor(x), letter.Pen.Y + lift};
            }
            if (const AtlasPicture* picture = PictureAtlas::Get().Find(key)) AddLetter(layer, letter, *picture);
        }
    }
}

void QuadBuilder::AddIcon(const TextLayer& layer, const Letter& letter) {
    const SpritePtr& sprite = letter.Style.Sprite;
    const float height = letter.Size * 1.15f;
    const float width = height * sprite->Size().X / std::max(sprite->Size().Y, 1.0f);
    // Centred on the glyph's advance and on half the height of a capital, so that the icon lines
    // up with the letters beside it.
    const Vector2 middle =
        layer.Position + letter.Glyph.Pen + Vector2{letter.Glyph.Advance, letter.Size * Font::CapitalHeight} * 0.5f;
    AddSprite({sprite, {.Tint = Color::White().WithAlpha(layer.Colors.BottomLeft.A)}},
              {middle.X - width * 0.5f, middle.Y - height * 0.5f, width, height});
}

void QuadBuilder::AddLetter(const TextLayer& layer, const Letter& letter, const AtlasPicture& picture) {
    constexpr float texel = 1.0f / float(PictureAtlas::PageSize);
    constexpr float margin = AtlasPicture::ShownMargin;
    _common.Layer = std::uint8_t(picture.Layer);
    const float left = float(picture.Left) - margin;
    const float top = float(picture.Top) + margin;
    // The margin widens the quad and its part of the atlas page alike, so texels and picture
    // pixels still match.
    const float width = float(picture.Place.Width) + 2.0f * margin;
    const float height = float(picture.Place.Height) + 2.0f * margin;
    const float u = (float(picture.Place.X) - margin) * texel;
    const float v = (float(picture.Place.Y) - margin) * texel;
    // One pixel of the letter's picture: in the text, and on the screen.
    const float unit = letter.Size / letter.PixelSize;
    // A still letter maps one picture pixel to one screen pixel. Others are stretched along the
    // axes of the transform: size 20 drawn as a picture of 40 pixels makes unit 0.5.
    const Vector2 right = letter.IsStill ? Vector2{1.0f, 0.0f} : _transform.XAxis * (unit * _scale);
    const Vector2 up = letter.IsStill ? Vector2{0.0f, 1.0f} : _transform.YAxis * (unit * _scale);

    const CornerColors& colors = layer.Colors;
    const std::optional<Color>& own = letter.Style.Color;
    const bool hasOwnColor = layer.IsTop && own;
    // A letter's own colour still fades with the text: its alpha of 0.5 in a text at 0.8 gives
    // 0.4.
    const std::uint32_t color = Pack(hasOwnColor ? own->WithAlpha(own->A * colors.BottomLeft.A) : colors.BottomLeft);
    const Rect bounds = layer.Text.Bounds();
    const float capitals = letter.Line.Size * Font::CapitalHeight;
    QuadVertex corners[4];
    for (int corner = 0; corner < 4; ++corner) {
        const float x = corner == 1 || corner == 2 ? 1.0f : 0.0f;
        const float y = corner >= 2 ? 1.0f : 0.0f;
        QuadVertex& vertex = corners[corner];
        vertex = _common;
        const float fromPen = left + x * width;
        const float fromBaseline = top - (1.0f - y) * height;
        vertex.Position = letter.Pen + right * fromPen + up * fromBaseline;
        // Positions count upwards and the picture's rows downwards, hence 1 - y here.
        vertex.Uv = {u + x * width * texel, v + (1.0f - y) * height * texel};
        vertex.Color = color;
        if (layer.IsPlain && _common.ShineStrength == 0) continue;
        const Vector2 local{letter.Glyph.Pen.X + fromPen * unit, letter.Glyph.Pen.Y + fromBaseline * unit};
        // Across, the colours spread over the whole text; upwards, they start anew at each line's
        // baseline and reach the top at capital height. The lower limit of 1 prevents a division
        // by zero.
        if (!layer.IsPlain && !hasOwnColor)
            vertex.Color = Pack(Between(colors, (local.X - bounds.X) / std::max(bounds.Width, 1.0f),
                                        (local.Y - letter.Line.Baseline) / std::max(capitals, 1.0f)));
        SetShine(vertex, bounds, local);
    }
    Emit(corners);
}

}
