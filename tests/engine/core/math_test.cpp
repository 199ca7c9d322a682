/*
 * Pins down the conventions of the vectors, rotations, matrices and roundings: angles are in
 * degrees and a positive yaw turns forward towards right. Several tests go there and back, from
 * angles to a rotation and from a point through a matrix and its inverse, and compare within a
 * tolerance because floats lose a little on the way.
 */
#include "engine/core/math.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

void ExpectNear(Vector3 actual, Vector3 expected, float tolerance = 1e-4f) {
    EXPECT_NEAR(actual.X, expected.X, tolerance);
    EXPECT_NEAR(actual.Y, expected.Y, tolerance);
    EXPECT_NEAR(actual.Z, expected.Z, tolerance);
}

TEST(Math, PositiveYawTurnsRight) {
    ExpectNear(Quaternion::Euler({0, 90, 0}) * Vector3::Forward(), Vector3::Right());
}

TEST(Math, EulerAnglesReadBack) {
    // Angles read back between 0 and 360, so a pitch of 350 must return as 350 and not as -10.
    for (const Vector3 angles : {Vector3{30, 40, 50}, {350, 120, 10}, {10, 359, 300}, {0, 0, 90}, {80, 200, 5}})
        ExpectNear(Quaternion::Euler(angles).EulerAngles(), angles, 0.01f);
}

TEST(Math, LookRotationTurnsForwardAndKeepsUp) {
    const Vector3 forward = Vector3{1, 2, 3}.Normalized();
    const Quaternion rotation = Quaternion::LookRotation(forward);
    ExpectNear(rotation * Vector3::Forward(), forward);
    // A right axis with no height means that the rotation has no roll.
    EXPECT_NEAR((rotation * Vector3::Right()).Y, 0.0f, 1e-5f);
    EXPECT_EQ(Quaternion::LookRotation({}), Quaternion::Identity());
}

TEST(Math, MatrixAndItsInverseGiveThePointBack) {
    const Matrix4 place = Matrix4::Place({1, 2, 3}, Quaternion::Euler({10, 20, 30}), {2, 3, 4});
    // The tolerance is wider here, since scale, rotation, offset and inverse add up their errors.
    ExpectNear(place.Inverse().Point(place.Point({5, -6, 7})), {5, -6, 7}, 1e-3f);
    ExpectNear(place.Rotation().EulerAngles(), {10, 20, 30}, 0.01f);
    const Matrix4 view = Matrix4::Perspective(60, 1.5f, 0.3f, 100);
    // Depth runs from -1 at the near plane, 0.3, to 1 at the far plane, 100.
    EXPECT_NEAR(view.Project({0, 0, 0.3f}).Z, -1.0f, 1e-4f);
    EXPECT_NEAR(view.Project({0, 0, 100}).Z, 1.0f, 1e-4f);
}

TEST(Math, Roundings) {
    struct Case {
        double Value;
        int HalfEven;
        int HalfAway;
    };
    // Halves tell the two apart: 2.5 becomes 2 by the even rule and 3 away from zero. 1e12 doesn't
    // fit an int and stops at the largest one.
    for (const auto& [value, even, away] : std::initializer_list<Case>{{0.5, 0, 1},
                                                                       {1.5, 2, 2},
                                                                       {2.5, 2, 3},
                                                                       {-0.5, 0, -1},
                                                                       {-1.5, -2, -2},
                                                                       {-2.5, -2, -3},
                                                                       {1.49, 1, 1},
                                                                       {1e12, 2147483647, 2147483647}}) {
        EXPECT_EQ(RoundHalfEven(value), even) << value;
        EXPECT_EQ(RoundHalfAway(value), away) << value;
    }
    EXPECT_EQ(SaturateToInt32(-1e300), std::numeric_limits<int>::min());
    EXPECT_EQ(SaturateToInt32(std::nan("")), 0);
}

TEST(Math, DegenerateAnglesAreZero) {
    EXPECT_EQ(Angle(Vector3{}, Vector3::Up()), 0.0f);
    // A length of 1e-6 counts as zero, so the result is the zero vector and not {1, 0, 0}.
    EXPECT_EQ(Vector3(1e-6f, 0, 0).Normalized(), Vector3{});
    EXPECT_FLOAT_EQ(SignedAngle(Vector3::Forward(), Vector3::Right(), Vector3::Up()), 90.0f);
    // The short way crosses 360: 10 - 350 = -340, and a full turn more gives 20.
    EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20.0f);
}

}
