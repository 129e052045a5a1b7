#pragma once

#include <compare>
#include <cstdint>
#include <limits>

#include "engine/Numbers.h"

namespace Skelder {

// A duration in fixed steps, of which there are 60 per second.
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

// A moment of the match: the number of fixed steps since its clock has started. It has 32 bits in memory,
// which is enough for any match. Only 16 bits are sent; the receiver restores the full tick closest to its
// own.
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

// A moment until which something lasts. Two of the values that are sent have a special meaning: 0 means that
// it is over, and 32767 until it is unlocked.
struct Deadline {
  Tick At;

  constexpr Deadline() = default;
  constexpr Deadline(Tick at) : At(at) {}
  auto operator<=>(const Deadline&) const = default;

  static constexpr Deadline Free() { return Tick(0); }
  static constexpr Deadline UntilUnlocked() { return Tick(std::numeric_limits<int32_t>::max()); }
  constexpr bool HasPassed(Tick now) const { return At <= now; }

  // A deadline in the past is sent as 0, because its 16 bits could look like the future. A tick that would
  // look like one of the special values is changed by one.
  constexpr int16_t ToWire(Tick now) const {
    if (*this == UntilUnlocked()) return 32767;
    if (HasPassed(now)) return 0;
    int16_t wire = At.ToWire();
    if (wire == 0) return 1;
    if (wire == 32767) return -32768;
    return wire;
  }
  static constexpr Deadline FromWire(int16_t wire, Tick now) {
    if (wire == 0) return Free();
    if (wire == 32767) return UntilUnlocked();
    return Tick::FromWire(wire, now);
  }
};

}  // namespace Skelder
