#include "engine/ui/widget_page.h"

#include "engine/core/text.h"

namespace Engine {

BEHAVIOUR(WidgetPage)

void WidgetPage::OnWake() {
    for (const Theme::NamedColor& color : Theme::Current().Colors()) {
        const Ref<Image> swatch = _color.Copy(_colors.Get());
        swatch->SetColor(color.Value);
        Text& name = *swatch->Object().Find<Text>();
        name.SetText(color.Name);
        const float light = color.Value.R * 0.3f + color.Value.G * 0.59f + color.Value.B * 0.11f;
        name.SetColor(Theme::Color(light > 0.6f ? "ink" : "white"));
    }
    for (const TextStyle& style : Theme::Current().Styles()) {
        const Ref<Text> line = _style.Copy(_styles.Get());
        line->SetStyle(style.Name);
        line->SetText(style.Name + " 0123 Жар");
    }
    for (const std::string& name : Sprites::AllNames()) {
        const std::size_t folder = name.rfind('/');
        SceneObject& place = name.starts_with("icons/") ? *_icons : name.starts_with("signs/") ? *_signs : *_sprites;
        const Ref<SceneObject> picture = _picture.Copy(&place);
        picture->Find<Image>()->SetSprite(name);
        picture->Find<Text>()->SetText(Replace(name.substr(folder == std::string::npos ? 0 : folder + 1), "_", " "));
    }
}

}
