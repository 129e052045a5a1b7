#pragma once

#include <cstdint>

#include "engine/Fields.h"
#include "engine/Math.h"

// Compact forms for the directions that players aim in.
namespace Skelder {

// A direction in one byte: 255 steps for a full turn, without a length. No code means exactly 0 degrees, so a
// zero direction is decoded as nearly (1, 0).
struct AngleCode {
  uint8_t Code = 127;

  AngleCode() = default;
  explicit AngleCode(Vec2 direction);
  Vec2 Direction() const;

  bool operator==(const AngleCode&) const = default;
  static constexpr auto Fields = FieldList(Field("Code", &AngleCode::Code));
};

// The direction of a shot and how far away it is aimed, in steps of 0.01 units up to 327.67.
struct ShotCode {
  AngleCode Angle;
  int16_t Magnitude = 0;

  ShotCode() = default;
  explicit ShotCode(Vec2 shot);
  Vec2 Vector() const;
  // Shortens the direction to 1, the most that a player can aim.
  void Limit();

  bool operator==(const ShotCode&) const = default;
  static constexpr auto Fields =
      FieldList(Field("Angle", &ShotCode::Angle), Field("Magnitude", &ShotCode::Magnitude));
};

}  // namespace Skelder
