#pragma once

#include <compare>
#include <cstdint>
#include <limits>

#include "engine/Numbers.h"

namespace Skelder {

// A length of match time in fixed steps, 60 a second.
struct Ticks {
  int32_t Count = 0;

  constexpr Ticks() = default;
  constexpr explicit Ticks(int32_t count) : Count(count) {}
  auto operator<=>(const Ticks&) const = default;
  constexpr Ticks operator+(Ticks o) const { return Ticks(Count + o.Count); }
  constexpr Ticks operator-(Ticks o) const { return Ticks(Count - o.Count); }
  constexpr Ticks operator-() const { return Ticks(-Count); }

  static Ticks TruncatedFromMilliseconds(float ms) { return Ticks(Truncate(ms * 0.06f)); }
  static Ticks RoundedFromMilliseconds(float ms) { return Ticks(RoundHalfEven(ms * 0.06f)); }
  static Ticks RoundedUpFromMilliseconds(float ms) { return Ticks(RoundUp(ms * 0.06f)); }
  static Ticks TruncatedFromSeconds(float seconds) { return Ticks(Truncate(seconds * 60)); }
  static Ticks RoundedFromSeconds(float seconds) { return Ticks(RoundHalfEven(seconds * 60)); }
  static Ticks RoundedUpFromSeconds(float seconds) { return Ticks(RoundUp(seconds * 60)); }
  float Seconds() const { return static_cast<float>(Count) / 60; }
};

// A moment of the match: fixed steps since its clock started. 32 bits in memory, so that comparisons hold for
// as long as a match can last; 16 bits on the wire, widened to the value nearest to the reader's now.
struct Tick {
  int32_t Value = 0;

  constexpr Tick() = default;
  constexpr explicit Tick(int32_t value) : Value(value) {}
  auto operator<=>(const Tick&) const = default;
  constexpr Tick operator+(Ticks t) const { return Tick(Value + t.Count); }
  constexpr Tick operator-(Ticks t) const { return Tick(Value - t.Count); }
  constexpr Ticks operator-(Tick o) const { return Ticks(Value - o.Value); }

  constexpr int16_t ToWire() const { return static_cast<int16_t>(static_cast<uint32_t>(Value)); }
  static constexpr Tick FromWire(int16_t wire, Tick now) {
    auto distance = static_cast<int16_t>(static_cast<uint16_t>(wire) - static_cast<uint16_t>(now.Value));
    return Tick(now.Value + distance);
  }
};

// A moment up to which something holds, where three wire values have a meaning of their own:
// 0 is free at once, -1 never, 32767 until unlocked.
struct Deadline {
  Tick At;

  constexpr Deadline() = default;
  constexpr Deadline(Tick at) : At(at) {}
  auto operator<=>(const Deadline&) const = default;

  static constexpr Deadline Free() { return Tick(0); }
  static constexpr Deadline Never() { return Tick(-1); }
  static constexpr Deadline UntilUnlocked() { return Tick(std::numeric_limits<int32_t>::max()); }
  constexpr bool HasPassed(Tick now) const { return At <= now; }

  // A deadline that has passed is sent as 0, or it would read as one of the future 16 bits later; a real tick
  // that would read as one of the three meanings moves by one.
  constexpr int16_t ToWire(Tick now) const {
    if (*this == Never()) return -1;
    if (*this == UntilUnlocked()) return 32767;
    if (HasPassed(now)) return 0;
    int16_t wire = At.ToWire();
    if (wire == 0) return 1;
    if (wire == -1) return -2;
    if (wire == 32767) return -32768;
    return wire;
  }
  static constexpr Deadline FromWire(int16_t wire, Tick now) {
    if (wire == 0) return Free();
    if (wire == -1) return Never();
    if (wire == 32767) return UntilUnlocked();
    return Tick::FromWire(wire, now);
  }
};

}  // namespace Skelder
