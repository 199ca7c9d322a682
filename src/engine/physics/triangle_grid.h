#pragma once

#include <optional>
#include <vector>

#include "engine/physics/collider_shape.h"
#include "engine/stage/mesh.h"

// Inside of the physics folder only.
namespace Engine {

// Finds the triangles at a place of a mesh that lies, like roads and ground, mostly flat: a grid of cells seen from
// above, each with the triangles that reach into it.
class TriangleGrid {
public:
    // Both must stay as they are.
    TriangleGrid(const std::vector<Vector3>& points, const std::vector<int>& indices);

    std::array<Vector3, 3> Corners(int triangle) const {
        const int* corner = &_indices[std::size_t(3 * triangle)];
        return {_points[std::size_t(corner[0])], _points[std::size_t(corner[1])], _points[std::size_t(corner[2])]};
    }
    // Calls see(triangle) once for each one whose box meets this one.
    template <class See>
    void Visit(const Bounds& box, See&& see) const;
    // Whether a search between them sees few cells.
    bool AreNear(Vector3 a, Vector3 b) const;
    // The nearest triangle on the way, from both sides.
    std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const;

private:
    struct Cell {
        int X;
        int Z;
    };
    Cell CellAt(Vector3 point) const {
        return {std::clamp(int((point.X - _low.X) * _cellsPerUnit), 0, _width - 1),
                std::clamp(int((point.Z - _low.Z) * _cellsPerUnit), 0, _depth - 1)};
    }
    template <class Act>
    void ForEachCell(const Bounds& box, Act&& act) const;

    const std::vector<Vector3>& _points;
    const std::vector<int>& _indices;
    std::vector<Bounds> _boxes;  // by triangle
    std::vector<int> _starts;    // where each cell's entries begin, and the end of the last
    std::vector<int> _entries;   // triangles
    Vector3 _low;
    float _cellsPerUnit = 1.0f;
    int _width = 1;
    int _depth = 1;
};

template <class See>
void TriangleGrid::Visit(const Bounds& box, See&& see) const {
    const Cell from = CellAt(box.Min);
    const Cell to = CellAt(box.Max);
    for (int z = from.Z; z <= to.Z; ++z)
        for (int x = from.X; x <= to.X; ++x) {
            const std::size_t cell = std::size_t(z * _width + x);
            for (int i = _starts[cell]; i < _starts[cell + 1]; ++i) {
                const int triangle = _entries[std::size_t(i)];
                const Bounds& own = _boxes[std::size_t(triangle)];
                if (own.Min.Y > box.Max.Y || own.Max.Y < box.Min.Y || own.Min.X > box.Max.X || own.Max.X < box.Min.X ||
                    own.Min.Z > box.Max.Z || own.Max.Z < box.Min.Z)
                    continue;
                // One that lies in several of these cells counts in the first.
                const Cell first = CellAt(own.Min);
                if (x == std::max(from.X, first.X) && z == std::max(from.Z, first.Z)) see(triangle);
            }
        }
}

}
