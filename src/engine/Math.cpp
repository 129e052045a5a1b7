#include "engine/Math.h"

#include <algorithm>

namespace Skelder {

namespace {
template <class V>
float Angle(V a, V b) {
  float lengths = std::sqrt(a.SqrLength() * b.SqrLength());
  if (lengths < 1e-15f) return 0;
  return std::acos(std::clamp(Dot(a, b) / lengths, -1.f, 1.f)) * RadToDeg;
}
}  // namespace

float AngleBetween(Vec2 a, Vec2 b) {
  return Angle(a, b);
}
float AngleBetween(Vec3 a, Vec3 b) {
  return Angle(a, b);
}

float DeltaAngle(float from, float to) {
  float delta = std::fmod(to - from, 360.f);
  if (delta > 180) delta -= 360;
  if (delta <= -180) delta += 360;
  return delta;
}

float LerpAngle(float from, float to, float t) {
  return from + DeltaAngle(from, to) * Clamp01(t);
}

Quat Quat::operator*(Quat o) const {
  return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y - x * o.z + y * o.w + z * o.x,
          w * o.z + x * o.y - y * o.x + z * o.w, w * o.w - x * o.x - y * o.y - z * o.z};
}

Vec3 Quat::operator*(Vec3 v) const {
  Vec3 q{x, y, z};
  Vec3 t = Cross(q, v) * 2;
  return v + t * w + Cross(q, t);
}

Quat Quat::Normalized() const {
  float length = std::sqrt(x * x + y * y + z * z + w * w);
  if (length < 1e-12f) return {};
  return {x / length, y / length, z / length, w / length};
}

Quat Quat::AngleAxis(float degrees, Vec3 axis) {
  float half = degrees * DegToRad / 2;
  Vec3 v = axis.Normalized() * std::sin(half);
  return {v.x, v.y, v.z, std::cos(half)};
}

Quat Quat::Euler(Vec3 degrees) {
  return AngleAxis(degrees.y, {0, 1, 0}) * AngleAxis(degrees.x, {1, 0, 0}) * AngleAxis(degrees.z, {0, 0, 1});
}

Quat Quat::LookRotation(Vec3 forward, Vec3 up) {
  Vec3 f = forward.Normalized();
  if (f == Vec3{}) return {};
  Vec3 r = Cross(up, f).Normalized();
  if (r == Vec3{}) r = Cross(std::abs(f.y) > 0.9f ? Vec3{0, 0, -f.y} : Vec3{0, 1, 0}, f).Normalized();
  Vec3 u = Cross(f, r);
  // Converts the rotation matrix with the columns r, u and f to a quaternion.
  float trace = r.x + u.y + f.z;
  if (trace > 0) {
    float s = std::sqrt(trace + 1) * 2;
    return Quat{(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, s / 4}.Normalized();
  }
  if (r.x > u.y && r.x > f.z) {
    float s = std::sqrt(1 + r.x - u.y - f.z) * 2;
    return Quat{s / 4, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s}.Normalized();
  }
  if (u.y > f.z) {
    float s = std::sqrt(1 + u.y - r.x - f.z) * 2;
    return Quat{(u.x + r.y) / s, s / 4, (f.y + u.z) / s, (f.x - r.z) / s}.Normalized();
  }
  float s = std::sqrt(1 + f.z - r.x - u.y) * 2;
  return Quat{(f.x + r.z) / s, (f.y + u.z) / s, s / 4, (r.y - u.x) / s}.Normalized();
}

Quat Quat::Slerp(Quat a, Quat b, float t) {
  float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  if (dot < 0) {
    b = {-b.x, -b.y, -b.z, -b.w};
    dot = -dot;
  }
  t = Clamp01(t);
  float wa = 1 - t, wb = t;
  if (dot < 0.9995f) {
    float angle = std::acos(dot);
    wa = std::sin(angle * (1 - t)) / std::sin(angle);
    wb = std::sin(angle * t) / std::sin(angle);
  }
  return Quat{a.x * wa + b.x * wb, a.y * wa + b.y * wb, a.z * wa + b.z * wb, a.w * wa + b.w * wb}
      .Normalized();
}

Vec3 Quat::EulerAngles() const {
  Vec3 f = *this * Vec3{0, 0, 1};
  float pitch = std::asin(std::clamp(-f.y, -1.f, 1.f)) * RadToDeg;
  if (std::abs(f.y) > 0.99999f) {
    Vec3 r = *this * Vec3{1, 0, 0};
    return {pitch, std::atan2(-r.z, r.x) * RadToDeg, 0};
  }
  float yaw = std::atan2(f.x, f.z) * RadToDeg;
  Vec3 right = (AngleAxis(yaw, {0, 1, 0}) * AngleAxis(pitch, {1, 0, 0})).Inverse() * (*this * Vec3{1, 0, 0});
  return {pitch, yaw, std::atan2(right.y, right.x) * RadToDeg};
}

float Quat::YawDegrees() const {
  Vec3 f = *this * Vec3{0, 0, 1};
  return std::atan2(f.x, f.z) * RadToDeg;
}

}  // namespace Skelder
