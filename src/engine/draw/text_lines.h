#pragma once

#include <optional>
#include <vector>

#include "engine/draw/sprite.h"
#include "engine/draw/text_layout.h"

// For the files of this folder only: what a laid-out text is made of.
namespace Engine {

struct TextRunStyle {
    FontWeight Weight = FontWeight::Bold;
    float Scale = 1.0f;  // of the text's size
    std::optional<Color> Color = {};
    SpritePtr Sprite = {};  // stands in place of a letter

    bool operator==(const TextRunStyle&) const = default;
};

// The letters that are shown, with their styles.
struct StyledText {
    std::u32string Letters;
    std::vector<std::uint16_t> StyleOf;  // for each letter
    std::vector<TextRunStyle> Styles;
};
StyledText ReadRichText(std::string_view text, const TextSettings& settings);

struct PlacedGlyph {
    std::uint32_t Glyph = 0;
    std::uint32_t Letter = 0;
    std::uint16_t Style = 0;
    float Advance = 0.0f;
    Vector2 Pen;  // where it stands on its baseline, in canvas units
};

struct TextLine {
    std::uint32_t FirstGlyph = 0;
    std::uint32_t EndGlyph = 0;
    std::uint32_t FirstLetter = 0;
    std::uint32_t EndLetter = 0;
    float Left = 0.0f;
    float Width = 0.0f;
    float Baseline = 0.0f;
    float Size = 0.0f;    // of its largest letter
    float Bottom = 0.0f;  // of the line's share of the height
    float Height = 0.0f;
};

class LaidOutText final : public TextLayout {
public:
    LaidOutText(std::string_view text, const TextSettings& settings);

    Vector2 Box() const override { return _box; }
    Rect Bounds() const override { return _bounds; }
    float FontSize() const override { return _size; }
    int LineCount() const override { return int(_lines.size()); }
    bool Fits() const override { return _fits; }
    Rect CaretAt(int letter) const override;
    int LetterAt(Vector2 position) const override;

    const std::vector<PlacedGlyph>& Glyphs() const { return _glyphs; }
    const std::vector<TextLine>& Lines() const { return _lines; }
    const std::vector<TextRunStyle>& Styles() const { return _styles; }

private:
    void ShapeLetters(const StyledText& text, const TextSettings& settings);
    bool BreakLines(const StyledText& text, const TextSettings& settings, float size);
    void CutOff(const TextSettings& settings);
    void Place(const TextSettings& settings);
    float LineX(const TextLine& line, std::uint32_t letter) const;

    std::vector<PlacedGlyph> _glyphs;
    std::vector<TextLine> _lines;
    std::vector<TextRunStyle> _styles;
    std::uint32_t _letters = 0;
    Vector2 _box;
    Rect _bounds;
    float _size = 0.0f;
    bool _fits = true;
};

}
