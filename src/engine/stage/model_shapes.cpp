/*
 * Builds one solid from one shape element. ReadShape finds the reader for the element's name in a
 * table; the reader checks the attributes, draws a profile, outline, path or list of points from
 * them where the shape needs one, and has a Make function turn it into faces. Nothing is kept
 * between calls. Cylinders, capsules and lathes are made standing and laid down afterwards;
 * colours, bends and placing are left to ModelReader.
 */
#include "engine/stage/model_shapes.h"

#include "engine/core/random.h"
#include "engine/core/xml_file.h"
#include "engine/stage/solid_shapes.h"

namespace Engine::Modelling {

namespace {

// A rectangle with round corners, always with the same number of corners.
std::vector<Vector2> RoundRectangle(Vector2 size, float narrow, float radius, int steps) {
    const float half = size.X * 0.5f;
    const float top = half * narrow;
    // Limited so that neighbouring corners can't overlap, also at the narrowed top: size 2 by 1
    // with narrow 0.5 has top 0.5, so a radius of 0.8 becomes 0.5.
    radius = std::min({radius, size.Y * 0.5f, half, std::max(top, 0.0f)});
    const Vector2 centers[] = {{half - radius, radius},
                               {top - radius, size.Y - radius},
                               {-top + radius, size.Y - radius},
                               {-half + radius, radius}};
    std::vector<Vector2> ring;
    // Goes counterclockwise from the lower right, a quarter turn for each corner: corner 0 from
    // -90 to 0 degrees. That makes 4 * (steps + 1) points, 8 for steps 1, even when radius is 0,
    // as ReadLoft needs equal counts.
    for (int corner = 0; corner < 4; ++corner) {
        for (int step = 0; step <= steps; ++step) {
            const float radians = (float(corner) - 1.0f + float(step) / float(steps)) * Pi * 0.5f;
            ring.push_back(centers[corner] + Vector2{std::cos(radians), std::sin(radians)} * radius);
        }
    }
    return ring;
}

// Bends in a path become curves.
std::vector<Vector3> RoundPath(const std::vector<Vector3>& path, float radius, int steps, bool isClosed) {
    if (radius <= 0.0f || path.size() < 3) return path;
    std::vector<Vector3> round;
    const std::size_t count = path.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (!isClosed && (i == 0 || i + 1 == count)) {
            round.push_back(path[i]);
            continue;
        }
        const Vector3 before = path[(i + count - 1) % count] - path[i];
        const Vector3 after = path[(i + 1) % count] - path[i];
        // Staying under half of each side keeps the curves of two neighbouring bends apart: on a
        // side of length 1 a radius of 1 is cut to 0.49.
        const Vector3 start = path[i] + before.Normalized() * std::min(radius, before.Length() * 0.49f);
        const Vector3 end = path[i] + after.Normalized() * std::min(radius, after.Length() * 0.49f);
        for (int step = 0; step <= steps; ++step) {
            const float t = float(step) / float(steps);
            // A quadratic curve that starts and ends on the two sides, with the bend itself as the
            // point that pulls it.
            round.push_back(LerpUnclamped(LerpUnclamped(start, path[i], t), LerpUnclamped(path[i], end, t), t));
        }
    }
    return round;
}

// From standing to lying along the axis that the element names.
void LayDown(Attributes& attributes, Solid& solid, float length) {
    const int axis = attributes.Choice("axis", {"y", "x", "z"}, 0);
    if (axis == 0) return;
    // Brings the middle of the standing solid to the origin before the turn, so a length of 2 then
    // reaches from -1 to 1 along the axis.
    const Matrix4 lift = Matrix4::Place({0.0f, -length * 0.5f, 0.0f}, {}, Vector3::One());
    // What looked ahead looks up.
    const Quaternion turn = axis == 1 ? Quaternion::Euler({-90, 0, 0}) * Quaternion::Euler({0, 0, -90})
                                      : Quaternion::Euler({0, 0, 180}) * Quaternion::Euler({90, 0, 0});
    solid.Transform(Matrix4::Place({}, turn, Vector3::One()) * lift);
}

Solid ReadBox(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("size");
    const Vector3 size = attributes.Vector("size", Vector3::One());
    if (size.X <= 0.0f || size.Y <= 0.0f || size.Z <= 0.0f) attributes.Fail("size must be above 0.");
    return MakeBox(size, element.Bevel);
}

Solid ReadCylinder(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("radius");
    const std::vector<float> radii = attributes.Numbers("radius");
    if (radii.empty() || radii.size() > 2) attributes.Fail("radius takes one number, or one each for bottom and top.");
    // A single radius is both front and back, so it counts for both ends. One of two may be 0,
    // which makes a cone.
    const float bottom = radii.front();
    const float top = radii.back();
    const float height = attributes.Number("height", 1.0f);
    if (height <= 0.0f || bottom < 0.0f || top < 0.0f || bottom + top <= 0.0f)
        attributes.Fail("radius and height must be above 0.");
    // Kept under half the height so that the two bevels don't meet, and under the larger radius so
    // that its end keeps a flat part.
    const float bevel = std::min({element.Bevel, height * 0.49f, std::max(bottom, top) * 0.9f});
    std::vector<Vector2> profile;
    const auto add = [&](float radius, float y, float inward) {
        // A bevelled end gets two points, in an order that keeps the profile going up: radius 1,
        // height 2, bevel 0.1 gives (0.9, 0), (1, 0.1), (1, 1.9), (0.9, 2). An end no wider than
        // the bevel, such as the tip of a cone, stays one point.
        if (radius > bevel && bevel > 0.0f) {
            const Vector2 edge{radius - bevel, y};
            const Vector2 side{radius, y + inward * bevel};
            profile.push_back(inward > 0.0f ? edge : side);
            profile.push_back(inward > 0.0f ? side : edge);
        } else {
            profile.emplace_back(radius, y);
        }
    };
    add(bottom, 0.0f, 1.0f);
    add(top, height, -1.0f);
    Solid solid = MakeLathe(profile, attributes.Whole("sides", 8, 3, 64), attributes.Number("arc", 360.0f), false);
    LayDown(attributes, solid, height);
    return solid;
}

Solid ReadCapsule(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("radius");
    const float radius = attributes.Number("radius", 0.5f);
    const float height = attributes.Number("height", radius * 4.0f);
    const int rings = attributes.Whole("rings", 2, 1, 8);
    if (radius <= 0.0f || height < radius * 2.0f) attributes.Fail("height must be at least twice the radius.");
    std::vector<Vector2> profile;
    for (int i = 0; i <= rings; ++i) {
        // A quarter circle from the pole to the full radius. Radius 1, height 4 and 2 rings give
        // (0, 0), (0.71, 0.29), (1, 1), and the loop below adds (1, 3), (0.71, 3.71), (0, 4).
        const float angle = Pi * 0.5f * float(i) / float(rings);
        profile.emplace_back(radius * std::sin(angle), radius * (1.0f - std::cos(angle)));
    }
    for (int i = rings; i >= 0; --i)
        profile.emplace_back(profile[std::size_t(i)].X, height - profile[std::size_t(i)].Y);
    Solid solid = MakeLathe(profile, attributes.Whole("sides", 8, 3, 64), 360.0f, false);
    LayDown(attributes, solid, height);
    return solid;
}

Solid ReadLathe(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("profile");
    const std::vector<Vector3> drawn = attributes.Points("profile", 2, 3);
    const bool isRing = attributes.Flag("ring", false);
    if (drawn.size() < (isRing ? 3u : 2u)) attributes.Fail("profile needs more points.");
    std::vector<Vector2> profile;
    // A ring's profile is a closed outline whose corners can be rounded; an open one drops the
    // third number of its points.
    if (isRing) {
        profile = RoundOutline(drawn, attributes.Whole("steps", 1, 1, 12));
    } else {
        for (const Vector3 point : drawn)
            profile.push_back(point.XY());
    }
    float low = 1e30f;
    float high = -1e30f;
    for (const Vector2 point : profile) {
        if (point.X < 0.0f) attributes.Fail("the radii of a profile must not be below 0.");
        low = std::min(low, point.Y);
        high = std::max(high, point.Y);
    }
    Solid solid = MakeLathe(profile, attributes.Whole("sides", 8, 3, 64), attributes.Number("arc", 360.0f), isRing);
    // LayDown shifts by half of this, which is the middle of the profile even if it doesn't start
    // at 0: from 1 to 3 makes 4, and half is 2.
    LayDown(attributes, solid, low + high);
    return solid;
}

Solid ReadBall(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("size");
    return MakeBall(attributes.Vector("size", Vector3::One()), attributes.Whole("detail", 1, 0, 3));
}

Solid ReadExtrude(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("outline");
    const std::vector<Vector3> drawn = attributes.Points("outline", 2, 3, {0, 0, attributes.Number("round", 0.0f)});
    if (drawn.size() < 3) attributes.Fail("outline needs at least three points.");
    const float depth = attributes.Number("depth", 1.0f);
    if (depth <= 0.0f) attributes.Fail("depth must be above 0.");
    Solid solid = MakeExtrusion(RoundOutline(drawn, attributes.Whole("steps", 1, 1, 12)), depth, element.Bevel);
    const int axis = attributes.Choice("axis", {"z", "x", "y"}, 0);
    for (Face& face : solid.Faces) {
        for (Vector3& corner : face.Corners) {
            if (axis == 1) corner = {corner.Z, corner.Y, corner.X};
            // What was at z -depth / 2 comes to y 0, so that the solid stands on the ground.
            if (axis == 2) corner = {corner.X, corner.Z + depth * 0.5f, corner.Y};
        }
    }
    // Swapping two axes mirrors the solid and turns its faces inside out, so they have to be
    // turned back here.
    solid.TurnOutward();
    return solid;
}

Solid ReadHull(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("points");
    std::vector<Vector3> points = attributes.Points("points", 3, 3);
    // Adds each point again at -x, (1, 0, 2) as (-1, 0, 2). count is taken first because points
    // grows in the loop.
    if (attributes.Flag("symmetric", false))
        for (std::size_t i = 0, count = points.size(); i < count; ++i)
            points.emplace_back(-points[i].X, points[i].Y, points[i].Z);
    return MakeHull(points);
}

Solid ReadRock(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("size");
    const Vector3 size = attributes.Vector("size", Vector3::One());
    Random random(attributes.Whole("seed", 1, 0, 1'000'000));
    const int corners = attributes.Whole("corners", 14, 6, 100);
    std::vector<Vector3> points;
    for (int i = 0; i < corners; ++i) {
        // Spread evenly over a ball that is sunk into the ground.
        const float height = 1.0f - 1.55f * (float(i) + 0.5f) / float(corners);
        // height falls from just under 1 to just above -0.55, for 14 corners from 0.945 to -0.495,
        // while each corner turns on by 2.39996 radians and a little chance.
        const float radians = float(i) * 2.39996f + float(random.Unit()) * 0.9f;
        const float reach = 0.82f + 0.18f * float(random.Unit());
        const float radius = std::sqrt(1.0f - height * height) * reach;
        // At full reach height 1 becomes size.Y and -0.45 becomes 0. What lies deeper is pressed
        // to 0, which gives the rock a flat foot.
        points.emplace_back(std::sin(radians) * radius * size.X * 0.5f,
                            std::max(0.0f, (height * reach + 0.45f) / 1.45f) * size.Y,
                            std::cos(radians) * radius * size.Z * 0.5f);
    }
    return MakeHull(points);
}

Solid ReadTube(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    attributes.Require("path");
    attributes.Require("radius");
    const bool isClosed = attributes.Flag("ring", false);
    std::vector<Vector3> path = attributes.Points("path", 3, 3);
    if (path.size() < (isClosed ? 3u : 2u)) attributes.Fail("path needs more points.");
    // With round above 0 each bend becomes steps + 1 points: an open path of three points with 2
    // steps has 1 + 3 + 1 = 5 when it reaches MakeTube.
    path = RoundPath(path, attributes.Number("round", 0.0f), attributes.Whole("steps", 2, 1, 12), isClosed);
    const std::vector<float> radii = attributes.Numbers("radius");
    if (radii.empty()) attributes.Fail("radius must not be empty.");
    return MakeTube(path, radii, attributes.Whole("sides", 5, 3, 64), isClosed);
}

Solid ReadLoft(const ShapeElement& element) {
    Attributes& attributes = element.Values;
    const int axis = attributes.Choice("axis", {"z", "x", "y"}, 0);
    // One value for all sections, as it settles how many points a rounded rectangle has.
    const int steps = attributes.Whole("steps", 1, 1, 12);
    std::vector<std::vector<Vector3>> rings;
    for (const pugi::xml_node child : element.Node.children()) {
        if (child.type() != pugi::node_element) continue;
        if (std::string_view(child.name()) != "Section") element.File.Fail(child, "a loft holds only <Section>.");
        Attributes section(element.File, child);
        section.Require("at");
        const float at = section.Number("at", 0.0f);
        std::vector<Vector2> outline;
        // Free points and rectangles can be mixed only if the counts agree: with steps 1 a section
        // with points needs 8 of them to match one with size.
        if (section.Has("points")) {
            for (const Vector3 point : section.Points("points", 2, 2))
                outline.push_back(point.XY());
        } else {
            section.Require("size");
            const std::vector<float> size = section.Numbers("size");
            if (size.size() != 2) section.Fail("size takes two numbers, width and height.");
            outline = RoundRectangle({size[0], size[1]}, section.Number("narrow", 1.0f), section.Number("round", 0.0f),
                                     steps);
        }
        const Vector2 offset{section.Number("x", 0.0f), section.Number("y", 0.0f)};
        section.Finish();
        std::vector<Vector3> ring;
        for (const Vector2 point : outline) {
            const Vector2 p = point + offset;
            // For x the outline's width runs along z; for y the outline lies flat and its height
            // runs along z.
            ring.push_back(axis == 0   ? Vector3{p.X, p.Y, at}
                           : axis == 1 ? Vector3{at, p.Y, p.X}
                                       : Vector3{p.X, at, p.Y});
        }
        if (ring.size() < 3 || (!rings.empty() && ring.size() != rings.front().size()))
            element.File.Fail(child, "all sections need the same number of points, at least three.");
        rings.push_back(std::move(ring));
    }
    if (rings.size() < 2) attributes.Fail("needs at least two sections.");
    return MakeLoft(rings, false);
}

// ReadShape goes by the names here, and its error lists them in this order, so a new shape needs
// just its reader and an entry.
constexpr std::pair<std::string_view, Solid (*)(const ShapeElement&)> Shapes[] = {
    {"Box", ReadBox},     {"Cylinder", ReadCylinder}, {"Capsule", ReadCapsule}, {"Ball", ReadBall},
    {"Lathe", ReadLathe}, {"Extrude", ReadExtrude},   {"Loft", ReadLoft},       {"Hull", ReadHull},
    {"Rock", ReadRock},   {"Tube", ReadTube}};

}

// Fails with the list of known names if none fits. The names added at the end of that message are
// those ModelReader handles itself.
Solid ReadShape(const ShapeElement& element) {
    for (const auto& [name, read] : Shapes)
        if (name == element.Node.name()) return read(element);
    std::string known;
    for (const auto& [name, read] : Shapes)
        known += std::string(name) + ", ";
    element.File.Fail(element.Node, "there is no such part; there are " + known +
                                        "Use, Group, Mirror, Repeat, Scatter, Cut, Node, Shape and Colors.");
}

}
