/*
 * Builds simple meshes in code, for the "basic/" names and for particles. Hard shapes are made as
 * solids and converted, while soft spots are laid out directly as rings of triangles whose vertex
 * alpha fades towards the edge. Both public functions make a shape when it is first asked for and
 * keep it in a static table, so later callers share the same mesh.
 */
#include "engine/stage/basic_meshes.h"

#include "engine/stage/solid_mesh.h"
#include "engine/stage/solid_shapes.h"

namespace Engine {

using namespace Modelling;

namespace {

std::shared_ptr<const Mesh> FromSolid(Solid solid, const std::string& name) {
    return Mesh::Create(ToMesh({&solid, 1}, {}), name);
}

// A flat shape around the origin, read along +Z.
std::shared_ptr<const Mesh> FromOutline(std::span<const Vector2> outline, const std::string& name) {
    Solid solid;
    std::vector<Vector3> corners;
    for (const Vector2 point : outline)
        corners.emplace_back(point);
    AddPolygon(solid, corners);
    // The first face decides for the whole shape: if it looks along +Z, the corner order is
    // reversed, so an outline may be listed in either direction. Without faces there is nothing to
    // turn.
    if (!solid.Faces.empty() && solid.Faces[0].Normal().Z > 0.0f)
        for (Face& face : solid.Faces)
            std::reverse(face.Corners.begin(), face.Corners.end());
    return FromSolid(std::move(solid), name);
}

// Starts at the top and goes towards +X. Even corners lie on the outer radius and odd ones on the
// inner, so the number of corners must be even for them to alternate across the closing edge too.
std::vector<Vector2> Round(int corners, float outer, float inner) {
    std::vector<Vector2> outline;
    for (int i = 0; i < corners; ++i) {
        const float radians = 2.0f * Pi * float(i) / float(corners);
        outline.push_back(Vector2{std::sin(radians), std::cos(radians)} * (i % 2 == 0 ? outer : inner));
    }
    return outline;
}

// Rings of falling strength, from the middle to the edge.
std::shared_ptr<const Mesh> MakeSoftSpot(std::span<const Vector2> rings, int sides, bool isOnGround, float round,
                                         const std::string& name, const std::string& material) {
    // Each ring holds its radius in X, from 0 to 1, and its alpha in Y. Rings must run from the
    // middle outwards.
    MeshData mesh;
    const auto point = [&](float radius, int side) {
        const float radians = 2.0f * Pi * float(side) / float(sides);
        // Between a circle (round 1) and a square (0).
        const Vector2 circle{std::sin(radians), std::cos(radians)};
        // The factor that pushes a point of the circle out to the square: 1 at the top, about
        // 1.414 at 45 degrees. With a round of 0.55 the diagonal gets about 1.186. The half in the
        // next line makes a radius of 1 end half a unit from the middle.
        const float reach = 1.0f / std::max(std::fabs(circle.X), std::fabs(circle.Y));
        const Vector2 place = circle * (radius * LerpUnclamped(reach, 1.0f, round) * 0.5f);
        return isOnGround ? Vector3{place.X, 0.0f, place.Y} : Vector3{place, 0.0f};
    };
    const Vector3 normal = isOnGround ? Vector3::Up() : -Vector3::Forward();
    const auto corner = [&](const Vector2& ring, int side) {
        return Vertex{
            .Position = point(ring.X, side), .Normal = normal, .Color = PackColor(Color::White().WithAlpha(ring.Y))};
    };
    for (std::size_t i = 0; i + 1 < rings.size(); ++i) {
        for (int side = 0; side < sides; ++side) {
            const Vertex a = corner(rings[i], side);
            // For the last side this is the angle of a full turn, which falls on side 0 again and
            // closes the ring.
            const Vertex b = corner(rings[i], side + 1);
            const Vertex c = corner(rings[i + 1], side + 1);
            const Vertex d = corner(rings[i + 1], side);
            // The corner order is chosen by comparing with the normal, so the same loop serves
            // spots on the ground and upright ones. The test uses a, c and d because a and b
            // coincide in a middle ring of radius 0.
            const bool isRight = Dot(Cross(c.Position - a.Position, d.Position - a.Position), normal) > 0.0f;
            isRight ? mesh.AddTriangle(a, c, d) : mesh.AddTriangle(a, d, c);
            // At radius 0 this second triangle would have no area, so it is left out. The shadow,
            // with three bands and 24 sides, thus has 24 * (1 + 2 + 2) = 120 triangles.
            if (rings[i].X > 0.0f) isRight ? mesh.AddTriangle(a, b, c) : mesh.AddTriangle(a, c, b);
        }
    }
    // One part covers the whole mesh. It needs the final number of indices, so it has to come
    // after the loops.
    if (!material.empty()) mesh.Parts = {{0, std::uint32_t(mesh.Indices.size()), material}};
    return Mesh::Create(std::move(mesh), name);
}

std::shared_ptr<const Mesh> MakeBasic(std::string_view name) {
    const std::string full(name);
    if (name == "basic/cube") {
        Solid box = MakeBox(Vector3::One(), 0.0f);
        box.Transform(Matrix4::Place({0.0f, -0.5f, 0.0f}, {}, Vector3::One()));
        return FromSolid(std::move(box), full);
    }
    if (name == "basic/ball") return FromSolid(MakeBall(Vector3::One(), 2), full);
    if (name == "basic/card")
        return FromOutline(std::vector<Vector2>{{-0.5f, -0.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}}, full);
    if (name == "basic/plate") {
        Solid plate;
        AddPolygon(plate, std::vector<Vector3>{{-0.5f, 0, -0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, {0.5f, 0, -0.5f}});
        return FromSolid(std::move(plate), full);
    }
    if (name == "basic/shadow") {
        // Stays nearly full up to 0.6 of the radius and fades over the rest; the light below loses
        // strength much sooner.
        const Vector2 rings[] = {{0.0f, 1.0f}, {0.6f, 0.92f}, {0.8f, 0.5f}, {1.0f, 0.0f}};
        return MakeSoftSpot(rings, 24, true, 0.55f, full, "Shadow");
    }
    if (name == "basic/light") {
        const Vector2 rings[] = {{0.0f, 1.0f}, {0.3f, 0.72f}, {0.6f, 0.3f}, {0.8f, 0.09f}, {1.0f, 0.0f}};
        return MakeSoftSpot(rings, 20, true, 1.0f, full, "");
    }
    return nullptr;
}

std::shared_ptr<const Mesh> MakeParticle(ParticleShape shape) {
    switch (shape) {
        case ParticleShape::Puff: {
            Solid ball = MakeBall(Vector3::One(), 0);
            return FromSolid(std::move(ball), "puff");
        }
        case ParticleShape::Shard:
            return FromSolid(MakeHull(std::vector<Vector3>{
                                 {0, 0.5f, 0}, {0.3f, -0.3f, 0.2f}, {-0.3f, -0.3f, 0.2f}, {0, -0.2f, -0.35f}}),
                             "shard");
        case ParticleShape::Paper:
            return FromOutline(std::vector<Vector2>{{-0.5f, -0.3f}, {-0.5f, 0.3f}, {0.5f, 0.3f}, {0.5f, -0.3f}},
                               "paper");
        case ParticleShape::Spark:
            // Lies along +Z.
            return FromSolid(MakeHull(std::vector<Vector3>{{0, 0, 0.5f},
                                                           {0, 0, -0.5f},
                                                           {0.09f, 0, 0.15f},
                                                           {-0.09f, 0, 0.15f},
                                                           {0, 0.09f, 0.15f},
                                                           {0, -0.09f, 0.15f}}),
                             "spark");
        case ParticleShape::Star:
            // Ten corners that alternate between the two radii give a star with five points.
            return FromOutline(Round(10, 0.5f, 0.23f), "star");
        case ParticleShape::Disc: {
            const Vector2 rings[] = {{0.0f, 1.0f}, {0.55f, 0.85f}, {1.0f, 0.0f}};
            return MakeSoftSpot(rings, 16, false, 1.0f, "disc", "");
        }
        case ParticleShape::Glow: {
            const Vector2 rings[] = {{0.0f, 1.0f}, {0.3f, 0.62f}, {0.6f, 0.2f}, {1.0f, 0.0f}};
            return MakeSoftSpot(rings, 16, false, 1.0f, "glow", "");
        }
    }
    return nullptr;
}

}

std::shared_ptr<const Mesh> LoadBasicMesh(std::string_view name) {
    if (!name.starts_with("basic/")) return nullptr;
    static std::map<std::string, std::shared_ptr<const Mesh>, std::less<>> made;
    const auto found = made.find(name);
    // The right side of the assignment runs first, so an entry appears only once MakeBasic has
    // returned. An unknown name under "basic/" is remembered as null and not tried again.
    return found != made.end() ? found->second : made[std::string(name)] = MakeBasic(name);
}

const std::shared_ptr<const Mesh>& ParticleMesh(ParticleShape shape) {
    // One slot for each shape that MakeParticle handles. A new shape needs a case there and a
    // larger array here, since at() throws for an index of seven or more. The slots are static, so
    // the returned reference stays valid.
    static std::array<std::shared_ptr<const Mesh>, 7> made;
    std::shared_ptr<const Mesh>& mesh = made.at(std::size_t(shape));
    if (!mesh) mesh = MakeParticle(shape);
    return mesh;
}

}
