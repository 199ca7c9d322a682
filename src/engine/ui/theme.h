#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

// The look of one kind of text.
struct TextStyle {
    std::string Name;
    std::string Font;  // weight of the game's font: Regular, SemiBold, Bold, ExtraBold
    float Size = 48.0f;
    Engine::Color Color;
    float LineHeight = 1.2f;     // of the size
    float LetterSpacing = 0.0f;  // of the size
    Engine::Color OutlineColor;
    float Outline = 0.0f;  // canvas units
    Engine::Color ShadowColor;
    Vector2 Shadow;  // offset in canvas units
    bool IsUpper = false;
};

// The colours, text styles and measures of the whole game, from assets/theme.xml. Templates use their names.
class Theme {
public:
    static const Theme& Current();
    // Raises an argument error for a name that the theme doesn't have.
    static Engine::Color Color(std::string_view name);
    static float Number(std::string_view name);
    static const TextStyle& Style(std::string_view name);

    struct NamedColor {
        std::string Name;
        Engine::Color Value;
    };
    const std::vector<NamedColor>& Colors() const { return _colors; }  // in the order of the file
    const std::vector<TextStyle>& Styles() const { return _styles; }
    // The sprites that <sprite=N> means.
    const std::vector<std::string>& InlineSprites() const { return _inlineSprites; }

private:
    struct NamedNumber {
        std::string Name;
        float Value;
    };
    std::vector<NamedColor> _colors;
    std::vector<NamedNumber> _numbers;
    std::vector<TextStyle> _styles;
    std::vector<std::string> _inlineSprites;
    friend struct ThemeReader;
};

}
