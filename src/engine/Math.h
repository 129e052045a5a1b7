#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Skelder {

// The arena's ground is a plane. The 2D point (x, y) is the 3D point (x, height, y).

struct Vec2 {
  float x = 0, y = 0;

  bool operator==(const Vec2&) const = default;
  Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  Vec2 operator-() const { return {-x, -y}; }
  Vec2 operator*(float s) const { return {x * s, y * s}; }
  Vec2 operator/(float s) const { return {x / s, y / s}; }
  Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  Vec2& operator*=(float s) { return *this = *this * s; }
  float SqrLength() const { return x * x + y * y; }
  float Length() const { return std::sqrt(SqrLength()); }
  // Returns the zero vector for the zero vector.
  Vec2 Normalized() const {
    float length = Length();
    return length > 1e-5f ? *this / length : Vec2{};
  }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;

  bool operator==(const Vec3&) const = default;
  Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
  Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
  Vec3 operator-() const { return {-x, -y, -z}; }
  Vec3 operator*(float s) const { return {x * s, y * s, z * s}; }
  Vec3 operator/(float s) const { return {x / s, y / s, z / s}; }
  Vec3& operator+=(Vec3 o) { return *this = *this + o; }
  Vec3& operator-=(Vec3 o) { return *this = *this - o; }
  Vec3& operator*=(float s) { return *this = *this * s; }
  float SqrLength() const { return x * x + y * y + z * z; }
  float Length() const { return std::sqrt(SqrLength()); }
  Vec3 Normalized() const {
    float length = Length();
    return length > 1e-5f ? *this / length : Vec3{};
  }
};

inline float Dot(Vec2 a, Vec2 b) {
  return a.x * b.x + a.y * b.y;
}
inline float Dot(Vec3 a, Vec3 b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec3 Cross(Vec3 a, Vec3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(Vec2 a, Vec2 b) {
  return (a - b).Length();
}
inline float Distance(Vec3 a, Vec3 b) {
  return (a - b).Length();
}

// The smaller or larger of each coordinate, for example to find the corners of a box around points.
inline Vec2 Min(Vec2 a, Vec2 b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y)};
}
inline Vec2 Max(Vec2 a, Vec2 b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y)};
}
inline Vec3 Min(Vec3 a, Vec3 b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
inline Vec3 Max(Vec3 a, Vec3 b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

inline Vec3 ToVector3(Vec2 v, float height = 0) {
  return {v.x, height, v.y};
}
inline Vec2 ToVector2(Vec3 v) {
  return {v.x, v.z};
}

constexpr float Pi = 3.14159265f;
constexpr float DegToRad = Pi / 180;
constexpr float RadToDeg = 180 / Pi;

inline float Lerp(float a, float b, float t) {
  return a + (b - a) * t;
}
inline Vec2 Lerp(Vec2 a, Vec2 b, float t) {
  return a + (b - a) * t;
}
inline Vec3 Lerp(Vec3 a, Vec3 b, float t) {
  return a + (b - a) * t;
}
inline float Clamp01(float t) {
  return t < 0 ? 0 : t > 1 ? 1 : t;
}

// The angle between two directions in degrees, never negative. Returns 0 if either is the zero vector.
float AngleBetween(Vec2 a, Vec2 b);
float AngleBetween(Vec3 a, Vec3 b);
// The shortest rotation from one angle to another, in degrees: above -180 and up to 180.
float DeltaAngle(float from, float to);
float LerpAngle(float from, float to, float t);

// A rotation. Yaw rotates the forward axis (0, 0, 1) towards (1, 0, 0).
struct Quat {
  float x = 0, y = 0, z = 0, w = 1;

  bool operator==(const Quat&) const = default;
  Quat operator*(Quat o) const;
  Vec3 operator*(Vec3 v) const;
  Quat Inverse() const { return {-x, -y, -z, w}; }
  Quat Normalized() const;

  static Quat AngleAxis(float degrees, Vec3 axis);
  static Quat Yaw(float degrees) { return AngleAxis(degrees, {0, 1, 0}); }
  // Rotates by these degrees around z, then x, then y.
  static Quat Euler(Vec3 degrees);
  // Looks in the direction `forward`. Returns no rotation if it is the zero vector.
  static Quat LookRotation(Vec3 forward, Vec3 up = {0, 1, 0});
  static Quat Slerp(Quat a, Quat b, float t);

  Vec3 EulerAngles() const;
  float YawDegrees() const;
};

// A box whose sides are parallel to the axes.
struct Bounds {
  Vec3 Center;
  Vec3 Extents;  // half of the size
  float Radius() const { return Extents.Length(); }
  static Bounds Around(Vec3 low, Vec3 high) { return {(low + high) / 2, (high - low) / 2}; }
};

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Color&) const = default;
  Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};
inline Color Lerp(Color a, Color b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

}  // namespace Skelder
