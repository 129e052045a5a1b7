#pragma once

#include <optional>
#include <vector>

#include "engine/Json.h"

namespace Skelder {

// A value over time, smooth through its keys. Before the first and after the last it stays as it is there,
// unless it repeats.
class Curve {
public:
  struct Key {
    float Time, Value;
  };
  Curve() = default;
  // A single number is a curve too.
  Curve(float constant) : _keys{{0, constant}} {}
  explicit Curve(std::vector<Key> keys, bool repeats = false);

  float At(float time) const;
  float Length() const { return _keys.empty() ? 0 : _keys.back().Time; }
  bool IsEmpty() const { return _keys.empty(); }
  // 3, or [[0, 1], [0.5, 2], [1, 0]]
  void ReadFrom(const JsonValue& json);

private:
  std::vector<Key> _keys;
  std::vector<float> _slopes;
  bool _repeats = false;
};

// A setting of effects: a constant, a curve, or something random between two of them.
//   2    [[0, 0], [1, 2]]    {"From": 1, "To": 3}
struct CurveRange {
  Curve From = 0, To;  // an empty To is the same as From

  CurveRange() = default;
  CurveRange(float constant) : From(constant) {}
  CurveRange(Curve from, Curve to = {}) : From(std::move(from)), To(std::move(to)) {}

  // `share`, from 0 to 1, is the random part, drawn once for each thing that has the setting.
  float At(float time, float share) const;
  void ReadFrom(const JsonValue& json);
};

// Colours over time: blended between its keys, or stepped. Transparency has keys of its own.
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
  // "#ff8800", [[0, "#ffffff"], [1, "#ff880000"]], or {"Colors": ..., "Alphas": [[0, 1]], "Stepped": true}
  void ReadFrom(const JsonValue& json);

private:
  std::vector<ColorKey> _colors;
  std::vector<Curve::Key> _alphas;
  bool _stepped = false;
};

// A colour setting of effects: one colour or one over time, something random between two of them, or one from
// anywhere in a gradient.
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
