/*
 * Compares splines with shapes whose answers are known, such as a circle of radius 10 and straight
 * lines. The tests go from percent to position, direction and length, back from a point to a
 * percent by Project, and from text to points. The last one feeds in empty, coinciding and NaN
 * input, which must still give usable results.
 */
#include "engine/splines/spline.h"

#include <gmock/gmock.h>

#include "engine/core/error.h"

namespace Engine {
namespace {

void ExpectNear(Vector3 a, Vector3 b, float tolerance) {
    EXPECT_NEAR(Distance(a, b), 0.0f, tolerance)
        << a.X << " " << a.Y << " " << a.Z << "  instead of  " << b.X << " " << b.Y << " " << b.Z;
}

// Four automatic points on a circle of radius 10 around the origin, seen from above.
Spline Ring(int sampleRate = 30) {
    std::vector<SplinePoint> points;
    ParseValue("0 0 10; 10 0 0; 0 0 -10; -10 0 0", points);
    return Spline(points, true, sampleRate);
}

// Percent 0 lies on +Z and 0.25 on +X, the same way round as the points of Ring. Values beyond 1
// simply go on around.
Vector3 OnCircle(float percent, float radius = 10.0f) {
    const float angle = percent * 2.0f * Pi;
    return {std::sin(angle) * radius, 0.0f, std::cos(angle) * radius};
}

TEST(Spline, PercentIsProportionalToTheDistance) {
    const Spline ring = Ring();
    EXPECT_NEAR(ring.Length(), 20.0f * Pi, 0.03f);
    for (float percent = 0.0f; percent <= 1.0f; percent += 0.0173f) {
        const SplineSample sample = ring.Evaluate(percent);
        ExpectNear(sample.Position, OnCircle(percent), 0.01f);
        // On a circle the direction of travel is the place a quarter of a lap ahead, at radius 1:
        // at percent 0 it is +X.
        ExpectNear(sample.Forward, OnCircle(percent + 0.25f, 1.0f), 0.01f);
        ExpectNear(sample.Right(), OnCircle(percent + 0.5f, 1.0f), 0.01f);  // the ring turns right
        ExpectNear(sample.Rotation() * Vector3::Forward(), sample.Forward, 1e-5f);
    }

    // Handles of very different length: the curve itself runs fast and slow.
    std::vector<SplinePoint> points;
    // The vectors after a position are its handles, as offsets. Along Z the two pieces have the
    // controls 0, 0.1, 1, 10 and 10, 40, 49, 50. They only rise, so the curve never turns back and
    // its length is exactly 50, however unevenly it runs.
    ParseValue("0 0 0, 0 0 0, 0 0 0.1; 0 0 10, 0 0 -9, 0 0 30; 0 0 50, 0 0 -1, 0 0 1", points);
    const Spline open(points, false, 10);
    EXPECT_NEAR(open.Length(), 50.0f, 0.01f);
    for (float percent = 0.0f; percent <= 1.0f; percent += 0.05f)
        ExpectNear(open.Position(percent), {0, 0, percent * 50.0f}, 0.05f);
}

TEST(Spline, RunsThroughItsSeamOrEnds) {
    const Spline ring = Ring();
    ExpectNear(ring.Position(1.25f), ring.Position(0.25f), 1e-4f);
    ExpectNear(ring.Position(-0.25f), ring.Position(0.75f), 1e-4f);
    ExpectNear(ring.Position(0.0f), ring.Position(1.0f), 1e-4f);
    // From 0.9 to 0.1 leads through the seam: 0.1 before it and 0.1 after it.
    EXPECT_NEAR(ring.Length(0.9f, 0.1f), ring.Length() * 0.2f, 0.001f);
    EXPECT_NEAR(ring.Length(0.25f, 0.5f), ring.Length() * 0.25f, 0.001f);

    const Spline line(
        {{SplinePointType::Automatic, {0, 0, 0}, {}, {}}, {SplinePointType::Automatic, {8, 0, 0}, {}, {}}});
    // An open spline has no seam, so a percent outside 0 to 1 stays at the nearer end.
    ExpectNear(line.Position(-3.0f), {0, 0, 0}, 1e-4f);
    ExpectNear(line.Position(0.25f), {2, 0, 0}, 1e-4f);
    ExpectNear(line.Position(7.0f), {8, 0, 0}, 1e-4f);
}

TEST(Spline, ProjectsNearThePreviousPercent) {
    // The tolerance is the same for all rates, so a coarse sampling mustn't make the projection
    // less exact.
    for (const int rate : {30, 9, 3}) {
        const Spline ring = Ring(rate);
        // Laps with a wobble across the road.
        float near = 0.98f;
        for (float travelled = 0.98f; travelled < 3.2f; travelled += 0.007f) {
            // Each result is the starting point of the next search, as for a car that is followed
            // from frame to frame. The point swings up to 3 units off the line to either side.
            near = ring.Project(OnCircle(travelled, 10.0f + 3.0f * std::sin(travelled * 40.0f)), near);
            // Measures the difference around the seam: near 0.01 and travelled 1.01 give -0.5,
            // which Repeat turns into 0.5, the value for no difference.
            EXPECT_NEAR(Repeat(near - travelled + 0.5f, 1.0f), 0.5f, 0.0005f) << rate;
            EXPECT_GE(near, 0.0f);
            EXPECT_LE(near, 1.0f);
        }
    }

    // A hairpin: the other leg is nearer to the point, but the car isn't there.
    std::vector<SplinePoint> points;
    ParseValue("0 0 0; 0 0 20; 0 0 40; 2 0 42; 4 0 40; 4 0 20; 4 0 0", points);
    const Spline hairpin(points, false, 20);
    // 2.5 units from the first leg and 1.5 from the second. With a previous percent of 0.2 the
    // answer stays on the first leg; without one the nearer leg wins.
    const Vector3 beside{2.5f, 0.0f, 20.0f};
    EXPECT_NEAR(hairpin.Position(hairpin.Project(beside, 0.2f)).X, 0.0f, 0.1f);
    EXPECT_NEAR(hairpin.Position(hairpin.Project(beside)).X, 4.0f, 0.1f);
}

TEST(Spline, ReadsPointsFromText) {
    std::vector<SplinePoint> points;
    // A lone position makes an automatic point. Handles that point in opposite directions make a
    // smooth one, even at lengths of 1 and 2, and handles at an angle a broken one. The semicolon
    // at the end adds no fourth point.
    ParseValue(" 1 2 3 ; 4 5 6, -1 0 0, 2 0 0; 7 8 9, 0 0 1, 0 1 0;", points);
    ASSERT_EQ(points.size(), 3u);
    EXPECT_EQ(points[0].Type, SplinePointType::Automatic);
    EXPECT_EQ(points[1].Type, SplinePointType::SmoothFree);
    // Handles are read as offsets but stored as positions: (4, 5, 6) plus (-1, 0, 0).
    EXPECT_EQ(points[1].Handle1, Vector3(3, 5, 6));
    EXPECT_EQ(points[1].Handle2, Vector3(6, 5, 6));
    EXPECT_EQ(points[2].Type, SplinePointType::Broken);

    for (const char* broken : {"1 2", "1 2 x", "1 2 3, 4 5 6"})
        EXPECT_THROW(ParseValue(broken, points), FormatException);
}

TEST(Spline, TakesDegenerateOnes) {
    for (const char* text : {"", "1 2 3", "1 2 3; 1 2 3; 1 2 3"}) {
        std::vector<SplinePoint> points;
        ParseValue(text, points);
        for (const bool isClosed : {false, true}) {
            const Spline spline(points, isClosed);
            EXPECT_EQ(spline.Length(), 0.0f);
            EXPECT_EQ(spline.Position(0.3f), points.empty() ? Vector3{} : Vector3(1, 2, 3)) << text;
            // Even a spline without length must give a direction of length 1, since there is
            // nothing to normalize.
            EXPECT_EQ(spline.Evaluate(0.3f).Forward.Length(), 1.0f) << text;
            // Nothing is expected of the value; the call only has to come back.
            spline.Project({5, 5, 5});
            spline.Project({5, 5, 5}, 0.5f);
        }
    }
    const float none = std::numeric_limits<float>::quiet_NaN();
    for (const bool isClosed : {false, true}) {
        const Spline line({{SplinePointType::Automatic, {0, 0, 0}, {}, {}},
                           {SplinePointType::Automatic, {9, 0, 0}, {}, {}},
                           {SplinePointType::Automatic, {9, 0, 9}, {}, {}}},
                          isClosed);
        // The square of 1e30 is too large for a float, so distances become infinite here. Asking
        // for both bounds also catches a NaN result, because NaN fails either comparison.
        for (const float percent : {line.Project({none, 0, 0}), line.Project({none, 0, 0}, 0.5f),
                                    line.Project({1, 0, 0}, none), line.Project({1e30f, 0, 0})})
            EXPECT_TRUE(percent >= 0.0f && percent <= 1.0f) << percent;
    }
    // Straight up, where no direction is upright.
    const Spline tower(
        {{SplinePointType::Automatic, {0, 0, 0}, {}, {}}, {SplinePointType::Automatic, {0, 9, 0}, {}, {}}});
    // Forward is parallel to the usual up here, so a cross product of the two would be zero. Which
    // way Up points is left open, as long as it has length 1 and is square to Forward.
    const SplineSample sample = tower.Evaluate(0.5f);
    EXPECT_NEAR(sample.Up.Length(), 1.0f, 1e-4f);
    EXPECT_NEAR(Dot(sample.Up, sample.Forward), 0.0f, 1e-4f);
}

}
}
