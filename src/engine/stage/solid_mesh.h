#pragma once

#include <string>

#include "engine/stage/mesh.h"
#include "engine/stage/solid.h"

namespace Engine::Modelling {

// Triangles with normals, a part for each material.
MeshData ToMesh(std::span<const Solid> solids, std::span<const std::string> materials);
// Works out how much sky each corner sees, by a coarse grid over everything that stands around it.
void ShadeCorners(std::span<MeshData*> meshes, std::span<const Matrix4> places, bool hasGround);

}
