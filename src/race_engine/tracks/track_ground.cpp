/*
 * Generates the ground round a road when the object wakes: an uneven grid of land, a verge along
 * both edges and a plate towards the horizon, all in flat facets. The road is first sampled into
 * points; their bounds, widened by a margin, set the extent of the land. Of the pieces made here
 * only the land gets a collider, and HeightAt casts a ray to find it, so heights can be asked for
 * after waking. The unevenness comes from hashes of whole places and a seed, so the same settings
 * give the same ground.
 */
#include "race_engine/tracks/track_ground.h"

#include "engine/core/error.h"
#include "engine/physics/physics.h"
#include "engine/splines/spline_behaviour.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/model_text.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(TrackGround)

namespace {

constexpr int RoadSamples = 480;

// Across the road, from its edge outward: away from the middle, and below the road.
constexpr Vector2 VergeProfile[] = {{1.4f, 0.04f}, {2.5f, 0.06f}, {3.6f, 0.4f}, {4.8f, 1.6f}};

// Eases from 0 to 1 with level ends and stays there outside the range; a quarter of the way gives
// 0.0625 * 2.5 = 0.156. The two bounds must differ, as their distance divides.
float Smooth(float from, float to, float value) {
    const float t = Clamp01((value - from) / (to - from));
    return t * t * (3.0f - 2.0f * t);
}

// The same number in 0..1 for the same whole place.
float Noise(int x, int z, int seed) {
    // Unsigned, so that the products wrap round instead of overflowing, and negative places work
    // too.
    std::uint32_t hash =
        std::uint32_t(x) * 0x9E3779B1u ^ std::uint32_t(z) * 0x85EBCA77u ^ std::uint32_t(seed) * 0xC2B2AE3Du;
    hash ^= hash >> 15;
    hash *= 0x2C1B3C6Du;
    hash ^= hash >> 12;
    hash *= 0x297A2D39u;
    hash ^= hash >> 15;
    return float(hash & 0xFFFF) / 65535.0f;
}

// Smooth between the whole places.
float Waves(float x, float z, int seed) {
    // Rounded down, not cast, as a cast goes towards zero: -0.3 belongs to place -1 with a share
    // of 0.7. The eased shares are level at whole places, so neighbouring squares join without a
    // crease.
    const float left = std::floor(x);
    const float back = std::floor(z);
    const float acrossT = Smooth(0.0f, 1.0f, x - left);
    const float alongT = Smooth(0.0f, 1.0f, z - back);
    const auto at = [&](int right, int ahead) { return Noise(int(left) + right, int(back) + ahead, seed); };
    return Lerp(Lerp(at(0, 0), at(1, 0), acrossT), Lerp(at(0, 1), at(1, 1), acrossT), alongT);
}

Color PaletteColor(const std::string& name) {
    Color color;
    if (!Modelling::FindColor(name, color)) throw ArgumentException("There is no colour " + name + ".", "name");
    return color;
}

std::uint32_t Toned(Color color, float tone) {
    return PackColor({color.R * tone, color.G * tone, color.B * tone, 1.0f});
}

// Corners are not shared between facets, so each facet keeps one normal and looks flat. The order
// of a, b and c decides which side the normal points to; callers give the one that faces up.
void AddFacet(MeshData& mesh, Vector3 a, Vector3 b, Vector3 c, std::uint32_t color) {
    const Vector3 normal = Cross(b - a, c - a).Normalized();
    const auto corner = [&](Vector3 at) {
        Vertex vertex;
        vertex.Position = at;
        vertex.Normal = normal;
        vertex.Color = color;
        return vertex;
    };
    mesh.AddTriangle(corner(a), corner(b), corner(c));
}

}

void TrackGround::OnWake() {
    const TrackVisual* visual = Object().FindAbove<TrackVisual>();
    if (!visual) throw InvalidOperationException("The ground must stand below a TrackVisual.");
    const Spline& road = visual->Road();
    // Share 1 is left out, as on a closed road it would repeat the first point.
    for (int i = 0; i < RoadSamples; ++i)
        _road.push_back(road.Position(float(i) / float(RoadSamples)));
    for (const Vector3 place : _road)
        _area.Add(place);
    // Measured from the lowest point of the road. The margin below widens the area sideways only,
    // so the heights in it stay those of the road, and HeightAt and the plain rely on that.
    if (_waterBelow > 0.0f) _waterLevel = _area.Min.Y - _waterBelow;
    _area.Min -= Vector3(_margin, 0.0f, _margin);
    _area.Max += Vector3(_margin, 0.0f, _margin);
    AddLand();
    AddVerge(road);
    AddHorizon();
}

SceneObject& TrackGround::AddPiece(const char* name, MeshData mesh, Layer layer) {
    SceneObject& piece = *SceneObject::Create(name, &Object());
    piece.SetLayer(layer);
    piece.Add<MeshRenderer>().SetMesh(Mesh::Create(std::move(mesh), name));
    return piece;
}

// Compares squares and takes one root at the end. Distance is measured on the plan, to the nearest
// sample and not to the curve between samples. Needs the samples that OnWake collects.
RoadDistance TrackGround::RoadAt(float x, float z) const {
    float nearest = 1e30f;
    std::size_t best = 0;
    for (std::size_t i = 0; i < _road.size(); ++i) {
        const float dx = _road[i].X - x;
        const float dz = _road[i].Z - z;
        const float distance = dx * dx + dz * dz;
        if (distance >= nearest) continue;
        nearest = distance;
        best = i;
    }
    return {std::sqrt(nearest), float(best) / float(_road.size()), _road[best].Y};
}

float TrackGround::HeightAt(float x, float z) const {
    // The ray starts 200 above the highest point of the road and reaches 200 below it. If it hits
    // nothing, the base level stands in for the land.
    const float top = _area.Max.Y + 200.0f;
    const auto land = Physics::Raycast({x, top, z}, -Vector3::Up(), 400.0f, MaskOf(Layer::Ground));
    float height = land ? land->Point.Y : _level.Get();
    const RoadDistance road = RoadAt(x, z);
    // The verge has no collider, so its height is worked out from the profile, and the higher of
    // verge and land counts. At 3.05 from the middle, halfway between 2.5 and 3.6, it lies 0.23
    // below the road.
    for (std::size_t i = 1; i < std::size(VergeProfile); ++i) {
        if (road.Away >= VergeProfile[i].X) continue;
        const float t = (road.Away - VergeProfile[i - 1].X) / (VergeProfile[i].X - VergeProfile[i - 1].X);
        return std::max(height, road.Height - Lerp(VergeProfile[i - 1].Y, VergeProfile[i].Y, t));
    }
    return height;
}

float TrackGround::LandAt(float x, float z, const RoadDistance& road) const {
    const float coarse = Waves(x / _hillSize, z / _hillSize, _seed);
    // Finer waves, with a seed of their own so that they do not repeat the coarse ones.
    const float fine = Waves(x / _hillSize * 2.7f, z / _hillSize * 2.7f, _seed + 1);
    // Both waves lie in 0..1, so the bracket runs from -0.8 to 1.2: hills rise farther above the
    // level than hollows sink below it.
    float height = _level + _hills * (coarse * 1.5f + fine * 0.5f - 0.8f);
    height += _rim * Smooth(_rimStart, _rimStart + 26.0f, road.Away) * (0.55f + 0.9f * coarse);
    if (_terrace > 0.0f) {
        // Each step is flat for its lower 55 percent and then climbs to the next. With steps of 2,
        // a height of 3 becomes 2, and 3.5 becomes 3.
        const float step = std::floor(height / _terrace);
        height = (step + Smooth(0.55f, 0.95f, height / _terrace - step)) * _terrace;
    }
    const float angle = _coastAngle * DegToRad;
    const Vector3 center = _area.Center();
    // How far the place lies beyond the coast, seen from the centre; angle 0 looks along positive
    // Z. The coarse waves move the shoreline by up to 5. Over the next 7 units the land sinks to 2
    // below the water, unless it is deeper already.
    const float seaward = (x - center.X) * std::sin(angle) + (z - center.Z) * std::cos(angle) - _coast + coarse * 5.0f;
    height = Lerp(height, std::min(height, _waterLevel - 2.0f), Smooth(0.0f, 7.0f, seaward));

    // Under the road there is a trough, so that no facet looks through it. A deeper one would show inside of bends.
    const float beside = road.Height - Lerp(0.55f, 0.05f, Smooth(2.6f, 5.4f, road.Away));
    // Blended last, so that hills, terraces and the sea cannot reach the road: up to 4.5 from its
    // middle the trough alone counts, and across the shoulder the land takes over.
    return Lerp(beside, height, Smooth(4.5f, 4.5f + _shoulder, road.Away));
}

void TrackGround::AddLand() {
    // The cast rounds down, so one is added to cover the whole area. The loops below include the
    // last row and column, as there is one more line of points than of cells.
    const int columns = int((_area.Max.X - _area.Min.X) / _cell) + 1;
    const int rows = int((_area.Max.Z - _area.Min.Z) / _cell) + 1;
    std::vector<Vector3> places;
    std::vector<float> away;
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            // Moves a point by at most 0.35 of a cell each way, so neighbours in a row or column
            // cannot pass each other.
            const float x = _area.Min.X + (float(column) + 0.7f * (Noise(column, row, 5) - 0.5f)) * _cell;
            const float z = _area.Min.Z + (float(row) + 0.7f * (Noise(column, row, 6) - 0.5f)) * _cell;
            const RoadDistance road = RoadAt(x, z);
            places.emplace_back(x, LandAt(x, z, road), z);
            away.push_back(road.Away);
        }
    }

    const Color land = PaletteColor(_land);
    const Color patches = PaletteColor(_patches);
    const Color steep = PaletteColor(_steep);
    const Color high = PaletteColor(_high);
    const Color shore = PaletteColor(_shore);
    const Color verge = PaletteColor(_verge);
    MeshData mesh;
    using Facet = std::array<std::size_t, 3>;
    const auto normal = [&](const Facet& facet) {
        const auto& [a, b, c] = facet;
        return Cross(places[b] - places[a], places[c] - places[a]);
    };
    const auto isSteep = [&](const Facet& facet) { return normal(facet).Normalized().Y < 0.74f; };
    // The height of the unscaled normal is twice the facet's area seen from above, which is one
    // whole cell for an even grid; a sliver has less than a quarter of that.
    const auto isSliver = [&](const Facet& facet) { return isSteep(facet) && normal(facet).Y < 0.25f * _cell * _cell; };
    const auto add = [&](const Facet& facet) {
        const auto& [a, b, c] = facet;
        const Vector3 middle = (places[a] + places[b] + places[c]) / 3.0f;
        const float patch = Waves(middle.X / 9.0f, middle.Z / 9.0f, _seed + 2);
        // The first match wins: a steep facet at the water stays steep, and the strip beside the
        // road keeps its verge colour at any height above the shore.
        const Color& color = isSteep(facet)                                ? steep
                             : middle.Y < _waterLevel + 0.45f              ? shore
                             : (away[a] + away[b] + away[c]) / 3.0f < 4.6f ? verge
                             : middle.Y > _highStart + 3.0f * patch        ? high
                             : patch > 0.62f                               ? patches
                                                                           : land;
        AddFacet(mesh, places[a], places[b], places[c], Toned(color, 0.96f + 0.08f * Noise(int(a), int(c), 7)));
    };
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const auto corner = std::size_t(row * (columns + 1) + column);
            const std::size_t ahead = corner + std::size_t(columns) + 1;
            // The two ways to split a cell, one along each diagonal. The noise picks one, and all
            // four facets wind so that they face up.
            std::array<Facet, 2> facets = {{{corner, ahead, ahead + 1}, {corner, ahead + 1, corner + 1}}};
            std::array<Facet, 2> others = {{{corner, ahead, corner + 1}, {corner + 1, ahead, ahead + 1}}};
            if (Noise(column, row, 8) >= 0.5f) std::swap(facets, others);
            // Three corners almost in a line, seen from above, would make an upright facet in a gentle slope.
            if (std::ranges::any_of(facets, isSliver) && std::ranges::none_of(others, isSteep))
                std::swap(facets, others);
            std::ranges::for_each(facets, add);
        }
    }
    // The collider takes the mesh that is drawn, so the ray in HeightAt meets the land as it is
    // seen.
    SceneObject& piece = AddPiece("land", std::move(mesh), Layer::Ground);
    piece.Add<MeshCollider>().SetMesh(piece.Get<MeshRenderer>()->Mesh());
}

void TrackGround::AddVerge(const Spline& road) {
    const Color verge = PaletteColor(_verge);
    constexpr int Pieces = 160;
    MeshData mesh;
    for (int i = 0; i < Pieces; ++i) {
        const SplineSample from = road.Evaluate(float(i) / float(Pieces));
        const SplineSample to = road.Evaluate(float(i + 1) / float(Pieces));
        for (const float side : {-1.0f, 1.0f}) {
            for (std::size_t ring = 1; ring < std::size(VergeProfile); ++ring) {
                // The address tells which end is meant, so from and to must be passed themselves,
                // not copies. The remainder gives the last cross-section the unevenness of the
                // first, which closes the ring.
                const auto place = [&](const SplineSample& at, std::size_t index) {
                    // The inner edge lies under the road; the others are a little uneven.
                    const float uneven =
                        index == 0 ? 0.0f : 0.3f * (Noise((&at == &from ? i : i + 1) % Pieces, int(index), 9) - 0.5f);
                    const Vector2 profile = VergeProfile[index];
                    return at.Position + at.Right() * (side * (profile.X + uneven)) - Vector3::Up() * profile.Y;
                };
                Vector3 a = place(from, ring - 1);
                Vector3 b = place(to, ring - 1);
                Vector3 c = place(to, ring);
                Vector3 d = place(from, ring);
                // On the left, outward runs the other way and would turn the facets face down;
                // swapping inner and outer corners keeps them facing up.
                if (side < 0.0f) {
                    std::swap(a, d);
                    std::swap(b, c);
                }
                const std::uint32_t color = Toned(verge, 0.97f + 0.06f * Noise(i, int(ring), side < 0.0f ? 10 : 11));
                AddFacet(mesh, a, b, c, color);
                AddFacet(mesh, a, c, d, color);
            }
        }
    }
    AddPiece("verge", std::move(mesh), Layer::Ground);
}

// The plain, or the water, that goes on to the horizon.
void TrackGround::AddHorizon() {
    // A square plate round the centre of the area; reach is half its side, so the water's 60 cells
    // over 600 units are 10 wide each.
    const auto addPlate = [this](const char* name, float height, Color color, int cells, float reach) {
        MeshData mesh;
        const Vector3 center = _area.Center();
        const float cell = reach * 2.0f / float(cells);
        for (int row = 0; row < cells; ++row) {
            for (int column = 0; column < cells; ++column) {
                const Vector3 at(center.X - reach + float(column) * cell, height, center.Z - reach + float(row) * cell);
                const Vector3 right = at + Vector3(cell, 0, 0);
                const Vector3 ahead = at + Vector3(0, 0, cell);
                const Vector3 both = at + Vector3(cell, 0, cell);
                AddFacet(mesh, at, ahead, both, Toned(color, 0.97f + 0.06f * Noise(column, row, 12)));
                // A different seed from the other half, so that the two facets of a cell differ in
                // tone.
                AddFacet(mesh, at, both, right, Toned(color, 0.97f + 0.06f * Noise(column, row, 13)));
            }
        }
        // The renderer is returned so that the water can be given its own material.
        return AddPiece(name, std::move(mesh), Layer::Ground).Get<MeshRenderer>();
    };
    // Water lies at the level that the coast sinks under; without it, a plain lies 3 below the
    // lowest point of the road.
    if (_waterBelow > 0.0f)
        addPlate("water", _waterLevel, PaletteColor(_water), 60, 300.0f)->SetSharedMaterial(Material::Load("Water"));
    else
        addPlate("plain", _area.Min.Y - 3.0f, PaletteColor(_land), 12, 400.0f);
}

}
