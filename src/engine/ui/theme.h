#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/text_layout.h"

namespace Engine {

// The look of one kind of text. Lengths are canvas units.
struct TextStyle {
    std::string Name;
    FontWeight Weight = FontWeight::Bold;
    float Size = 48.0f;
    Engine::Color Color;
    float LineHeight = 1.2f;     // in sizes
    float LetterSpacing = 0.0f;  // in sizes
    bool IsUpperCase = false;
    bool HasEvenDigits = false;
    float Outline = 0.0f;
    Engine::Color OutlineColor;
    Engine::Color ShadowColor = Engine::Color::Clear();
    Vector2 ShadowOffset;
    float ShadowSoftness = 0.0f;
};
// A VALUE of this type takes the style's name.
using TextStylePtr = const TextStyle*;
void ParseValue(std::string_view text, TextStylePtr& style);

// The colours, text styles and measures of the whole game, from assets/theme.xml. Templates use their names.
class Theme {
public:
    static const Theme& Current();
    // Raise an argument error for a name that the theme doesn't have.
    static Engine::Color Color(std::string_view name);
    static float Length(std::string_view name);
    static const TextStyle& Style(std::string_view name);

    struct NamedColor {
        std::string Name;
        Engine::Color Value;
    };
    struct NamedLength {
        std::string Name;
        float Value;
    };
    // In the order of the file.
    const std::vector<NamedColor>& Colors() const { return _colors; }
    const std::vector<NamedLength>& Lengths() const { return _lengths; }
    const std::vector<TextStyle>& Styles() const { return _styles; }

private:
    friend struct ThemeReader;
    std::vector<NamedColor> _colors;
    std::vector<NamedLength> _lengths;
    std::vector<TextStyle> _styles;
};

}
