#pragma once

#include <optional>
#include <vector>

#include "engine/Json.h"

namespace Skelder {

// A value over time, which changes smoothly between its keys. Before the first key and after the last one, it
// stays the same, unless the curve repeats.
class Curve {
public:
  struct Key {
    float Time, Value;
  };
  Curve() = default;
  // A number is a constant curve.
  Curve(float constant) : _keys{{0, constant}} {}
  explicit Curve(std::vector<Key> keys, bool repeats = false);

  float At(float time) const;
  float Length() const { return _keys.empty() ? 0 : _keys.back().Time; }
  bool IsEmpty() const { return _keys.empty(); }
  // Reads 3, or [[0, 1], [0.5, 2], [1, 0]].
  void ReadFrom(const JsonValue& json);

private:
  std::vector<Key> _keys;
  std::vector<float> _slopes;
  bool _repeats = false;
};

// A setting of an effect: a constant, a curve, or a random value between two curves.
//   2    [[0, 0], [1, 2]]    {"From": 1, "To": 3}
struct CurveRange {
  Curve From = 0, To;  // if To is empty, it is the same as From

  CurveRange() = default;
  CurveRange(float constant) : From(constant) {}
  CurveRange(Curve from, Curve to = {}) : From(std::move(from)), To(std::move(to)) {}

  // `share` selects the value between the two curves, from 0 to 1. Each thing that uses the setting keeps its
  // own random share.
  float At(float time, float share) const;
  void ReadFrom(const JsonValue& json);
};

// Colours over time. They are mixed between the keys, or change at each key. Transparency has its own keys.
class Gradient {
public:
  struct ColorKey {
    float Time;
    Color Tint;
  };
  Gradient() = default;
  Gradient(Color constant) : _colors{{0, constant}}, _alphas{{0, constant.a}} {}
  explicit Gradient(std::vector<ColorKey> colors, std::vector<Curve::Key> alphas = {}, bool stepped = false);

  Color At(float time) const;
  bool IsConstant() const { return _colors.size() <= 1 && _alphas.size() <= 1; }
  const std::vector<ColorKey>& ColorKeys() const { return _colors; }
  const std::vector<Curve::Key>& AlphaKeys() const { return _alphas; }
  // Reads "#ff8800", [[0, "#ffffff"], [1, "#ff880000"]], or {"Colors": ..., "Alphas": [[0, 1]], "Stepped":
  // true}.
  void ReadFrom(const JsonValue& json);

private:
  std::vector<ColorKey> _colors;
  std::vector<Curve::Key> _alphas;
  bool _stepped = false;
};

// The colour of an effect: a constant, a gradient over time, a random colour between two gradients, or a
// random colour from one gradient.
//   "#ff8800"    [[0, "#ffffff"], [1, "#ff8800"]]    {"From": "#ffffff", "To": "#ff8800"}
//   {"AnyOf": [[0, "#ffffff"], [1, "#ff8800"]]}
struct ColorRange {
  Gradient From{Color()};
  std::optional<Gradient> To;
  bool AnyOf = false;

  ColorRange() = default;
  ColorRange(Color constant) : From(constant) {}
  ColorRange(Gradient gradient) : From(std::move(gradient)) {}
  bool IsConstant() const { return From.IsConstant() && !To; }
  Color At(float time, float share) const;
  void ReadFrom(const JsonValue& json);
};

}  // namespace Skelder
