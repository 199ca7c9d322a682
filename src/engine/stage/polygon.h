#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/core/math.h"

// Flat outlines, for whoever builds shapes of them.
namespace Engine::Modelling {

// Of length 1, or zero when it has none.
inline Vector3 Unit(Vector3 vector) {
    const float length = vector.Length();
    return length > 1e-12f ? vector / length : Vector3{};
}

// Along the normal, twice as long as the face is large.
Vector3 AreaVector(std::span<const Vector3> corners);

// In some order, to sort and find corners.
inline bool ComesBefore(Vector3 a, Vector3 b) {
    if (a.X != b.X) return a.X < b.X;
    if (a.Y != b.Y) return a.Y < b.Y;
    return a.Z < b.Z;
}

// Two directions that make a flat coordinate system in which the corners go counterclockwise around the normal.
struct Flat {
    Vector3 Across;
    Vector3 Along;

    explicit Flat(Vector3 normal) {
        Across = Unit(Cross(std::fabs(normal.Y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
        Along = Cross(normal, Across);
    }
    Vector2 operator()(Vector3 point) const { return {Dot(Across, point), Dot(Along, point)}; }
};

// Above zero when the way from a over b to c turns left.
inline float Turn(Vector2 a, Vector2 b, Vector2 c) {
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

// Both take outlines that go counterclockwise, and give pieces of them as lists of indices.
std::vector<std::array<int, 3>> Triangulate(std::span<const Vector2> points);
std::vector<std::vector<int>> SplitConvex(std::span<const Vector2> points);

}
