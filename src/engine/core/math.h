#pragma once

#include <array>
#include <cmath>
#include <cstdint>

// Left-handed space: +X right, +Y up, +Z forward, positive yaw turns right. Angles are in degrees unless a name says
// otherwise. Everything is strict single precision.
namespace Engine {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegToRad = Pi / 180.0f;
inline constexpr float RadToDeg = 180.0f / Pi;

inline float Clamp(float value, float low, float high) {
    return value < low ? low : value > high ? high : value;
}
inline float Clamp01(float value) {
    return Clamp(value, 0.0f, 1.0f);
}
inline float Lerp(float a, float b, float t) {
    return a + (b - a) * Clamp01(t);
}
inline float LerpUnclamped(float a, float b, float t) {
    return a + (b - a) * t;
}
// Moves towards the target by at most the given step.
inline float MoveTowards(float current, float target, float step) {
    return std::fabs(target - current) <= step ? target : current + std::copysign(step, target - current);
}
// The value in [0, length), also for negative ones.
inline float Repeat(float value, float length) {
    const float rest = value - std::floor(value / length) * length;
    return rest >= length || rest < 0.0f ? 0.0f : rest;
}
// The shortest way from one angle to another, in (-180, 180].
inline float DeltaAngle(float from, float to) {
    const float delta = Repeat(to - from, 360.0f);
    return delta > 180.0f ? delta - 360.0f : delta;
}

struct Vector2 {
    float X = 0.0f;
    float Y = 0.0f;

    bool operator==(const Vector2&) const = default;
    Vector2 operator-() const { return {-X, -Y}; }
    Vector2& operator+=(Vector2 other) { return *this = {X + other.X, Y + other.Y}; }
    Vector2& operator-=(Vector2 other) { return *this = {X - other.X, Y - other.Y}; }
    float SqrLength() const { return X * X + Y * Y; }
    float Length() const { return std::sqrt(SqrLength()); }
};
inline Vector2 operator+(Vector2 a, Vector2 b) {
    return {a.X + b.X, a.Y + b.Y};
}
inline Vector2 operator-(Vector2 a, Vector2 b) {
    return {a.X - b.X, a.Y - b.Y};
}
inline Vector2 operator*(Vector2 a, Vector2 b) {
    return {a.X * b.X, a.Y * b.Y};
}
inline Vector2 operator*(Vector2 a, float s) {
    return {a.X * s, a.Y * s};
}
inline Vector2 operator*(float s, Vector2 a) {
    return a * s;
}
inline Vector2 operator/(Vector2 a, float s) {
    return {a.X / s, a.Y / s};
}
inline Vector2 Lerp(Vector2 a, Vector2 b, float t) {
    return a + (b - a) * Clamp01(t);
}

struct Vector3 {
    float X = 0.0f;
    float Y = 0.0f;
    float Z = 0.0f;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0.0f) : X(x), Y(y), Z(z) {}
    constexpr Vector3(Vector2 v, float z = 0.0f) : X(v.X), Y(v.Y), Z(z) {}

    static constexpr Vector3 Zero() { return {0, 0, 0}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }

    bool operator==(const Vector3&) const = default;
    Vector3 operator-() const { return {-X, -Y, -Z}; }
    Vector3& operator+=(Vector3 o) { return *this = {X + o.X, Y + o.Y, Z + o.Z}; }
    Vector3& operator-=(Vector3 o) { return *this = {X - o.X, Y - o.Y, Z - o.Z}; }
    Vector3& operator*=(float s) { return *this = {X * s, Y * s, Z * s}; }
    Vector2 XY() const { return {X, Y}; }
    float SqrLength() const { return X * X + Y * Y + Z * Z; }
    float Length() const { return std::sqrt(SqrLength()); }
    // A vector of length up to 1e-5 has no direction and gives zero.
    Vector3 Normalized() const {
        const float length = Length();
        return length > 1e-5f ? Vector3{X / length, Y / length, Z / length} : Vector3{};
    }
};
inline Vector3 operator+(Vector3 a, Vector3 b) {
    return {a.X + b.X, a.Y + b.Y, a.Z + b.Z};
}
inline Vector3 operator-(Vector3 a, Vector3 b) {
    return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
}
inline Vector3 operator*(Vector3 a, float s) {
    return {a.X * s, a.Y * s, a.Z * s};
}
inline Vector3 operator*(float s, Vector3 a) {
    return a * s;
}
inline Vector3 operator/(Vector3 a, float s) {
    return {a.X / s, a.Y / s, a.Z / s};
}
inline Vector3 Scale(Vector3 a, Vector3 b) {
    return {a.X * b.X, a.Y * b.Y, a.Z * b.Z};
}
inline float Dot(Vector3 a, Vector3 b) {
    return a.X * b.X + a.Y * b.Y + a.Z * b.Z;
}
inline Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
}
inline float Distance(Vector3 a, Vector3 b) {
    return (a - b).Length();
}
inline Vector3 Lerp(Vector3 a, Vector3 b, float t) {
    return a + (b - a) * Clamp01(t);
}
inline Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t) {
    return a + (b - a) * t;
}
// Between 0 and 180; 0 when one of them has no direction.
float Angle(Vector3 from, Vector3 to);
// Negative when the way from one to the other turns against the axis.
float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);
Vector3 ProjectOnPlane(Vector3 vector, Vector3 normal);

struct Quaternion {
    float X = 0.0f;
    float Y = 0.0f;
    float Z = 0.0f;
    float W = 1.0f;

    static constexpr Quaternion Identity() { return {}; }
    // Applied in the order z, x, y.
    static Quaternion Euler(Vector3 degrees);
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    // Looks along forward; identity when forward has no direction.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up());
    static Quaternion FromTo(Vector3 from, Vector3 to);

    bool operator==(const Quaternion&) const = default;
    Quaternion Inverse() const { return {-X, -Y, -Z, W}; }
    Quaternion Normalized() const;
    // Each in 0..360.
    Vector3 EulerAngles() const;
};
// The right one is applied first.
Quaternion operator*(const Quaternion& a, const Quaternion& b);
Vector3 operator*(const Quaternion& rotation, Vector3 point);
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
// The same way, a little faster in its middle, and quicker to work out.
Quaternion Nlerp(const Quaternion& a, const Quaternion& b, float t);
float Angle(const Quaternion& a, const Quaternion& b);

// Column-major, as the graphics card reads it: M[column * 4 + row].
struct Matrix4 {
    std::array<float, 16> M{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix4 Place(Vector3 position, const Quaternion& rotation, Vector3 scale);
    // Depth from -1 at the near plane to 1 at the far plane; the camera looks along +Z.
    static Matrix4 Perspective(float verticalFieldOfView, float aspect, float nearPlane, float farPlane);
    static Matrix4 Orthographic(float left, float right, float bottom, float top, float nearPlane, float farPlane);

    bool operator==(const Matrix4&) const = default;
    Vector3 Point(Vector3 point) const;       // with translation
    Vector3 Direction(Vector3 vector) const;  // without
    Vector3 Project(Vector3 point) const;     // divided by w
    Matrix4 Inverse() const;                  // identity when there is none
    Vector3 Translation() const { return {M[12], M[13], M[14]}; }
    Vector3 LossyScale() const;
    Quaternion Rotation() const;  // without the scale; a mirrored matrix gives the rotation of its unmirrored twin
};
Matrix4 operator*(const Matrix4& a, const Matrix4& b);

struct Color {
    float R = 1.0f;
    float G = 1.0f;
    float B = 1.0f;
    float A = 1.0f;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }
    // From 0xRRGGBBAA.
    static constexpr Color Hex(std::uint32_t rgba) {
        return {float(rgba >> 24) / 255.0f, float((rgba >> 16) & 255) / 255.0f, float((rgba >> 8) & 255) / 255.0f,
                float(rgba & 255) / 255.0f};
    }
    bool operator==(const Color&) const = default;
    Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
};
inline Color operator*(Color a, Color b) {
    return {a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A};
}
inline Color Lerp(Color a, Color b, float t) {
    t = Clamp01(t);
    return {a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t};
}

// Left bottom corner and size.
struct Rect {
    float X = 0.0f;
    float Y = 0.0f;
    float Width = 0.0f;
    float Height = 0.0f;

    bool operator==(const Rect&) const = default;
    Vector2 Min() const { return {X, Y}; }
    Vector2 Max() const { return {X + Width, Y + Height}; }
    Vector2 Size() const { return {Width, Height}; }
    Vector2 Center() const { return {X + Width * 0.5f, Y + Height * 0.5f}; }
    bool Contains(Vector2 p) const { return p.X >= X && p.Y >= Y && p.X < X + Width && p.Y < Y + Height; }
};

struct Ray {
    Vector3 Origin;
    Vector3 Direction;
};

// Halves go to the even neighbour.
std::int32_t RoundHalfEven(double value);
// Halves go away from zero.
std::int32_t RoundHalfAway(double value);
// Toward zero; values out of range give the nearest limit, not-a-number gives 0.
std::int32_t SaturateToInt32(double value);
std::int64_t SaturateToInt64(double value);

}
