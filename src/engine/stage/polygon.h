#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/core/math.h"

// Flat outlines, for whoever builds shapes of them.
namespace Engine::Modelling {

Vector3 Unit(Vector3 vector);  // of length 1, or zero when it has none
// Along the normal, twice as long as the face is large.
Vector3 AreaVector(std::span<const Vector3> corners);
bool ComesBefore(Vector3 a, Vector3 b);  // in some order, to sort and find corners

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
float Turn(Vector2 a, Vector2 b, Vector2 c);
// Both take outlines that go counterclockwise, and give pieces of them as lists of indices.
std::vector<std::array<int, 3>> Triangulate(std::span<const Vector2> points);
std::vector<std::vector<int>> SplitConvex(std::span<const Vector2> points);

}
