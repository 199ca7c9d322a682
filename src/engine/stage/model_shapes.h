#pragma once

#include "engine/stage/model_text.h"
#include "engine/stage/solid.h"

namespace Engine::Modelling {

// One element of a model that has a shape of its own, such as <Cylinder radius="1"/>.
struct ShapeElement {
    const XmlFile& File;
    const pugi::xml_node& Node;
    Attributes& Values;
    float Bevel;  // of the edges, where nothing else is written
};

// Fails for an element that isn't one.
Solid ReadShape(const ShapeElement& element);

}
