#pragma once

#include <cstdint>

#include "engine/Fields.h"
#include "engine/Math.h"

// Compact forms of what a thumb points at.
namespace Skelder {

// A direction in one byte, 255 steps a turn. Its length is lost, and no code stands for angle 0 exactly: a
// zero direction decodes to nearly (1, 0).
struct AngleCode {
  uint8_t Code = 127;

  AngleCode() = default;
  explicit AngleCode(Vec2 direction);
  Vec2 Direction() const;

  bool operator==(const AngleCode&) const = default;
  static constexpr auto Fields = FieldList(Field("Code", &AngleCode::Code));
};

// A shot's direction and how far it is aimed, in steps of 0.01 units up to 327.67.
struct ShotCode {
  AngleCode Angle;
  int16_t Magnitude = 0;

  ShotCode() = default;
  explicit ShotCode(Vec2 shot);
  Vec2 Vector() const;
  // Shortens it to 1, the longest that a thumb can aim.
  void Limit();

  bool operator==(const ShotCode&) const = default;
  static constexpr auto Fields =
      FieldList(Field("Angle", &ShotCode::Angle), Field("Magnitude", &ShotCode::Magnitude));
};

}  // namespace Skelder
