#pragma once

#include <functional>
#include <optional>

#include "engine/draw/text_layout.h"
#include "engine/ui/graphic.h"
#include "engine/ui/theme.h"

namespace Engine {

// Understands the tags of engine/draw/text_layout.h, unless it is literal. What it always says stands in the template,
// by its key in the game's texts: <Text words="tap_to_continue"/>.
class Text : public Graphic {
public:
    // Gives the words behind a key. A Text that is there before it takes its words as soon as it comes.
    using Dictionary = std::function<std::string(std::string_view key)>;
    static void SetDictionary(Dictionary dictionary);

    Text();

    const std::string& Content() const;
    void SetText(std::string text);  // in place of the words; costs nothing when it is the same
    // Shows every letter as it stands: for what players typed.
    void SetLiteral(bool isLiteral) { _isLiteral = isLiteral; }
    const TextStyle& Style() const;
    void SetStyle(std::string_view name);  // with its colour
    float FontSize() const { return _fontSize > 0.0f ? _fontSize : Style().Size; }
    // Of a text that fits itself into its rectangle.
    void SetMaxFontSize(float size) { _maxFontSize = size; }
    // They multiply the colour.
    void SetGradient(Engine::Color topLeft, Engine::Color topRight, Engine::Color bottomLeft,
                     Engine::Color bottomRight);
    // As it lies in the rectangle now.
    const TextLayoutPtr& Layout() const;

    Vector2 PreferredSize(float width) const override;

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;
    void OnWake() override;
    void OnValueChanged() override;

private:
    TextSettings MakeSettings() const;
    const TextSettings& Settings() const;

    VALUE(std::string, _text);
    VALUE(std::string, _words);     // the key of what it says
    VALUE(TextStylePtr, _style);    // of the theme; "body" without one
    VALUE(float, _fontSize, 0.0f);  // 0: the style's
    VALUE(bool, _fits, false);      // shrinks until it fits its rectangle
    VALUE(float, _minFontSize, 18.0f);
    VALUE(float, _maxFontSize, 0.0f);  // 0: the font size
    VALUE(TextAlign, _align, TextAlign::Center);
    VALUE(TextAnchor, _vertical, TextAnchor::Middle);
    VALUE(TextOverflow, _overflow, TextOverflow::Show);
    VALUE(bool, _wraps, true);
    VALUE(bool, _isUpper, false);  // shown in upper case
    VALUE(bool, _isLiteral, false);
    VALUE(Engine::Color, _topLeft);
    VALUE(Engine::Color, _topRight);
    VALUE(Engine::Color, _bottomLeft);
    VALUE(Engine::Color, _bottomRight);

    bool _isWoken = false;
    mutable std::string _found;                     // behind the key
    std::string _measured;                          // the text that was last laid out
    mutable std::optional<TextSettings> _settings;  // without a box
    mutable TextLayoutPtr _layout;
    mutable Vector2 _layoutBox;
    mutable Vector2 _preferred;
    mutable float _preferredFor = -1.0f;  // the width that it was worked out for; negative: none
};

}
