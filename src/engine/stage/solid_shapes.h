#pragma once

#include "engine/stage/solid.h"

// The shapes that models are made of. All stand on the origin unless they say otherwise.
namespace Engine::Modelling {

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

}
