#include "engine/view/Matrix.h"

#include "engine/Json.h"

namespace Skelder {

void Vec4::ReadFrom(const JsonValue& json) {
  if (!json.IsArray() || json.Size() != 4) json.Fail("[x, y, z, w]");
  auto at = [&](size_t i) { return static_cast<float>(json.At(i).AsNumber()); };
  *this = {at(0), at(1), at(2), at(3)};
}

void Matrix4::ReadFrom(const JsonValue& json) {
  if (!json.IsArray() || json.Size() != At.size()) json.Fail("four rows of four numbers");
  for (size_t row = 0; row < At.size(); row++) {
    const auto numbers = ReadJson<Vec4>(json.At(row));
    At[row] = {numbers.x, numbers.y, numbers.z, numbers.w};
  }
}

Matrix4 Matrix4::operator*(const Matrix4& o) const {
  Matrix4 result;
  for (size_t row = 0; row < 4; row++) {
    for (size_t column = 0; column < 4; column++) {
      result.At[row][column] = At[row][0] * o.At[0][column] + At[row][1] * o.At[1][column] +
                               At[row][2] * o.At[2][column] + At[row][3] * o.At[3][column];
    }
  }
  return result;
}

Vec4 Matrix4::operator*(Vec4 v) const {
  auto row = [&](size_t i) { return At[i][0] * v.x + At[i][1] * v.y + At[i][2] * v.z + At[i][3] * v.w; };
  return {row(0), row(1), row(2), row(3)};
}

Vec3 Matrix4::Point(Vec3 point) const {
  Vec4 v = *this * Vec4(point, 1);
  return {v.x, v.y, v.z};
}

Matrix4 Matrix4::Transposed() const {
  Matrix4 result;
  for (size_t row = 0; row < 4; row++)
    for (size_t column = 0; column < 4; column++) result.At[row][column] = At[column][row];
  return result;
}

Matrix4 Matrix4::Inverse() const {
  // Gauss-Jordan elimination with the largest pivot. If there is no inverse, returns the identity.
  Matrix4 left = *this, right;
  for (size_t column = 0; column < 4; column++) {
    size_t pivot = column;
    for (size_t row = column + 1; row < 4; row++)
      if (std::abs(left.At[row][column]) > std::abs(left.At[pivot][column])) pivot = row;
    if (left.At[pivot][column] == 0) return {};
    std::swap(left.At[pivot], left.At[column]);
    std::swap(right.At[pivot], right.At[column]);
    float scale = 1 / left.At[column][column];
    for (size_t i = 0; i < 4; i++) {
      left.At[column][i] *= scale;
      right.At[column][i] *= scale;
    }
    for (size_t row = 0; row < 4; row++) {
      if (row == column) continue;
      float factor = left.At[row][column];
      for (size_t i = 0; i < 4; i++) {
        left.At[row][i] -= factor * left.At[column][i];
        right.At[row][i] -= factor * right.At[column][i];
      }
    }
  }
  return right;
}

Matrix4 Matrix4::Place(Vec3 position, Quat q, Vec3 scale) {
  float xx = q.x * q.x, yy = q.y * q.y, zz = q.z * q.z;
  float xy = q.x * q.y, xz = q.x * q.z, yz = q.y * q.z;
  float wx = q.w * q.x, wy = q.w * q.y, wz = q.w * q.z;
  Matrix4 m;
  m.At[0] = {(1 - 2 * (yy + zz)) * scale.x, 2 * (xy - wz) * scale.y, 2 * (xz + wy) * scale.z, position.x};
  m.At[1] = {2 * (xy + wz) * scale.x, (1 - 2 * (xx + zz)) * scale.y, 2 * (yz - wx) * scale.z, position.y};
  m.At[2] = {2 * (xz - wy) * scale.x, 2 * (yz + wx) * scale.y, (1 - 2 * (xx + yy)) * scale.z, position.z};
  return m;
}

Matrix4 Matrix4::WorldToCamera(Vec3 position, Quat rotation) {
  Quat inverse = rotation.Inverse();
  Matrix4 m = Place(inverse * -position, inverse);
  for (float& value : m.At[2]) value = -value;  // the camera looks along the negative z axis
  return m;
}

Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float near, float far) {
  float f = 1 / std::tan(verticalDegrees * DegToRad / 2);
  Matrix4 m;
  m.At[0] = {f / aspect, 0, 0, 0};
  m.At[1] = {0, f, 0, 0};
  m.At[2] = {0, 0, (far + near) / (near - far), 2 * far * near / (near - far)};
  m.At[3] = {0, 0, -1, 0};
  return m;
}

Matrix4 Matrix4::Orthographic(float halfWidth, float halfHeight, float near, float far) {
  Matrix4 m;
  m.At[0] = {1 / halfWidth, 0, 0, 0};
  m.At[1] = {0, 1 / halfHeight, 0, 0};
  m.At[2] = {0, 0, 2 / (near - far), (far + near) / (near - far)};
  return m;
}

Frustum::Frustum(const Matrix4& m) {
  for (size_t i = 0; i < 6; i++) {
    float sign = i % 2 ? -1.f : 1.f;
    const auto& row = m.At[i / 2];
    Vec4 plane(m.At[3][0] + sign * row[0], m.At[3][1] + sign * row[1], m.At[3][2] + sign * row[2],
               m.At[3][3] + sign * row[3]);
    float length = plane.Xyz().Length();
    if (length > 0) plane = {plane.x / length, plane.y / length, plane.z / length, plane.w / length};
    _planes[i] = plane;
  }
}

bool Frustum::Sees(Vec3 c, float radius) const {
  for (const Vec4& plane : _planes)
    if (plane.x * c.x + plane.y * c.y + plane.z * c.z + plane.w < -radius) return false;
  return true;
}

}  // namespace Skelder
