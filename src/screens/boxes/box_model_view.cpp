/*
 * Dresses a box model in the material and backdrop colour of its kind, both picked by one index.
 */
#include "screens/boxes/box_model_view.h"

#include <algorithm>

#include "model/box.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxModelView)

using Models::BoxType;

void BoxModelView::Render(BoxType type) {
    // Kinds above Hunt are clamped to its entry, while Festival takes the last: index 4 in a list
    // of five.
    const std::size_t index =
        type == BoxType::Festival ? _materials->size() - 1 : std::size_t(std::min(type, BoxType::Hunt));
    const std::shared_ptr<Engine::Material> material = Engine::Material::Load(_materials->at(index));
    for (Engine::MeshRenderer* part : _parts)
        part->SetSharedMaterial(material);
    if (!_backdrop) return;
    Engine::Color color;
    Engine::Detail::ParseValue(_backdropColors->at(index), color);
    _backdrop->SetColor(color);
}

}
