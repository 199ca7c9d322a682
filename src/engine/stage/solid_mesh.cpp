/*
 * Turns solids into triangle meshes and darkens the corners that see little around them. ToMesh
 * flattens a copy of each solid, smooths its normals and sorts the triangles by material into
 * ranges of one index list. ShadeCorners works on finished meshes: it marks the cells their
 * triangles pass through in one shared Grid, then looks out from each vertex through that grid and
 * writes its Shade. The grid must hold every mesh before the first look, or they wouldn't shade
 * one another.
 */
#include "engine/stage/solid_mesh.h"

#include "engine/stage/polygon.h"

namespace Engine::Modelling {

namespace {

// Which parts of the space around a model are filled, coarsely.
class Grid {
public:
    // The longest side gets 26 cells, with a free border around the box. A side of 26 makes the
    // cell 1 and the count 29: points land in cells 1 to 27, and 0 and 28 stay empty. The 0.01
    // keeps the cell of a box without size above zero.
    Grid(const Bounds& box, bool hasGround) : _hasGround(hasGround) {
        const Vector3 size = box.Size();
        _cell = std::max({size.X, size.Y, size.Z, 0.01f}) / 26.0f;
        _origin = box.Min - Vector3::One() * _cell;
        _width = int(size.X / _cell) + 3;
        _height = int(size.Y / _cell) + 3;
        _depth = int(size.Z / _cell) + 3;
        _filled.resize(std::size_t(_width * _height * _depth));
    }

    float Cell() const { return _cell; }

    // Samples the triangle on a lattice finer than a cell. A longest edge of 3 cells gives
    // int(4.28) + 1 = 5 steps of 0.6 cells. There is at least one step, so a triangle shrunk to a
    // point doesn't divide by zero.
    void Fill(Vector3 a, Vector3 b, Vector3 c) {
        const float longest = std::sqrt(std::max({(b - a).SqrLength(), (c - b).SqrLength(), (a - c).SqrLength()}));
        const int steps = int(longest / (_cell * 0.7f)) + 1;
        for (int i = 0; i <= steps; ++i) {
            for (int j = 0; j <= steps - i; ++j) {
                const float u = float(i) / float(steps);
                const float v = float(j) / float(steps);
                const int index = IndexOf(a + (b - a) * u + (c - a) * v);
                if (index >= 0) _filled[std::size_t(index)] = 1;
            }
        }
    }

    // 0..1, how far one can see.
    float Sight(Vector3 from, Vector3 direction) const {
        // The samples lie 1 to 10.2 cells away when the direction has length 1. A hit on the
        // third, 3.3 cells out, gives 2 / 9. Places outside the grid count as free, but the ground
        // still blocks there.
        const int steps = 9;
        for (int i = 0; i < steps; ++i) {
            const Vector3 point = from + direction * (_cell * (1.0f + float(i) * 1.15f));
            if (_hasGround && point.Y < 0.0f) return float(i) / float(steps);
            const int index = IndexOf(point);
            if (index >= 0 && _filled[std::size_t(index)]) return float(i) / float(steps);
        }
        return 1.0f;
    }

private:
    int IndexOf(Vector3 point) const {
        const Vector3 at = (point - _origin) / _cell;
        // Checked before the conversion, because int() rounds toward zero and would put -0.5 into
        // cell 0.
        if (at.X < 0.0f || at.Y < 0.0f || at.Z < 0.0f) return -1;
        const int x = int(at.X);
        const int y = int(at.Y);
        const int z = int(at.Z);
        return x < _width && y < _height && z < _depth ? (z * _height + y) * _width + x : -1;
    }

    bool _hasGround;
    Vector3 _origin;
    float _cell;
    int _width;
    int _height;
    int _depth;
    std::vector<std::uint8_t> _filled;
};

}

MeshData ToMesh(std::span<const Solid> solids, std::span<const std::string> materials) {
    MeshData mesh;
    // There is one list even without materials. Look.Material must be an index into these lists.
    std::vector<std::vector<std::uint32_t>> triangles(std::max<std::size_t>(materials.size(), 1));
    for (const Solid& source : solids) {
        Solid solid = source;
        Flatten(solid, 2e-4f);

        struct Corner {
            Vector3 Place;
            Vector3 Normal;  // as long as the face is large
        };
        // Gathered anew for each solid, so normals aren't smoothed from one solid into another.
        std::vector<Corner> corners;
        const auto comesBefore = [](const Corner& a, const Corner& b) { return ComesBefore(a.Place, b.Place); };
        for (const Face& face : solid.Faces) {
            if (face.Look.Smooth <= 0.0f) continue;
            const Vector3 area = AreaVector(face.Corners);
            for (const Vector3 corner : face.Corners)
                corners.push_back({corner, area});
        }
        std::sort(corners.begin(), corners.end(), comesBefore);

        for (const Face& face : solid.Faces) {
            const Vector3 normal = face.Normal();
            const std::uint32_t base = std::uint32_t(mesh.Vertices.size());
            const Flat project(normal);
            std::vector<Vector2> points;
            // For 30 degrees the limit is 0.866: a neighbour turned by 20 degrees has 0.94 and
            // joins in, one turned by 45 has 0.71 and doesn't.
            const float limit = std::cos(face.Look.Smooth * DegToRad);
            for (const Vector3 corner : face.Corners) {
                Vector3 bent = normal;
                if (face.Look.Smooth > 0.0f) {
                    Vector3 sum;
                    const auto [first, last] =
                        std::equal_range(corners.begin(), corners.end(), Corner{corner, {}}, comesBefore);
                    for (auto at = first; at != last; ++at)
                        if (Dot(Unit(at->Normal), normal) >= limit) sum += at->Normal;
                    bent = Unit(sum);
                }
                // Faces don't share vertices, as their normals and looks may differ. Vertices and
                // points grow together, so point a of this face is vertex base + a.
                mesh.Vertices.push_back({.Position = corner,
                                         .Normal = bent,
                                         .Color = face.Look.Color,
                                         .Paint = face.Look.Paint,
                                         .Gloss = face.Look.Gloss,
                                         .Glow = face.Look.Glow});
                points.push_back(project(corner));
            }
            for (const auto& [a, b, c] : Triangulate(points)) {
                // Triangles of almost no area are left out, but their vertices stay, so the
                // indices remain right.
                if (Turn(points[std::size_t(a)], points[std::size_t(b)], points[std::size_t(c)]) <= 1e-9f) continue;
                auto& list = triangles[face.Look.Material];
                list.insert(list.end(), {base + std::uint32_t(a), base + std::uint32_t(b), base + std::uint32_t(c)});
            }
        }
    }
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        if (triangles[i].empty()) continue;
        // The start is read before the indices are added: lists of 6 and 3 give parts that start
        // at 0 and 6.
        mesh.Parts.push_back({std::uint32_t(mesh.Indices.size()), std::uint32_t(triangles[i].size()),
                              i < materials.size() ? materials[i] : std::string()});
        mesh.Indices.insert(mesh.Indices.end(), triangles[i].begin(), triangles[i].end());
    }
    if (mesh.Parts.size() == 1 && mesh.Parts[0].Material.empty()) mesh.Parts.clear();
    return mesh;
}

void ShadeCorners(std::span<MeshData*> meshes, std::span<const Matrix4> places, bool hasGround) {
    Bounds box;
    for (std::size_t i = 0; i < meshes.size(); ++i)
        box.Add(meshes[i]->Box().Transformed(places[i]));
    if (box.IsEmpty()) return;
    Grid grid(box, hasGround);
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        const MeshData& mesh = *meshes[i];
        std::vector<Vector3> corners;
        for (const Vertex& vertex : mesh.Vertices)
            corners.push_back(places[i].Point(vertex.Position));
        for (std::size_t t = 0; t + 2 < mesh.Indices.size(); t += 3)
            grid.Fill(corners[mesh.Indices[t]], corners[mesh.Indices[t + 1]], corners[mesh.Indices[t + 2]]);
    }
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        MeshData& mesh = *meshes[i];
        // Seen from a little inside of the face: its very corner lies in its neighbour's wall.
        std::vector<Vector3> middles(mesh.Vertices.size());
        for (std::size_t t = 0; t + 2 < mesh.Indices.size(); t += 3) {
            const auto& [a, b, c] = std::array{mesh.Indices[t], mesh.Indices[t + 1], mesh.Indices[t + 2]};
            const Vector3 middle =
                (mesh.Vertices[a].Position + mesh.Vertices[b].Position + mesh.Vertices[c].Position) / 3.0f;
            // A vertex that several triangles use keeps the middle of the last one.
            for (const std::uint32_t corner : {a, b, c})
                middles[corner] = middle;
        }
        for (std::size_t v = 0; v < mesh.Vertices.size(); ++v) {
            Vertex& vertex = mesh.Vertices[v];
            const Vector3 normal = Unit(places[i].Direction(vertex.Normal));
            // Moved toward the middle and 0.8 cells off the surface, or the view would run into
            // the cells of its own face.
            const Vector3 from = places[i].Point(vertex.Position + (middles[v] - vertex.Position) * 0.15f) +
                                 normal * (grid.Cell() * 0.8f);
            const Flat around(normal);
            // One look straight out and six around it, 60 degrees apart and tilted by about 50
            // degrees, the arc tangent of 1.2.
            float sight = grid.Sight(from, normal);
            for (int side = 0; side < 6; ++side) {
                const float radians = float(side) * Pi / 3.0f;
                const Vector3 tilt = around.Across * std::cos(radians) + around.Along * std::sin(radians);
                sight += grid.Sight(from, Unit(normal + tilt * 1.2f));
            }
            // Seven looks add up to at most 7, so Shade is 0 in the open and 255 where nothing is
            // seen. A sum of 3.5 gives 0.5 * 255 + 0.5 = 128.
            vertex.Shade = std::uint8_t(Clamp01(1.0f - sight / 7.0f) * 255.0f + 0.5f);
        }
    }
}

}
