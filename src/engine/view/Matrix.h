#pragma once

#include <array>

#include "engine/Math.h"

namespace Skelder {

class JsonValue;

struct Vec4 {
  float x = 0, y = 0, z = 0, w = 0;

  Vec4() = default;
  constexpr Vec4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
  Vec4(Vec3 v, float w) : x(v.x), y(v.y), z(v.z), w(w) {}
  Vec4(Color c) : x(c.r), y(c.g), z(c.b), w(c.a) {}
  bool operator==(const Vec4&) const = default;
  Vec3 Xyz() const { return {x, y, z}; }
  void ReadFrom(const JsonValue& json);
};

// At[row][column], for vectors that are written as columns.
struct Matrix4 {
  std::array<std::array<float, 4>, 4> At{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

  Matrix4 operator*(const Matrix4& o) const;
  Vec4 operator*(Vec4 v) const;
  Vec3 Point(Vec3 point) const;
  Vec3 Translation() const { return {At[0][3], At[1][3], At[2][3]}; }
  Matrix4 Inverse() const;
  Matrix4 Transposed() const;

  static Matrix4 Place(Vec3 position, Quat rotation, Vec3 scale = {1, 1, 1});
  // Converts to the space of a camera: x points right, y up and z towards the viewer.
  static Matrix4 WorldToCamera(Vec3 position, Quat rotation);
  // Converts from the camera's space to clip space.
  static Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
  static Matrix4 Orthographic(float halfWidth, float halfHeight, float near, float far);
  // Reads four rows: [[1, 0, 0, 0], ...].
  void ReadFrom(const JsonValue& json);
};

// Decides what a matrix of view and projection shows.
class Frustum {
public:
  explicit Frustum(const Matrix4& worldToClip);
  bool Sees(Vec3 center, float radius) const;

private:
  std::array<Vec4, 6> _planes;  // the normals point inwards
};

}  // namespace Skelder
