#pragma once

#include "engine/core/enum.h"
#include "engine/ui/graphic.h"

namespace Engine {

enum class TextAlign { Left, Center, Right };
ENUM_NAMES(TextAlign, Left, Center, Right)
enum class TextVertical { Top, Middle, Bottom };
ENUM_NAMES(TextVertical, Top, Middle, Bottom)

// Understands <b>, <size=N>, <color=…>, <uppercase> and <sprite=N>, unless it is literal.
class Text : public Graphic {
public:
    Text() : Graphic(false) {}

    const std::string& Content() const { return _text; }
    void SetText(std::string text);  // costs nothing when it is the same
    // Shows every letter as it stands: for what players typed.
    void SetLiteral(bool isLiteral) { _isLiteral = isLiteral; }
    void SetStyle(std::string style) { _style = std::move(style); }
    float FontSize() const;
    void SetFontSize(float size) { _fontSize = size; }
    // Of a text that fits itself into its rectangle.
    void SetMaxFontSize(float size) { _maxFontSize = size; }
    // Corners: top left, top right, bottom left, bottom right; they multiply the colour.
    void SetGradient(Engine::Color topLeft, Engine::Color topRight, Engine::Color bottomLeft,
                     Engine::Color bottomRight);

    Vector2 PreferredSize(float width) const override;

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;

private:
    VALUE(std::string, _text);
    VALUE(std::string, _style, "body");  // of the theme: font, size, colour, outline
    VALUE(float, _fontSize, 0.0f);       // 0: the style's
    VALUE(bool, _fits, false);           // shrinks until it fits its rectangle
    VALUE(float, _minFontSize, 18.0f);
    VALUE(float, _maxFontSize, 0.0f);  // 0: the font size
    VALUE(TextAlign, _align, TextAlign::Center);
    VALUE(TextVertical, _vertical, TextVertical::Middle);
    VALUE(bool, _wraps, true);
    VALUE(bool, _isUpper, false);  // shown in upper case
    VALUE(bool, _isLiteral, false);
    VALUE(Engine::Color, _topLeft);
    VALUE(Engine::Color, _topRight);
    VALUE(Engine::Color, _bottomLeft);
    VALUE(Engine::Color, _bottomRight);
};

}
