#pragma once

#include "engine/stage/mesh_renderer.h"
#include "engine/stage/particles.h"
#include "engine/ui/image.h"
#include "model/forward.h"

namespace Tavren::Models {
enum class BoxType;
}

namespace Tavren::Ui {

// A box in three dimensions. Each kind has colours of its own, for the box and for what is around it.
class BoxModelView final : public Engine::Behaviour {
public:
    void Render(Models::BoxType type);

private:
    using Names = std::vector<std::string>;

    // In the order of the kinds; all of the hunt share one, and a festival's has the last.
    VALUE(Names, _materials);
    VALUE(Names, _backdropColors);
    LIST_FIELD(Engine::MeshRenderer, _parts);
    OPTIONAL_FIELD(Engine::Image, _backdrop);
};

}
