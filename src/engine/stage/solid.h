#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/math.h"
#include "engine/stage/mesh.h"

// Shapes while a model is built: flat polygons, each with its look.
namespace Engine::Modelling {

struct Look {
    std::uint32_t Color = 0xFFFFFFFF;
    Engine::Paint Paint = Engine::Paint::Own;
    std::uint8_t Gloss = 0;
    std::uint8_t Glow = 0;
    std::uint16_t Material = 0;  // index into the reader's list
    float Smooth = 0.0f;         // edges flatter than this, in degrees, are round

    bool operator==(const Look&) const = default;
};

// Convex, with its corners clockwise as seen from outside.
struct Face {
    std::vector<Vector3> Corners;
    Modelling::Look Look;

    Vector3 Normal() const;  // of length 1, or zero when it has no area
    Vector3 Middle() const;
};

struct Plane {
    Vector3 Normal;
    float Distance = 0.0f;  // of the origin, against the normal

    float Above(Vector3 point) const { return Dot(Normal, point) - Distance; }
};

// One closed body, unless its maker left it open.
struct Solid {
    std::vector<Face> Faces;

    void Transform(const Matrix4& matrix);
    Bounds Box() const;
    float Volume() const;
    void TurnOutward();  // turns all faces round when the volume is negative
    bool IsConvex() const;
    void SetLook(const Look& look);
    // Adds creases along the plane, where later bending needs corners.
    void Crease(const Plane& plane);
};

// A flat outline of any shape, split into convex faces.
void AddPolygon(Solid& solid, std::span<const Vector3> outline);

// --- Shapes. All stand on the origin unless they say otherwise.
Solid MakeBox(Vector3 size, float bevel);
// Turned around the Y axis. X of the profile is the radius. A ring's profile is closed in itself.
Solid MakeLathe(std::span<const Vector2> profile, int sides, float arc, bool isRing);
Solid MakeBall(Vector3 size, int detail);  // around the origin
// The outline lies in X and Y and is pushed along Z, around the origin.
Solid MakeExtrusion(std::span<const Vector2> outline, float depth, float bevel);
// Skins rings that have the same number of corners.
Solid MakeLoft(const std::vector<std::vector<Vector3>>& rings, bool isClosed, bool hasCaps = true);
Solid MakeHull(std::span<const Vector3> points);
// A path with a radius at each point; the last radius goes on.
Solid MakeTube(std::span<const Vector3> path, std::span<const float> radii, int sides, bool isClosed);

// Rounds the corners of an outline; the third component is the radius of each corner.
std::vector<Vector2> RoundOutline(std::span<const Vector3> outline, int steps);

// Takes a convex body away from another. The new faces inside have the look of the tool.
void Cut(Solid& solid, const Solid& tool);

// Triangles with normals, a part for each material, and soft shade where the sky is hidden.
MeshData ToMesh(std::span<const Solid> solids, std::span<const std::string> materials);
// Works out how much sky each corner sees, by a coarse grid over everything that stands around it.
void ShadeCorners(std::span<MeshData*> meshes, std::span<const Matrix4> places, bool hasGround);

}
