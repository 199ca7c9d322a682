#pragma once

#include "engine/ui/image.h"
#include "model/event.h"

namespace Tavren::Ui {

// The colours of the preview: one set for ordinary races, one for each kind of event.
class RacePreviewThemeView final : public Engine::Behaviour {
public:
    void Render(std::optional<Models::VisualType> eventType);  // none: an ordinary race

private:
    FIELD(Engine::SceneObject, _defaultBackgroundLayout);
    FIELD(Engine::SceneObject, _eventBackgroundLayout);
    LIST_FIELD(Engine::Image, _lightColoredImages);
    LIST_FIELD(Engine::Image, _darkColoredImages);
    VALUE(Engine::Color, _colorDefaultLight);
    VALUE(Engine::Color, _colorDefaultDark);
    // By kind of event; the last one serves all that come after it.
    VALUE(std::vector<Engine::Color>, _colorsEventLight);
    VALUE(std::vector<Engine::Color>, _colorsEventDark);
};

}
