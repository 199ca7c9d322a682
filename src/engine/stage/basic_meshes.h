#pragma once

#include <memory>
#include <string_view>

#include "engine/stage/mesh.h"
#include "engine/stage/particles.h"

namespace Engine {

// Shapes that need no model file, by the names "basic/cube", "basic/ball", "basic/plate" (flat, looks up), "basic/card"
// (upright, read along +Z), "basic/shadow" (a soft dark spot on the ground, with the material "Shadow") and
// "basic/light" (what a lamp throws on the ground; needs an additive material). One unit large. Null for other names.
std::shared_ptr<const Mesh> LoadBasicMesh(std::string_view name);

const std::shared_ptr<const Mesh>& ParticleMesh(ParticleShape shape);

}
