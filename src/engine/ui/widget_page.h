#pragma once

#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace Engine {

// The page that shows what screens are made of: every colour, text style and picture that the theme and the sprites
// have, beside the widgets of its template.
class WidgetPage : public Behaviour {
protected:
    void OnWake() override;

private:
    FIELD(SceneObject, _colors);
    FIELD(SceneObject, _styles);
    FIELD(SceneObject, _icons);
    FIELD(SceneObject, _signs);
    FIELD(SceneObject, _sprites);
    TEMPLATE_FIELD(Image, _color);          // with a text for its name
    TEMPLATE_FIELD(Image, _style);          // with a text
    TEMPLATE_FIELD(SceneObject, _picture);  // with an image and a text
};

}
