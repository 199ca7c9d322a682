/*
 * Keeps copies of meshes on the graphics card, created on first request and filled again when the
 * mesh's version differs from the one last uploaded. The plain buffer and the hull keep separate
 * versions, so a hull is built only for meshes that ask for one.
 */
#include "engine/stage/gpu_mesh.h"

#include <cstddef>

namespace Engine {

namespace {

VertexLayout Corners() {
    return {sizeof(Vertex),
            {{0, AttributeType::Float, 3, offsetof(Vertex, Position)},
             {1, AttributeType::Float, 3, offsetof(Vertex, Normal)},
             {2, AttributeType::Float, 2, offsetof(Vertex, Uv)},
             {3, AttributeType::UnitByte, 4, offsetof(Vertex, Color)},
             {4, AttributeType::WholeByte, 4, offsetof(Vertex, Paint)}}};
}

VertexLayout Instances() {
    // Each offset skips one row of four floats, 16 bytes. The numbers go on from those of the
    // corners, as both layouts feed the same buffer.
    return {sizeof(Instance),
            {{5, AttributeType::Float, 4, 0},
             {6, AttributeType::Float, 4, 16},
             {7, AttributeType::Float, 4, 32},
             {8, AttributeType::UnitByte, 4, offsetof(Instance, Tint)}}};
}

GpuMesh& Of(std::unique_ptr<GpuMesh>& place) {
    if (!place) place = std::make_unique<GpuMesh>();
    return *place;
}

}

GpuMesh::GpuMesh() : Buffer(Corners(), Instances()) {}

MeshBuffer& MeshAccess::Buffer(const Mesh& mesh) {
    GpuMesh& gpu = Of(mesh._gpu);
    // A new GpuMesh holds version 0, so the first upload relies on the mesh having another number.
    if (gpu.Version != mesh.Version()) {
        gpu.Buffer.SetVertices(std::span<const Vertex>(mesh.Data().Vertices));
        gpu.Buffer.SetIndices(mesh.Data().Indices);
        gpu.Version = mesh.Version();
    }
    return gpu.Buffer;
}

MeshBuffer& MeshAccess::Hull(const Mesh& mesh) {
    GpuMesh& gpu = Of(mesh._gpu);
    if (!gpu.Hull || gpu.HullVersion != mesh.Version()) {
        // A copy, so that the mesh keeps its own normals.
        MeshData round = mesh.Data();
        round.RecalculateNormals();
        if (!gpu.Hull) gpu.Hull = std::make_unique<MeshBuffer>(Corners(), Instances());
        gpu.Hull->SetVertices(std::span<const Vertex>(round.Vertices));
        gpu.Hull->SetIndices(round.Indices);
        gpu.HullVersion = mesh.Version();
    }
    return *gpu.Hull;
}

}
