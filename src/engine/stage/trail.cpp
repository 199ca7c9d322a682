/*
 * Keeps the points of a ribbon and turns them into a mesh of coloured quads. New points or values
 * mark the ribbon as stale; Build then makes the vertices for a given eye, which matters when the
 * ribbon doesn't lie flat.
 */
#include "engine/stage/trail.h"

#include "engine/core/error.h"
#include "engine/stage/stage_system.h"

namespace Engine {

BEHAVIOUR(Trail)

Trail::Trail() = default;

void Trail::OnEnable() {
    StageSystem::Current().Trails.Add(*this);
}
void Trail::OnDisable() {
    StageSystem::Current().Trails.Remove(*this);
}

void Trail::SetPoints(std::span<const Vector3> points) {
    _points.assign(points.begin(), points.end());
    _isStale = true;
}

// After null, ShownMaterial chooses again: the named material, or else the plain one.
void Trail::SetMaterial(std::shared_ptr<Material> material) {
    _shownMaterial = std::move(material);
}

const std::shared_ptr<Material>& Trail::ShownMaterial() {
    if (_shownMaterial) return _shownMaterial;
    if (!_material->empty()) {
        _shownMaterial = Material::Load(_material.Get());
        if (!_shownMaterial) throw ArgumentException("There is no material " + _material.Get() + ".", "material");
    } else {
        static const std::shared_ptr<Material> plain = Material::Create(MaterialKind::Ghost);
        _shownMaterial = plain;
    }
    return _shownMaterial;
}

MeshData Trail::Build(Vector3 eye) const {
    MeshData mesh;
    const std::size_t count = _points.size();
    // Also keeps the division by count - 1 below from dividing by zero.
    if (count < 2) return mesh;
    const float endWidth = _endWidth < 0.0f ? _width.Get() : _endWidth.Get();
    mesh.Vertices.reserve(count * 2);
    mesh.Indices.reserve((count - 1) * 6);
    Vector3 side = Vector3::Right();
    for (std::size_t i = 0; i < count; ++i) {
        // From the previous point to the next, which smooths bends; the ends use their single
        // neighbour.
        const Vector3 way = _points[std::min(i + 1, count - 1)] - _points[i > 0 ? i - 1 : 0];
        const Vector3 up = _liesFlat ? Vector3::Up() : (eye - _points[i]).Normalized();
        const Vector3 across = Cross(up, way).Normalized();
        // Points in the same place, or a way parallel to up, give no direction, so the last side
        // stays.
        if (across != Vector3{}) side = across;
        const float share = float(i) / float(count - 1);
        const Vector3 offset = side * (LerpUnclamped(_width, endWidth, share) * 0.5f);
        const std::uint32_t color = PackColor(Lerp(_color.Get(), _endColor.Get(), share));
        mesh.Vertices.push_back({.Position = _points[i] - offset, .Normal = up, .Uv = {0.0f, share}, .Color = color});
        mesh.Vertices.push_back({.Position = _points[i] + offset, .Normal = up, .Uv = {1.0f, share}, .Color = color});
        if (i == 0) continue;
        const std::uint32_t base = std::uint32_t(i) * 2;
        // For i = 1 these are 0, 2, 1 and 1, 2, 3.
        mesh.Indices.insert(mesh.Indices.end(), {base - 2, base, base - 1, base - 1, base, base + 1});
    }
    return mesh;
}

}
