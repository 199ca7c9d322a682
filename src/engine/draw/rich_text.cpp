#include <algorithm>
#include <map>

#include "engine/core/text.h"
#include "engine/draw/text_lines.h"

namespace Engine {

namespace {

std::vector<std::string>& SpriteNames() {
    static std::vector<std::string> names;
    return names;
}

std::map<std::string, Color, std::less<>>& NamedColors() {
    static std::map<std::string, Color, std::less<>> colors{
        {"black", Color::Hex(0x000000FF)},  {"white", Color::Hex(0xFFFFFFFF)},   {"red", Color::Hex(0xFF0000FF)},
        {"green", Color::Hex(0x008000FF)},  {"blue", Color::Hex(0x0000FFFF)},    {"yellow", Color::Hex(0xFFFF00FF)},
        {"cyan", Color::Hex(0x00FFFFFF)},   {"magenta", Color::Hex(0xFF00FFFF)}, {"orange", Color::Hex(0xFFA500FF)},
        {"purple", Color::Hex(0x800080FF)}, {"lime", Color::Hex(0x00FF00FF)},    {"grey", Color::Hex(0x808080FF)},
        {"gray", Color::Hex(0x808080FF)},   {"brown", Color::Hex(0xA52A2AFF)},   {"lightblue", Color::Hex(0xADD8E6FF)},
        {"silver", Color::Hex(0xC0C0C0FF)}, {"navy", Color::Hex(0x000080FF)},    {"teal", Color::Hex(0x008080FF)},
    };
    return colors;
}

std::optional<Color> ReadColor(std::string_view text) {
    if (!text.starts_with('#')) {
        const auto found = NamedColors().find(ToLower(text));
        return found == NamedColors().end() ? std::nullopt : std::optional(found->second);
    }
    std::uint32_t value = 0;
    for (const char letter : text.substr(1)) {
        const int digit = letter >= '0' && letter <= '9'   ? letter - '0'
                          : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10
                          : letter >= 'A' && letter <= 'F' ? letter - 'A' + 10
                                                           : -1;
        if (digit < 0) return std::nullopt;
        value = value << 4 | std::uint32_t(digit);
    }
    const auto widen = [](std::uint32_t digits, int count) {
        std::uint32_t wide = 0;
        for (int i = count - 1; i >= 0; --i)
            wide = wide << 8 | ((digits >> (i * 4)) & 15) * 17;
        return wide;
    };
    switch (text.size()) {
        case 4:
            return Color::Hex(widen(value, 3) << 8 | 255);
        case 5:
            return Color::Hex(widen(value, 4));
        case 7:
            return Color::Hex(value << 8 | 255);
        case 9:
            return Color::Hex(value);
        default:
            return std::nullopt;
    }
}

class Reader {
public:
    Reader(std::string_view text, const TextSettings& settings) : _rest(text), _settings(settings) {
        if (settings.IsUpperCase) _upperCase = 1;
    }

    StyledText Read() {
        while (!_rest.empty()) {
            const std::size_t open = _settings.IsLiteral ? std::string_view::npos : _rest.find('<');
            Add(_rest.substr(0, open));
            if (open == std::string_view::npos) break;
            _rest.remove_prefix(open);
            const std::size_t close = _rest.find('>');
            if (close != std::string_view::npos && TakeTag(_rest.substr(1, close - 1))) {
                _rest.remove_prefix(close + 1);
            } else {
                Add("<");
                _rest.remove_prefix(1);
            }
        }
        return std::move(_result);
    }

private:
    // Closing tags end the innermost one of their own kind, whatever else was opened in between.
    bool TakeTag(std::string_view tag) {
        const std::size_t equals = tag.find('=');
        const std::string name = ToLower(Trim(tag.substr(0, equals)));
        std::string_view value = equals == std::string_view::npos ? "" : Trim(tag.substr(equals + 1));
        if (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front())
            value = Trim(value.substr(1, value.size() - 2));
        const auto leave = [](auto& stack) {
            if (!stack.empty()) stack.pop_back();
            return true;
        };
        if (name == "b") return ++_bold;
        if (name == "/b") return _bold = std::max(_bold - 1, 0), true;
        if (name == "uppercase") return ++_upperCase;
        if (name == "/uppercase") return _upperCase = std::max(_upperCase - 1, _settings.IsUpperCase ? 1 : 0), true;
        if (name == "br") return Add("\n"), true;
        if (name == "/size") return leave(_scales);
        if (name == "/color") return leave(_colors);
        if (equals == std::string_view::npos) return false;
        if (name == "size") return TakeSize(value);
        if (name == "color") {
            const std::optional<Color> color = ReadColor(value);
            _colors.push_back(color ? color : _colors.empty() ? std::nullopt : _colors.back());
            return true;
        }
        return name == "sprite" && TakeSprite(value);
    }

    bool TakeSize(std::string_view value) {
        const bool isShare = value.ends_with('%');
        if (isShare) value.remove_suffix(1);
        const std::optional<double> number = ParseNumber(value);
        if (!number) return false;
        const float before = _scales.empty() ? 1.0f : _scales.back();
        const float scale = float(*number) / (isShare ? 100.0f : std::max(_settings.Size, 1.0f));
        _scales.push_back(scale > 0.0f && scale < 100.0f ? scale : before);
        return true;
    }

    bool TakeSprite(std::string_view value) {
        const std::optional<std::int64_t> index = ParseInteger(value);
        if (!index) return false;
        if (*index < 0 || *index >= std::int64_t(SpriteNames().size())) return true;
        TextRunStyle style = Style();
        style.Sprite = Sprites::Load(SpriteNames()[std::size_t(*index)]);
        if (style.Sprite) AddLetters(U"\uFFFC", std::move(style));
        return true;
    }

    TextRunStyle Style() const {
        TextRunStyle style;
        style.Weight = _settings.Weight;
        if (_bold > 0)
            style.Weight = _settings.Weight < FontWeight::SemiBold ? FontWeight::Bold : FontWeight::ExtraBold;
        if (!_scales.empty()) style.Scale = _scales.back();
        if (!_colors.empty()) style.Color = _colors.back();
        return style;
    }

    void Add(std::string_view text) {
        if (text.empty()) return;
        std::u32string letters = DecodeUtf8(_upperCase > 0 ? ToUpper(text) : std::string(text));
        std::erase_if(letters, [](char32_t letter) { return letter < 32 && letter != '\n' && letter != '\t'; });
        for (std::size_t tab = letters.find(U'\t'); tab != std::u32string::npos; tab = letters.find(U'\t'))
            letters.replace(tab, 1, U"    ");
        AddLetters(letters, Style());
    }

    void AddLetters(std::u32string_view letters, TextRunStyle style) {
        std::vector<TextRunStyle>& styles = _result.Styles;
        if (styles.empty() || style.Sprite || !(styles.back() == style)) styles.push_back(std::move(style));
        _result.Letters += letters;
        _result.StyleOf.resize(_result.Letters.size(), std::uint16_t(std::min<std::size_t>(styles.size() - 1, 65535)));
    }

    std::string_view _rest;
    const TextSettings& _settings;
    StyledText _result;
    int _bold = 0;
    int _upperCase = 0;
    std::vector<float> _scales;
    std::vector<std::optional<Color>> _colors;
};

}

StyledText ReadRichText(std::string_view text, const TextSettings& settings) {
    return Reader(text, settings).Read();
}

void SetTextSprites(std::vector<std::string> names) {
    SpriteNames() = std::move(names);
}

void SetTextColors(std::vector<std::pair<std::string, Color>> colors) {
    for (auto& [name, color] : colors)
        NamedColors().insert_or_assign(ToLower(name), color);
}

}
