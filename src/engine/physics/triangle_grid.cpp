/*
 * Sorts the triangles of a mesh into square cells seen from above, so that a query tests only the
 * triangles near it. The constructor boxes each triangle, picks a cell size and packs the cells'
 * lists into two flat arrays, _starts and _entries. Raycast passes the box of its path to Visit,
 * which reads those arrays and hands back candidates for the exact test. Queries change nothing,
 * but they read the caller's points and indices through references, so both vectors must outlive
 * the grid.
 */
#include "engine/physics/triangle_grid.h"

namespace Engine {

namespace {
constexpr float MostCells = 1 << 18;
constexpr int NearCells = 16;  // along one side
}

TriangleGrid::TriangleGrid(const std::vector<Vector3>& points, const std::vector<int>& indices)
    : _points(points), _indices(indices) {
    Bounds whole;
    float sides = 0.0f;
    for (int triangle = 0; triangle < int(indices.size() / 3); ++triangle) {
        Bounds& box = _boxes.emplace_back();
        for (const Vector3 corner : Corners(triangle))
            box.Add(corner);
        whole.Add(box);
        // Height is left out, because a cell is a column without top or bottom.
        sides += std::max(box.Size().X, box.Size().Z);
    }
    const Vector3 size = whole.Size();
    // The mean triangle extent lets a typical triangle touch few cells. The root holds down the
    // number of cells on large meshes: 1024 by 1024 units give at least sqrt(1048576 / 262144) = 2
    // units a side. The last value keeps the division below finite when the mesh has no width.
    const float side = std::max({sides / float(_boxes.size()), std::sqrt(size.X * size.Z / MostCells), 0.001f});
    _low = whole.Min;
    _cellsPerUnit = 1.0f / side;
    _width = int(size.X * _cellsPerUnit) + 1;
    _depth = int(size.Z * _cellsPerUnit) + 1;

    // Counts go one place further up, so that the running sum turns them into beginnings: counts
    // 2, 0, 3 are stored as 0, 2, 0, 3 and become 0, 2, 2, 5. The second cell is then empty, from
    // 2 to 2.
    _starts.assign(std::size_t(_width * _depth) + 1, 0);
    for (const Bounds& box : _boxes)
        ForEachCell(box, [this](std::size_t cell) { ++_starts[cell + 1]; });
    for (std::size_t cell = 1; cell < _starts.size(); ++cell)
        _starts[cell] += _starts[cell - 1];
    _entries.resize(std::size_t(_starts.back()));
    // A copy serves as the write positions, since _starts must keep the beginnings for Visit.
    std::vector<int> next = _starts;
    for (std::size_t i = 0; i < _boxes.size(); ++i)
        ForEachCell(_boxes[i], [&](std::size_t cell) { _entries[std::size_t(next[cell]++)] = int(i); });
}

template <class Act>
void TriangleGrid::ForEachCell(const Bounds& box, Act&& act) const {
    const Cell from = CellAt(box.Min);
    const Cell to = CellAt(box.Max);
    for (int z = from.Z; z <= to.Z; ++z)
        for (int x = from.X; x <= to.X; ++x)
            act(std::size_t(z * _width + x));
}

bool TriangleGrid::AreNear(Vector3 a, Vector3 b) const {
    const Cell from = CellAt(a);
    const Cell to = CellAt(b);
    // Compares clamped cells, so two points far outside the same edge of the grid can count as
    // near. Height plays no part.
    return std::abs(from.X - to.X) < NearCells && std::abs(from.Z - to.Z) < NearCells;
}

std::optional<ShapeHit> TriangleGrid::Raycast(const Ray& ray, float maxDistance) const {
    constexpr float Edge = 1e-5f;  // further out, so that no ray slips through between neighbours
    Bounds way;
    way.Add(ray.Origin);
    way.Add(ray.Origin + ray.Direction * maxDistance);
    std::optional<ShapeHit> nearest;
    int nearestTriangle = 0;
    Visit(way, [&](int triangle) {
        const auto [a, b, c] = Corners(triangle);
        const Vector3 ab = b - a;
        const Vector3 ac = c - a;
        const Vector3 across = Cross(ray.Direction, ac);
        const float area = Dot(ab, across);
        // Zero when the ray runs parallel to the triangle or the triangle has no area. A negative
        // value is kept, which is what lets back sides be hit.
        if (area == 0.0f) return;
        const Vector3 away = ray.Origin - a;
        const float alongAb = Dot(away, across) / area;
        if (alongAb < -Edge || alongAb > 1.0f + Edge) return;
        const Vector3 turned = Cross(away, ab);
        const float alongAc = Dot(ray.Direction, turned) / area;
        if (alongAc < -Edge || alongAb + alongAc > 1.0f + Edge) return;
        const float distance = Dot(ac, turned) / area;
        if (distance < 0.0f || distance > maxDistance) return;
        // Two that are hit on their common edge: always the same one.
        if (nearest && (distance > nearest->Distance || (distance == nearest->Distance && triangle > nearestTriangle)))
            return;
        const Vector3 normal = Cross(ab, ac);
        // Turned against the ray, whichever way the triangle is wound. Its length is set to one
        // only after the search, for the one that won.
        nearest = {distance, Dot(normal, ray.Direction) > 0.0f ? -normal : normal};
        nearestTriangle = triangle;
    });
    if (nearest) nearest->Normal = nearest->Normal.Normalized();
    return nearest;
}

}
