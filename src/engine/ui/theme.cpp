#include "engine/ui/theme.h"

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/task.h"
#include "engine/core/xml_file.h"
#include "engine/scene/fields.h"
#include "engine/scene/world.h"

namespace Engine {

// <theme>
//   <color name="ink" value="#1F2A50"/>            a value may name what stands above it
//   <length name="gap" value="32"/>
//   <style name="title" weight="ExtraBold" size="84" color="white" outline="6" outlineColor="ink"/>
//   <icon sprite="icons/soft"/>                    the ones that <sprite=0>, <sprite=1>… put into texts
// </theme>
struct ThemeReader {
    XmlFile File;
    Theme& Read;

    template <class T>
    void Take(const pugi::xml_node& node, const char* name, T& value) const {
        const pugi::xml_attribute attribute = node.attribute(name);
        if (!attribute) return;
        const std::string_view text = attribute.value();
        try {
            Detail::ParseValue(text, value);
        } catch (const Error& error) {
            File.Fail(node, error.Message());
        }
    }

    void ReadStyle(const pugi::xml_node& node, TextStyle style) {
        style.Name = node.attribute("name").value();
        Take(node, "weight", style.Weight);
        Take(node, "size", style.Size);
        Take(node, "color", style.Color);
        Take(node, "lineHeight", style.LineHeight);
        Take(node, "letterSpacing", style.LetterSpacing);
        Take(node, "isUpper", style.IsUpperCase);
        Take(node, "hasEvenDigits", style.HasEvenDigits);
        Take(node, "outline", style.Outline);
        Take(node, "outlineColor", style.OutlineColor);
        Take(node, "shadowColor", style.ShadowColor);
        Take(node, "shadowOffset", style.ShadowOffset);
        Take(node, "shadowSoftness", style.ShadowSoftness);
        Read._styles.push_back(std::move(style));
    }

    void ReadAll() {
        std::vector<std::string> icons;
        for (const pugi::xml_node node : File.Top().children()) {
            const std::string_view kind = node.name();
            if (node.type() != pugi::node_element) continue;
            if (kind == "color") {
                Color value;
                Take(node, "value", value);
                Read._colors.push_back({node.attribute("name").value(), value});
            } else if (kind == "length") {
                float value = 0.0f;
                Take(node, "value", value);
                Read._lengths.push_back({node.attribute("name").value(), value});
            } else if (kind == "style") {
                const std::string_view base = node.attribute("like").value();
                const auto found =
                    std::ranges::find_if(Read._styles, [base](const TextStyle& style) { return style.Name == base; });
                if (!base.empty() && found == Read._styles.end())
                    File.Fail(node, "There is no style \"" + std::string(base) + "\" above this one.");
                ReadStyle(node, base.empty() ? TextStyle() : *found);
            } else if (kind == "icon") {
                icons.emplace_back(node.attribute("sprite").value());
            } else {
                File.Fail(node, "A theme knows color, length, style and icon, but no " + std::string(kind) + ".");
            }
        }
        std::vector<std::pair<std::string, Color>> colors;
        for (const Theme::NamedColor& color : Read._colors)
            colors.emplace_back(color.Name, color.Value);
        SetTextColors(std::move(colors));
        SetTextSprites(std::move(icons));
    }
};

namespace {

const Theme* halfRead = nullptr;  // while it is read

template <class T>
auto* FindByName(const std::vector<T>& all, std::string_view name) {
    const auto found = std::ranges::find_if(all, [name](const T& one) { return one.Name == name; });
    return found == all.end() ? nullptr : &*found;
}

template <class T>
const T& GetByName(const std::vector<T>& all, std::string_view name, const char* kind) {
    if (const T* found = FindByName(all, name)) return *found;
    throw ArgumentException("The theme has no " + std::string(kind) + " \"" + std::string(name) + "\".");
}

const Theme& Known() {
    return halfRead ? *halfRead : Theme::Current();
}

[[maybe_unused]] const bool areNamesKnown = [] {
    Detail::ColorByName = [](std::string_view name, Color& color) {
        const auto* found = FindByName(Known().Colors(), name);
        if (found) color = found->Value;
        return found != nullptr;
    };
    Detail::NumberByName = [](std::string_view name, float& number) {
        const auto* found = FindByName(Known().Lengths(), name);
        if (found) number = found->Value;
        return found != nullptr;
    };
    return true;
}();

}

const Theme& Theme::Current() {
    // Styles are pointed to, so what was read stays.
    static std::vector<std::pair<std::filesystem::path, std::unique_ptr<Theme>>> themes;
    const std::filesystem::path& assets = World::Current().Settings().Assets;
    for (const auto& [folder, theme] : themes)
        if (folder == assets) return *theme;
    auto theme = std::make_unique<Theme>();
    halfRead = theme.get();
    const ScopeGuard done([] { halfRead = nullptr; });
    // A folder without a theme knows no names.
    if (const std::filesystem::path file = assets / "theme.xml"; std::filesystem::exists(file))
        ThemeReader{{"theme.xml", ReadFile(file)}, *theme}.ReadAll();
    return *themes.emplace_back(assets, std::move(theme)).second;
}

Color Theme::Color(std::string_view name) {
    return GetByName(Current()._colors, name, "color").Value;
}
float Theme::Length(std::string_view name) {
    return GetByName(Current()._lengths, name, "length").Value;
}
const TextStyle& Theme::Style(std::string_view name) {
    return GetByName(Current()._styles, name, "text style");
}

void ParseValue(std::string_view text, TextStylePtr& style) {
    style = &Theme::Style(text);
}

}
