/*
 * Turns styled letters into glyphs on lines. The constructor shapes the letters once, breaks them
 * into lines, looks for a smaller size if they don't fit, may cut the rest off behind an ellipsis
 * and places what remains. Until Place runs, advances, offsets and line measures are in font
 * sizes, so BreakLines can be repeated for each size without shaping again. Place turns them into
 * canvas units and must therefore come last and only once. CaretAt and LetterAt read the finished
 * lines.
 */
#include "engine/draw/text_layout.h"

#include <algorithm>

#include "engine/draw/font.h"
#include "engine/draw/text_lines.h"

namespace Engine {

namespace {

// Stands among the glyph numbers for a newline. BreakLines ends a line there and counts the mark
// to neither line.
constexpr std::uint32_t LineEnd = 0xFFFFFFFF;
constexpr float SpriteHeight = 1.15f;  // in sizes
constexpr float SpriteGap = 0.08f;     // on each side

// The figure space 0x2007 is left out, and so is the no-break space 0xA0: no line may end behind
// them, and they count in the width of a line.
bool IsBlank(char32_t letter) {
    return letter == U' ' || letter == 0x3000 || (letter >= 0x2000 && letter <= 0x200B && letter != 0x2007);
}

// Whether a line may end behind that letter.
bool CanBreakAfter(char32_t letter, char32_t next) {
    if (IsBlank(letter)) return true;
    const bool isDigitNext = next >= U'0' && next <= U'9';
    // A hyphen or dash holds on to a digit behind it, so "-5" and "1990-1995" stay whole, while
    // "well-known" may break.
    if (letter == U'-' || letter == 0x2013 || letter == 0x2014) return !isDigitNext;
    // East Asian scripts have no blanks between words, so a line may end between two such letters,
    // but not between one of them and a Latin letter.
    return letter >= 0x2E80 && letter < 0xFB00 && next >= 0x2E80;
}

}

LaidOutText::LaidOutText(std::string_view text, const TextSettings& settings) {
    StyledText styled = ReadRichText(text, settings);
    _letters = std::uint32_t(styled.Letters.size());
    ShapeLetters(styled, settings);
    _size = settings.Size;
    _fits = BreakLines(styled, settings, _size);
    if (!_fits && settings.SmallestSize > 0.0f && settings.SmallestSize < settings.Size) {
        // In steps, so that texts of nearly the same length come out alike and share their glyph pictures.
        const float step = 0.5f;
        // Steps are counted up from SmallestSize: from 30 to 48 there are 36. Step 0 is taken as
        // fitting without a test, and the upper end stands for the full size, which has just
        // failed.
        int fitting = 0;
        int tooLarge = int(std::ceil((settings.Size - settings.SmallestSize) / step));
        while (tooLarge - fitting > 1) {
            const int middle = (fitting + tooLarge) / 2;
            (BreakLines(styled, settings, settings.SmallestSize + float(middle) * step) ? fitting : tooLarge) = middle;
        }
        _size = settings.SmallestSize + float(fitting) * step;
        // The last size tried needn't be the one chosen, so the lines are broken once more. This
        // also tells whether even the smallest size is too large.
        _fits = BreakLines(styled, settings, _size);
    }
    // Moved only now because BreakLines reads the styles from styled. CutOff needs them in
    // _styles.
    _styles = std::move(styled.Styles);
    if (!_fits && settings.Overflow == TextOverflow::Ellipsis) CutOff(settings);
    Place(settings);
}

void LaidOutText::ShapeLetters(const StyledText& text, const TextSettings& settings) {
    _glyphs.reserve(text.Letters.size());
    const std::u32string_view letters = text.Letters;
    for (std::size_t start = 0; start < letters.size();) {
        const std::uint16_t index = text.StyleOf[start];
        const TextRunStyle& style = text.Styles[index];
        PlacedGlyph glyph{LineEnd, std::uint32_t(start), index};
        if (letters[start] == U'\n') {
            _glyphs.push_back(glyph);
            ++start;
            continue;
        }
        if (style.Sprite) {
            const Vector2 size = style.Sprite->Size();
            glyph.Glyph = 0;
            // The icon keeps its proportions: a square one takes 1.15 + 2 * 0.08 = 1.31 sizes. The
            // minimum of 1 avoids a division by zero.
            glyph.Advance = (SpriteHeight * size.X / std::max(size.Y, 1.0f) + SpriteGap * 2.0f) * style.Scale;
            _glyphs.push_back(glyph);
            ++start;
            continue;
        }
        std::size_t end = start + 1;
        // A run ends where the style changes or a newline comes, so one font and one scale hold
        // for all of it.
        while (end < letters.size() && text.StyleOf[end] == index && letters[end] != U'\n')
            ++end;
        Font& font = Font::Get(style.Weight);
        for (const ShapedGlyph& shaped : font.Shape(letters.substr(start, end - start), settings.HasEvenDigits)) {
            glyph.Glyph = shaped.Glyph;
            // Shape counts from the start of the run, and the rest of this code from the start of
            // the text.
            glyph.Letter = std::uint32_t(start) + shaped.Letter;
            const float more = IsBlank(letters[glyph.Letter]) ? settings.WordSpacing : 0.0f;
            glyph.Advance = (shaped.Advance + settings.LetterSpacing + more) * style.Scale;
            glyph.Pen = shaped.Offset * style.Scale;
            _glyphs.push_back(glyph);
        }
        start = end;
    }
}

// Everything is measured in sizes here, so that trying another size costs only this.
bool LaidOutText::BreakLines(const StyledText& text, const TextSettings& settings, float size) {
    _lines.clear();
    // The width in sizes: 600 units at size 48 are 12.5. The little extra keeps rounding errors
    // from breaking a line that just fits.
    const float limit = settings.Box.X > 0.0f ? settings.Box.X / size + 0.001f : 1e30f;
    const std::uint32_t count = std::uint32_t(_glyphs.size());
    bool fits = true;
    float height = 0.0f;

    const auto letterOf = [&](std::uint32_t glyph) {
        // One past the last glyph stands for the end of the text, which gives the last line its
        // EndLetter.
        return glyph < count ? _glyphs[glyph].Letter : std::uint32_t(text.Letters.size());
    };
    const auto finish = [&](std::uint32_t first, std::uint32_t end) {
        TextLine line{first, end, letterOf(first), letterOf(end)};
        float x = 0.0f;
        float largest = 0.0f;
        for (std::uint32_t i = first; i < end; ++i) {
            const PlacedGlyph& glyph = _glyphs[i];
            x += glyph.Advance;
            largest = std::max(largest, text.Styles[glyph.Style].Scale);
            // Blanks at the end hang over the edge.
            if (!IsBlank(text.Letters[glyph.Letter])) line.Width = x - settings.LetterSpacing;
        }
        // In an empty line, first is the newline's own glyph, and its style sets the height.
        // Behind the last newline there is none, so the size becomes 1.
        if (first == end && first < count) largest = text.Styles[_glyphs[first].Style].Scale;
        line.Size = largest > 0.0f ? largest : 1.0f;
        line.Height = line.Size * settings.LineHeight;
        height += line.Height;
        if (line.Width > limit) fits = false;
        _lines.push_back(line);
    };

    std::uint32_t start = 0;
    std::uint32_t lastChance = 0;  // where a new line may begin; nothing when it isn't past the start
    float x = 0.0f;
    for (std::uint32_t i = 0; i < count;) {
        const PlacedGlyph& glyph = _glyphs[i];
        if (glyph.Glyph == LineEnd) {
            finish(start, i);
            start = ++i;
            x = 0.0f;
            continue;
        }
        const char32_t letter = text.Letters[glyph.Letter];
        const bool isTooLong = x + glyph.Advance - settings.LetterSpacing > limit;
        // Blanks never cause a break. Requiring i > start leaves at least one glyph on each line;
        // without it, a glyph wider than the box would be tried forever.
        if (settings.Wraps && isTooLong && !IsBlank(letter) && i > start) {
            if (lastChance <= start) {
                // A word that is longer than the line.
                lastChance = i;
                // Splitting a word counts as not fitting, so a smaller size is tried first where
                // the settings allow it.
                fits = false;
            }
            finish(start, lastChance);
            // Goes back to the break and measures the glyphs behind it again, now as part of the
            // new line.
            start = i = lastChance;
            x = 0.0f;
            continue;
        }
        x += glyph.Advance;
        ++i;
        if (CanBreakAfter(letter, i < count ? text.Letters[_glyphs[i].Letter] : U' ')) lastChance = i;
    }
    // Runs for an empty text too, so there is at least one line, on which CutOff, CaretAt and
    // LetterAt rely.
    finish(start, count);
    return fits && (settings.Box.Y <= 0.0f || height * size <= settings.Box.Y + 0.01f);
}

void LaidOutText::CutOff(const TextSettings& settings) {
    std::size_t shown = 0;
    float height = 0.0f;
    for (; shown < _lines.size(); ++shown) {
        height += _lines[shown].Height * _size;
        // The first line stays even when it is higher than the box, so shown is at least 1 below.
        if (shown > 0 && settings.Box.Y > 0.0f && height > settings.Box.Y + 0.01f) break;
    }
    TextLine& last = _lines[shown - 1];
    const float limit = settings.Box.X > 0.0f ? settings.Box.X / _size + 0.001f : 1e30f;
    if (shown == _lines.size() && last.Width <= limit) return;
    // This only shortens the list, so the reference last stays valid.
    _lines.resize(shown);
    if (last.FirstGlyph == last.EndGlyph) return;

    const std::uint16_t style = _glyphs[last.EndGlyph - 1].Style;
    const TextRunStyle& look = _styles[style];
    const ShapedGlyph dots = Font::Get(look.Weight).Shape(U"\u2026", false).front();
    const float dotsWidth = dots.Advance * look.Scale;
    float width = 0.0f;
    std::uint32_t end = last.FirstGlyph;
    // Keeps as many glyphs as leave room for the dots: with a limit of 10 and dots of 1, they may
    // take 9. If none fits, the dots stand alone.
    while (end < last.EndGlyph && width + _glyphs[end].Advance + dotsWidth <= limit)
        width += _glyphs[end++].Advance;
    // No gap between the last word and the dots.
    static const std::uint32_t blank = Font::Get(FontWeight::Bold).Shape(U" ", false).front().Glyph;
    while (end > last.FirstGlyph && _glyphs[end - 1].Glyph == blank)
        width -= _glyphs[--end].Advance;
    // The dots take the number of the first letter they hide, which has to be read before the
    // glyphs are cut. EndLetter stays, so LineX spreads the hidden letters of this line over the
    // dots.
    const std::uint32_t letter = end < _glyphs.size() ? _glyphs[end].Letter : _letters;
    _glyphs.resize(end);
    _glyphs.push_back({dots.Glyph, letter, style, dotsWidth});
    last.EndGlyph = end + 1;
    last.Width = width + dotsWidth;
}

void LaidOutText::Place(const TextSettings& settings) {
    float width = 0.0f;
    float height = 0.0f;
    for (TextLine& line : _lines) {
        line.Width *= _size;
        line.Height *= _size;
        line.Size *= _size;
        width = std::max(width, line.Width);
        height += line.Height;
    }
    _box = {settings.Box.X > 0.0f ? settings.Box.X : width, settings.Box.Y > 0.0f ? settings.Box.Y : height};
    // The free space is negative for a line wider than the box: it then sticks out on both sides
    // when centred, and on the left when aligned right.
    const auto alongX = [&](float free) {
        return settings.Align == TextAlign::Left ? 0.0f : settings.Align == TextAlign::Center ? free * 0.5f : free;
    };
    // The top edge of the first line, with y pointing up. A text 100 high in a box of 200 begins
    // at 200, 150 or 100 for Top, Middle and Bottom.
    float y = settings.Anchor == TextAnchor::Top      ? _box.Y
              : settings.Anchor == TextAnchor::Middle ? (_box.Y + height) * 0.5f
                                                      : height;
    _bounds = {alongX(_box.X - width), y - height, width, height};
    for (TextLine& line : _lines) {
        line.Left = alongX(_box.X - line.Width);
        y -= line.Height;
        line.Bottom = y;
        // Capitals and digits stand in the middle of their line: that is where the eye looks for it.
        line.Baseline = y + (line.Height - line.Size * Font::CapitalHeight) * 0.5f;
        float x = line.Left;
        for (std::uint32_t i = line.FirstGlyph; i < line.EndGlyph; ++i) {
            PlacedGlyph& glyph = _glyphs[i];
            glyph.Advance *= _size;
            // Pen held the offset from shaping and becomes a position in the box here.
            glyph.Pen = {x + glyph.Pen.X * _size, line.Baseline + glyph.Pen.Y * _size};
            x += glyph.Advance;
        }
    }
}

float LaidOutText::LineX(const TextLine& line, std::uint32_t letter) const {
    float x = line.Left;
    for (std::uint32_t i = line.FirstGlyph; i < line.EndGlyph; ++i) {
        const PlacedGlyph& glyph = _glyphs[i];
        if (glyph.Letter >= letter) return x;
        // One glyph can show several letters.
        const std::uint32_t next = i + 1 < line.EndGlyph ? _glyphs[i + 1].Letter : line.EndLetter;
        // The letters of one glyph share its width evenly. If it shows letters 3 to 5, letter 4
        // stands a third of the way in.
        if (letter < next) return x + glyph.Advance * float(letter - glyph.Letter) / float(next - glyph.Letter);
        x += glyph.Advance;
    }
    return x;
}

Rect LaidOutText::CaretAt(int letter) const {
    const std::uint32_t wanted = std::uint32_t(std::clamp(letter, 0, int(_letters)));
    const TextLine* line = &_lines.front();
    // The last line that begins at or before the letter wins, so at a wrap the caret stands at the
    // start of the new line.
    for (const TextLine& other : _lines)
        if (other.FirstLetter <= wanted) line = &other;
    const float height = line->Size * 1.1f;
    const float middle = line->Baseline + line->Size * Font::CapitalHeight * 0.5f;
    return {LineX(*line, wanted), middle - height * 0.5f, 0.0f, height};
}

int LaidOutText::LetterAt(Vector2 position) const {
    const TextLine* line = &_lines.front();
    // Lines run downwards, and the last one whose top edge is above the position wins. Above the
    // text that leaves the first line, below it the last.
    for (const TextLine& other : _lines)
        if (position.Y < other.Bottom + other.Height) line = &other;
    std::uint32_t nearest = line->FirstLetter;
    float distance = 1e30f;
    // EndLetter is included, so that a position behind the last letter can be reached. Of two
    // equally near letters the earlier one stays.
    for (std::uint32_t letter = line->FirstLetter; letter <= line->EndLetter; ++letter) {
        const float away = std::fabs(LineX(*line, letter) - position.X);
        if (away >= distance) continue;
        distance = away;
        nearest = letter;
    }
    return int(nearest);
}

TextLayoutPtr LayOutText(std::string_view text, const TextSettings& settings) {
    return std::make_shared<LaidOutText>(text, settings);
}

}
