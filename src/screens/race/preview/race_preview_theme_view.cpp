/*
 * Switches the backgrounds and tints two groups of images to suit an ordinary race or a kind of
 * event.
 */
#include "screens/race/preview/race_preview_theme_view.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePreviewThemeView)

void RacePreviewThemeView::Render(std::optional<Models::VisualType> eventType) {
    // With three event colours, type 1 takes index 1 and type 5 is held to index 2. Each event
    // list needs at least one colour.
    const auto colorOf = [&](const std::vector<Engine::Color>& eventColors, Engine::Color color) {
        return eventType ? eventColors.at(std::min(std::size_t(*eventType), eventColors.size() - 1)) : color;
    };
    _defaultBackgroundLayout->SetActive(!eventType);
    _eventBackgroundLayout->SetActive(eventType.has_value());
    for (Engine::Image* image : _lightColoredImages)
        image->SetColor(colorOf(_colorsEventLight, _colorDefaultLight));
    for (Engine::Image* image : _darkColoredImages)
        image->SetColor(colorOf(_colorsEventDark, _colorDefaultDark));
}

}
