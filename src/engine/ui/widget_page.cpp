/*
 * Fills a page with samples when it wakes: a swatch for each colour of the current theme, a line
 * for each text style and a picture for each sprite name, all copied from templates, with
 * contrasting colours picked by brightness.
 */
#include "engine/ui/widget_page.h"

#include "engine/core/text.h"

namespace Engine {

BEHAVIOUR(WidgetPage)

namespace {
// The weights add up to 1: pure green gives 0.59 and counts as dark, yellow gives 0.89 and counts
// as light.
bool IsLight(const Color& color) {
    return color.R * 0.3f + color.G * 0.59f + color.B * 0.11f > 0.6f;
}
}

void WidgetPage::OnWake() {
    for (const Theme::NamedColor& color : Theme::Current().Colors()) {
        const Ref<Image> swatch = _color.Copy(_colors.Get());
        swatch->SetColor(color.Value);
        Text& name = *swatch->Object().Find<Text>();
        name.SetText(color.Name);
        name.SetColor(Theme::Color(IsLight(color.Value) ? "ink" : "white"));
    }
    for (const TextStyle& style : Theme::Current().Styles()) {
        const Ref<Image> line = _style.Copy(_styles.Get());
        Text& sample = *line->Object().Find<Text>();
        sample.SetStyle(style.Name);
        sample.SetText(style.Name + " 0123 Жар");
        line->SetColor(Theme::Color(IsLight(style.Color) ? "blue" : "row"));
    }
    for (const std::string& name : Sprites::AllNames()) {
        const std::size_t folder = name.rfind('/');
        SceneObject& place = name.starts_with("icons/") ? *_icons : name.starts_with("signs/") ? *_signs : *_sprites;
        const Ref<SceneObject> picture = _picture.Copy(&place);
        picture->Find<Image>()->SetSprite(name);
        // "icons/big_coin" is shown as "big coin"; a name without a folder is taken from its first
        // letter.
        picture->Find<Text>()->SetText(Replace(name.substr(folder == std::string::npos ? 0 : folder + 1), "_", " "));
    }
}

}
