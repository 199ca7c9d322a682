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

// Bent faces become flat ones. A bent quad folds outward, which looks the same on both sides of a car.
void Flatten(Solid& solid, float slack);

// Takes a convex body away from another. The new faces inside have the look of the tool.
void Cut(Solid& solid, const Solid& tool);

}
