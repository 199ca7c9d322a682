#include "engine/ui/text.h"

#include "engine/draw/draw_list.h"
#include "engine/scene/world.h"

namespace Engine {

BEHAVIOUR(Text)

namespace {
// A text without a colour of its own takes that of its style when it wakes.
constexpr Color NoColor{-1.0f, -1.0f, -1.0f, 1.0f};

Text::Dictionary theDictionary;
}

void Text::SetDictionary(Dictionary dictionary) {
    theDictionary = std::move(dictionary);
    if (!World::Exists()) return;
    for (Text* text : FindEverywhere<Text>(true)) {
        if (text->_words->empty()) continue;
        text->_found.clear();
        text->OnValueChanged();
    }
}

Text::Text() : Graphic(false) {
    _color = NoColor;
}

const TextStyle& Text::Style() const {
    return _style.Get() ? *_style.Get() : Theme::Style("body");
}

void Text::SetStyle(std::string_view name) {
    _style = &Theme::Style(name);
    _color = Style().Color.WithAlpha(Alpha());
}

const std::string& Text::Content() const {
    if (_words->empty()) return _text;
    if (_found.empty() && theDictionary) _found = theDictionary(_words.Get());
    return _found;
}

void Text::SetText(std::string text) {
    if (!_words->empty()) _words = std::string();
    if (text != _text.Get()) _text = std::move(text);
}

void Text::SetGradient(Engine::Color topLeft, Engine::Color topRight, Engine::Color bottomLeft,
                       Engine::Color bottomRight) {
    _topLeft = topLeft;
    _topRight = topRight;
    _bottomLeft = bottomLeft;
    _bottomRight = bottomRight;
}

void Text::OnWake() {
    if (_color->R < 0.0f) _color = Style().Color.WithAlpha(Style().Color.A * Alpha());
    _isWoken = true;
}

// Colours are tweened in every frame: they must not cost a new layout.
void Text::OnValueChanged() {
    Graphic::OnValueChanged();
    if (!_isWoken) {
        // Layouts may have measured it already.
        _settings.reset();
        _layout = nullptr;
        _preferredFor = -1.0f;
        return;
    }
    const TextSettings settings = MakeSettings();
    if (settings == Settings() && Content() == _measured) return;
    _settings = settings;
    _measured = Content();
    _layout = nullptr;
    _preferredFor = -1.0f;
    AskForLayout();
}

const TextSettings& Text::Settings() const {
    if (!_settings) _settings = MakeSettings();
    return *_settings;
}

TextSettings Text::MakeSettings() const {
    const TextStyle& style = Style();
    TextSettings settings;
    settings.Weight = style.Weight;
    settings.Size = FontSize();
    if (_fits) {
        if (_maxFontSize > 0.0f) settings.Size = _maxFontSize;
        settings.SmallestSize = std::min(_minFontSize.Get(), settings.Size);
    }
    settings.Wraps = _wraps;
    settings.Align = _align;
    settings.Anchor = _vertical;
    settings.Overflow = _overflow;
    settings.LineHeight = style.LineHeight;
    settings.LetterSpacing = style.LetterSpacing;
    settings.WordSpacing = style.Outline * 2.0f / style.Size;  // the outlines of two words lie in a blank
    settings.IsLiteral = _isLiteral;
    settings.IsUpperCase = style.IsUpperCase || _isUpper;
    settings.HasEvenDigits = style.HasEvenDigits;
    return settings;
}

const TextLayoutPtr& Text::Layout() const {
    const Vector2 box = Object().Size();
    if (!_layout || !(box == _layoutBox)) {
        TextSettings settings = Settings();
        settings.Box = {std::max(box.X, 1.0f), std::max(box.Y, 1.0f)};
        _layout = LayOutText(Content(), settings);
        _layoutBox = box;
    }
    return _layout;
}

Vector2 Text::PreferredSize(float width) const {
    if (_preferredFor != width) {
        TextSettings settings = Settings();
        settings.SmallestSize = 0.0f;
        settings.Overflow = TextOverflow::Show;
        settings.Box = {width, 0.0f};
        const Engine::Rect bounds = LayOutText(Content(), settings)->Bounds();
        // Rounded up, so that the text doesn't wrap in a box of exactly its own width.
        _preferred = {std::ceil(bounds.Width), std::ceil(bounds.Height)};
        _preferredFor = width;
    }
    return _preferred;
}

void Text::Draw(DrawList& list, const Engine::Rect& rect) {
    if (Content().empty()) return;
    const TextStyle& style = Style();
    TextLook look;
    look.Colors = {Color() * _bottomLeft.Get(), Color() * _bottomRight.Get(), Color() * _topLeft.Get(),
                   Color() * _topRight.Get()};
    const float scale = Layout()->FontSize() / style.Size;
    look.OutlineWidth = style.Outline * scale;
    look.OutlineColor = style.OutlineColor.WithAlpha(style.OutlineColor.A * Alpha());
    look.ShadowColor = style.ShadowColor.WithAlpha(style.ShadowColor.A * Alpha());
    look.ShadowOffset = style.ShadowOffset * scale;
    look.ShadowSoftness = style.ShadowSoftness * scale;
    list.AddText(Layout(), rect.Min(), look);
}

}
