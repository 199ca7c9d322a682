#pragma once

#include <memory>

#include "engine/draw/device.h"
#include "engine/stage/mesh.h"

// What the stage's own files know of meshes on the graphics card.
namespace Engine {

// One copy of a mesh in a picture. The first three rows of its place, one after another.
struct Instance {
    float Rows[12];
    std::uint32_t Tint;
};

struct GpuMesh {
    GpuMesh();
    MeshBuffer Buffer;
    std::uint32_t Version = 0;
    // With normals that are shared by all faces of a corner: made when an outline is drawn.
    std::unique_ptr<MeshBuffer> Hull;
    std::uint32_t HullVersion = 0;
};

struct MeshAccess {
    static MeshBuffer& Buffer(const Mesh& mesh);
    static MeshBuffer& Hull(const Mesh& mesh);
};

}
