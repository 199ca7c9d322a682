/*
 * Angles between directions, rotations as quaternions, 4x4 matrices, and rounding that stays
 * within the integer range. Public angles are in degrees and turned into radians inside. Matrices
 * are stored column by column, so row r of column c is M[c * 4 + r]. In products of quaternions as
 * of matrices, the right factor acts first. Rotating a point presumes a unit quaternion, which is
 * why the blending functions normalize their results.
 */
#include "engine/core/math.h"

#include <algorithm>
#include <limits>

namespace Engine {

// The vectors may have any length: (1,0,0) and (0,2,0) give lengths 2, cosine 0 and 90 degrees. A
// zero vector gives 0. Rounding can push the cosine just past 1, where acos would be undefined,
// hence the clamp.
float Angle(Vector3 from, Vector3 to) {
    const float lengths = std::sqrt(from.SqrLength() * to.SqrLength());
    if (lengths < 1e-15f) return 0.0f;
    return std::acos(Clamp(Dot(from, to) / lengths, -1.0f, 1.0f)) * RadToDeg;
}

// The cross product tells the side: from X to Y is 90 around Z and -90 around the opposite axis.
float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) {
    return Dot(axis, Cross(from, to)) < 0.0f ? -Angle(from, to) : Angle(from, to);
}

// Dividing by the squared length allows a normal of any length: (1,2,3) with normal (0,2,0)
// subtracts 4/4 of the normal and leaves (1,0,3). Without a usable normal the vector comes back
// unchanged.
Vector3 ProjectOnPlane(Vector3 vector, Vector3 normal) {
    const float squared = normal.SqrLength();
    return squared < 1e-15f ? vector : vector - normal * (Dot(vector, normal) / squared);
}

// Turns around Z first, then X, then Y. EulerAngles takes the rotation apart in the same order, so
// change both together.
Quaternion Quaternion::Euler(Vector3 degrees) {
    return AngleAxis(degrees.Y, Vector3::Up()) * AngleAxis(degrees.X, Vector3::Right()) *
           AngleAxis(degrees.Z, Vector3::Forward());
}

// A quaternion holds the half angle: 180 degrees around Y gives (0,1,0,0).
Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    axis = axis.Normalized();
    const float half = degrees * DegToRad * 0.5f;
    const float sine = std::sin(half);
    return {axis.X * sine, axis.Y * sine, axis.Z * sine, std::cos(half)};
}

namespace {
// From three perpendicular unit axes.
Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z) {
    // The trace is 4W² - 1, so s is 4W; without any rotation it is 3, s is 4 and W is 1. With a
    // small W the division would lose precision, so the other branches start from the largest of
    // X, Y and Z instead.
    const float trace = x.X + y.Y + z.Z;
    if (trace > 0.0f) {
        const float s = std::sqrt(trace + 1.0f) * 2.0f;
        return {(y.Z - z.Y) / s, (z.X - x.Z) / s, (x.Y - y.X) / s, 0.25f * s};
    }
    if (x.X > y.Y && x.X > z.Z) {
        const float s = std::sqrt(1.0f + x.X - y.Y - z.Z) * 2.0f;
        return {0.25f * s, (y.X + x.Y) / s, (z.X + x.Z) / s, (y.Z - z.Y) / s};
    }
    if (y.Y > z.Z) {
        const float s = std::sqrt(1.0f + y.Y - x.X - z.Z) * 2.0f;
        return {(y.X + x.Y) / s, 0.25f * s, (z.Y + y.Z) / s, (z.X - x.Z) / s};
    }
    const float s = std::sqrt(1.0f + z.Z - x.X - y.Y) * 2.0f;
    return {(z.X + x.Z) / s, (z.Y + y.Z) / s, 0.25f * s, (x.Y - y.X) / s};
}
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    const Vector3 z = forward.Normalized();
    if (z == Vector3{}) return {};
    Vector3 x = Cross(up, z).Normalized();
    // Up is zero or parallel to forward, so another axis has to stand in. Forward is taken for
    // steep directions, since Up would be nearly parallel to those again.
    if (x == Vector3{}) x = Cross(std::fabs(z.Y) > 0.9f ? Vector3::Forward() : Vector3::Up(), z).Normalized();
    // The second axis is computed anew, so the given up needn't be perpendicular to forward.
    return FromAxes(x, Cross(z, x), z);
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to) {
    from = from.Normalized();
    to = to.Normalized();
    const float cosine = Dot(from, to);
    // For opposite directions both the cross product and 1 + cosine vanish and leave nothing to
    // normalize. Any axis perpendicular to from will do for the half turn; Up replaces Right when
    // from lies along Right.
    if (cosine < -0.99999f) {
        Vector3 axis = Cross(Vector3::Right(), from);
        if (axis.SqrLength() < 1e-6f) axis = Cross(Vector3::Up(), from);
        return AngleAxis(180.0f, axis);
    }
    // Normalizing halves the angle without trigonometry: at 90 degrees the axis has length 1 and W
    // is 1, which become 0.707 each, the sine and cosine of 45 degrees.
    const Vector3 axis = Cross(from, to);
    return Quaternion{axis.X, axis.Y, axis.Z, 1.0f + cosine}.Normalized();
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(X * X + Y * Y + Z * Z + W * W);
    return length > 1e-8f ? Quaternion{X / length, Y / length, Z / length, W / length} : Quaternion{};
}

Vector3 Quaternion::EulerAngles() const {
    const Vector3 forward = *this * Vector3::Forward();
    // A positive turn around X lowers the forward direction, hence the minus.
    const float pitch = std::asin(Clamp(-forward.Y, -1.0f, 1.0f));
    float yaw = 0.0f;
    float roll = 0.0f;
    // Both heights used for the roll carry the cosine of the pitch, which cancels out in atan2.
    // Looking straight up or down it is zero, and yaw and roll turn around the same line; the
    // whole turn then goes to yaw.
    if (std::fabs(forward.Y) < 0.99999f) {
        yaw = std::atan2(forward.X, forward.Z);
        roll = std::atan2((*this * Vector3::Right()).Y, (*this * Vector3::Up()).Y);
    } else {
        const Vector3 right = *this * Vector3::Right();
        yaw = std::atan2(-right.Z, right.X);
    }
    return {Repeat(pitch * RadToDeg, 360.0f), Repeat(yaw * RadToDeg, 360.0f), Repeat(roll * RadToDeg, 360.0f)};
}

Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.W * b.X + a.X * b.W + a.Y * b.Z - a.Z * b.Y, a.W * b.Y + a.Y * b.W + a.Z * b.X - a.X * b.Z,
            a.W * b.Z + a.Z * b.W + a.X * b.Y - a.Y * b.X, a.W * b.W - a.X * b.X - a.Y * b.Y - a.Z * b.Z};
}

// The product of rotation, point and inverse rotation, shortened for unit quaternions. A half turn
// around Y takes (1,0,0) to twice = (0,0,-2), and the last cross product adds (-2,0,0), which
// makes (-1,0,0).
Vector3 operator*(const Quaternion& rotation, Vector3 point) {
    const Vector3 axis{rotation.X, rotation.Y, rotation.Z};
    const Vector3 twice = Cross(axis, point) * 2.0f;
    return point + twice * rotation.W + Cross(axis, twice);
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
    t = Clamp01(t);
    float cosine = a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;
    // A quaternion and its negative are the same rotation; flipping the sign takes the shorter way
    // round.
    const float sign = cosine < 0.0f ? -1.0f : 1.0f;
    cosine *= sign;
    float first = 1.0f - t;
    float second = t;
    // For nearly equal rotations the sine comes close to zero, so the linear weights stay in use.
    if (cosine < 0.9995f) {
        const float angle = std::acos(cosine);
        const float sine = std::sin(angle);
        first = std::sin(first * angle) / sine;
        second = std::sin(second * angle) / sine;
    }
    second *= sign;
    return Quaternion{a.X * first + b.X * second, a.Y * first + b.Y * second, a.Z * first + b.Z * second,
                      a.W * first + b.W * second}
        .Normalized();
}

// Blends linearly and normalizes, without trigonometry, so the speed of turning varies a little
// along the way. The negative weight takes the shorter way, as the sign in Slerp does.
Quaternion Nlerp(const Quaternion& a, const Quaternion& b, float t) {
    t = Clamp01(t);
    const float side = a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W < 0.0f ? -t : t;
    return Quaternion{a.X * (1.0f - t) + b.X * side, a.Y * (1.0f - t) + b.Y * side, a.Z * (1.0f - t) + b.Z * side,
                      a.W * (1.0f - t) + b.W * side}
        .Normalized();
}

// The product gives the cosine of half the angle, hence the doubling; its sign is dropped because
// opposite quaternions are the same rotation. Differences below about 0.16 degrees count as 0.
float Angle(const Quaternion& a, const Quaternion& b) {
    const float cosine = std::fabs(a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W);
    return cosine > 0.999999f ? 0.0f : std::acos(std::min(cosine, 1.0f)) * 2.0f * RadToDeg;
}

// Scales first, then rotates, then moves: the columns are the scaled, rotated axes and the
// position.
Matrix4 Matrix4::Place(Vector3 position, const Quaternion& rotation, Vector3 scale) {
    const Vector3 x = rotation * Vector3::Right() * scale.X;
    const Vector3 y = rotation * Vector3::Up() * scale.Y;
    const Vector3 z = rotation * Vector3::Forward() * scale.Z;
    return {{x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, position.X, position.Y, position.Z, 1}};
}

// The 1 in M[11] makes w the depth of the point, by which Project divides. Depth runs from -1 to
// 1: with planes at 1 and 3, z = 1 gives (2 - 3) / 1 and z = 3 gives (6 - 3) / 3. The planes must
// differ.
Matrix4 Matrix4::Perspective(float verticalFieldOfView, float aspect, float nearPlane, float farPlane) {
    const float f = 1.0f / std::tan(verticalFieldOfView * DegToRad * 0.5f);
    const float depth = farPlane - nearPlane;
    return {{f / aspect, 0, 0, 0, 0, f, 0, 0, 0, 0, (farPlane + nearPlane) / depth, 1, 0, 0,
             -2.0f * farPlane * nearPlane / depth, 0}};
}

// Maps each range to -1 to 1: between 0 and 800, x = 200 becomes 0.5 - 1 = -0.5. No range may be
// empty.
Matrix4 Matrix4::Orthographic(float left, float right, float bottom, float top, float nearPlane, float farPlane) {
    const float width = right - left;
    const float height = top - bottom;
    const float depth = farPlane - nearPlane;
    return {{2.0f / width, 0, 0, 0, 0, 2.0f / height, 0, 0, 0, 0, 2.0f / depth, 0, -(right + left) / width,
             -(top + bottom) / height, -(farPlane + nearPlane) / depth, 1}};
}

// Leaves out the division by w; points seen through Perspective need Project.
Vector3 Matrix4::Point(Vector3 p) const {
    return {M[0] * p.X + M[4] * p.Y + M[8] * p.Z + M[12], M[1] * p.X + M[5] * p.Y + M[9] * p.Z + M[13],
            M[2] * p.X + M[6] * p.Y + M[10] * p.Z + M[14]};
}

// Leaves out the translation in M[12] to M[14], as a direction has no place.
Vector3 Matrix4::Direction(Vector3 p) const {
    return {M[0] * p.X + M[4] * p.Y + M[8] * p.Z, M[1] * p.X + M[5] * p.Y + M[9] * p.Z,
            M[2] * p.X + M[6] * p.Y + M[10] * p.Z};
}

Vector3 Matrix4::Project(Vector3 p) const {
    const float w = M[3] * p.X + M[7] * p.Y + M[11] * p.Z + M[15];
    return std::fabs(w) < 1e-12f ? Vector3{} : Point(p) / w;
}

Matrix4 Matrix4::Inverse() const {
    // Cofactors by pairs of rows.
    const auto at = [this](int row, int column) { return double(M[column * 4 + row]); };
    // The s values are the 2x2 determinants of the upper two rows, the c values those of the lower
    // two. They are shared by the determinant and all sixteen cofactors, and kept in double until
    // set rounds the results.
    const double s0 = at(0, 0) * at(1, 1) - at(1, 0) * at(0, 1), s1 = at(0, 0) * at(1, 2) - at(1, 0) * at(0, 2);
    const double s2 = at(0, 0) * at(1, 3) - at(1, 0) * at(0, 3), s3 = at(0, 1) * at(1, 2) - at(1, 1) * at(0, 2);
    const double s4 = at(0, 1) * at(1, 3) - at(1, 1) * at(0, 3), s5 = at(0, 2) * at(1, 3) - at(1, 2) * at(0, 3);
    const double c5 = at(2, 2) * at(3, 3) - at(3, 2) * at(2, 3), c4 = at(2, 1) * at(3, 3) - at(3, 1) * at(2, 3);
    const double c3 = at(2, 1) * at(3, 2) - at(3, 1) * at(2, 2), c2 = at(2, 0) * at(3, 3) - at(3, 0) * at(2, 3);
    const double c1 = at(2, 0) * at(3, 2) - at(3, 0) * at(2, 2), c0 = at(2, 0) * at(3, 1) - at(3, 0) * at(2, 1);
    const double determinant = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
    // Only a determinant of exactly zero yields the default matrix; nearly singular ones are still
    // inverted.
    if (determinant == 0.0) return {};
    const double d = 1.0 / determinant;
    Matrix4 result;
    const auto set = [&result, d](int row, int column, double value) { result.M[column * 4 + row] = float(value * d); };
    set(0, 0, at(1, 1) * c5 - at(1, 2) * c4 + at(1, 3) * c3);
    set(0, 1, -at(0, 1) * c5 + at(0, 2) * c4 - at(0, 3) * c3);
    set(0, 2, at(3, 1) * s5 - at(3, 2) * s4 + at(3, 3) * s3);
    set(0, 3, -at(2, 1) * s5 + at(2, 2) * s4 - at(2, 3) * s3);
    set(1, 0, -at(1, 0) * c5 + at(1, 2) * c2 - at(1, 3) * c1);
    set(1, 1, at(0, 0) * c5 - at(0, 2) * c2 + at(0, 3) * c1);
    set(1, 2, -at(3, 0) * s5 + at(3, 2) * s2 - at(3, 3) * s1);
    set(1, 3, at(2, 0) * s5 - at(2, 2) * s2 + at(2, 3) * s1);
    set(2, 0, at(1, 0) * c4 - at(1, 1) * c2 + at(1, 3) * c0);
    set(2, 1, -at(0, 0) * c4 + at(0, 1) * c2 - at(0, 3) * c0);
    set(2, 2, at(3, 0) * s4 - at(3, 1) * s2 + at(3, 3) * s0);
    set(2, 3, -at(2, 0) * s4 + at(2, 1) * s2 - at(2, 3) * s0);
    set(3, 0, -at(1, 0) * c3 + at(1, 1) * c1 - at(1, 2) * c0);
    set(3, 1, at(0, 0) * c3 - at(0, 1) * c1 + at(0, 2) * c0);
    set(3, 2, -at(3, 0) * s3 + at(3, 1) * s1 - at(3, 2) * s0);
    set(3, 3, at(2, 0) * s3 - at(2, 1) * s1 + at(2, 2) * s0);
    return result;
}

// Lengths have no sign, so a mirrored axis comes back with a positive scale.
Vector3 Matrix4::LossyScale() const {
    return {Vector3{M[0], M[1], M[2]}.Length(), Vector3{M[4], M[5], M[6]}.Length(),
            Vector3{M[8], M[9], M[10]}.Length()};
}

// LookRotation normalizes the axes, which removes the scale. The first column isn't read, so
// mirroring along it is lost.
Quaternion Matrix4::Rotation() const {
    const Vector3 up{M[4], M[5], M[6]};
    return Quaternion::LookRotation({M[8], M[9], M[10]}, up);
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    Matrix4 result;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row) {
            float sum = 0.0f;
            for (int k = 0; k < 4; ++k)
                sum += a.M[k * 4 + row] * b.M[column * 4 + k];
            result.M[column * 4 + row] = sum;
        }
    return result;
}

// 2.5 has the even floor 2 and stays there, 3.5 goes up to 4, and -2.5 goes from floor -3 up to
// -2.
std::int32_t RoundHalfEven(double value) {
    const double floor = std::floor(value);
    const double rest = value - floor;
    const bool up = rest > 0.5 || (rest == 0.5 && std::fmod(floor, 2.0) != 0.0);
    return SaturateToInt32(up ? floor + 1.0 : floor);
}

// Relies on the conversion cutting off the fraction: -2.5 becomes -3.0, and 2.4 becomes 2.9 and
// then 2.
std::int32_t RoundHalfAway(double value) {
    return SaturateToInt32(value < 0.0 ? value - 0.5 : value + 0.5);
}

// Converting a double outside the range is undefined in C++, so the bounds come first. NaN fails
// both comparisons and needs its own test.
std::int32_t SaturateToInt32(double value) {
    if (std::isnan(value)) return 0;
    if (value <= double(std::numeric_limits<std::int32_t>::min())) return std::numeric_limits<std::int32_t>::min();
    if (value >= double(std::numeric_limits<std::int32_t>::max())) return std::numeric_limits<std::int32_t>::max();
    return std::int32_t(value);
}

std::int64_t SaturateToInt64(double value) {
    if (std::isnan(value)) return 0;
    if (value <= -9223372036854775808.0) return std::numeric_limits<std::int64_t>::min();
    // As a double this bound is rounded up to 2^63, the first value that no longer fits, so the
    // comparison has to include equality.
    if (value >= 9223372036854775807.0) return std::numeric_limits<std::int64_t>::max();
    return std::int64_t(value);
}

}
