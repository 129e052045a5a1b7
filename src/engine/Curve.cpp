#include "engine/Curve.h"

#include <algorithm>
#include <cmath>

namespace Skelder {

Curve::Curve(std::vector<Key> keys, bool repeats) : _keys(std::move(keys)), _repeats(repeats) {
  std::stable_sort(_keys.begin(), _keys.end(), [](Key a, Key b) { return a.Time < b.Time; });
  size_t count = _keys.size();
  _slopes.assign(count, 0);
  if (count < 2) return;
  auto rise = [&](size_t i) {
    float span = _keys[i + 1].Time - _keys[i].Time;
    return span > 0 ? (_keys[i + 1].Value - _keys[i].Value) / span : 0;
  };
  for (size_t i = 0; i < count; i++) {
    bool first = i == 0, last = i + 1 == count;
    if ((first || last) && !_repeats) continue;  // the curve is flat at its beginning and end
    float before = first ? rise(count - 2) : rise(i - 1), after = last ? rise(0) : rise(i);
    // The curve is flat at each peak, so that it never goes beyond its keys.
    _slopes[i] = before * after <= 0 ? 0 : 2 * before * after / (before + after);
  }
}

float Curve::At(float time) const {
  if (_keys.empty()) return 0;
  float length = _keys.back().Time;
  if (_repeats && length > 0) time -= std::floor(time / length) * length;
  if (time <= _keys.front().Time) return _keys.front().Value;
  if (time >= length) return _keys.back().Value;
  size_t i = 0;
  while (_keys[i + 1].Time <= time) i++;
  const Key &a = _keys[i], &b = _keys[i + 1];
  float span = b.Time - a.Time, t = (time - a.Time) / span, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * span * _slopes[i] +
         (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * span * _slopes[i + 1];
}

void Curve::ReadFrom(const JsonValue& json) {
  if (json.IsNumber()) {
    *this = Curve(static_cast<float>(json.AsNumber()));
    return;
  }
  if (!json.IsArray() || json.Size() == 0) json.Fail("a number or [[time, value], ...]");
  std::vector<Key> keys;
  for (size_t i = 0; i < json.Size(); i++) {
    Vec2 key = ReadJson<Vec2>(json.At(i));
    keys.push_back({key.x, key.y});
  }
  *this = Curve(std::move(keys));
}

float CurveRange::At(float time, float share) const {
  float from = From.At(time);
  return To.IsEmpty() ? from : Lerp(from, To.At(time), share);
}

void CurveRange::ReadFrom(const JsonValue& json) {
  To = {};
  if (json.IsObject()) {
    From.ReadFrom(json.Need("From"));
    To.ReadFrom(json.Need("To"));
  } else {
    From.ReadFrom(json);
  }
}

Gradient::Gradient(std::vector<ColorKey> colors, std::vector<Curve::Key> alphas, bool stepped)
    : _colors(std::move(colors)), _alphas(std::move(alphas)), _stepped(stepped) {
  if (_alphas.empty())
    for (const ColorKey& key : _colors) _alphas.push_back({key.Time, key.Tint.a});
}

namespace {
// Calls `call` with the keys before and after `time`, and with the share of the way between them.
template <class Key, class F>
auto Between(const std::vector<Key>& keys, float time, bool stepped, F&& call) {
  size_t next = 0;
  while (next < keys.size() && keys[next].Time <= time) next++;
  if (stepped) {  // each colour stays until the next key
    const Key& key = keys[std::min(next, keys.size() - 1)];
    return call(key, key, 0.f);
  }
  if (next == 0) return call(keys.front(), keys.front(), 0.f);
  if (next == keys.size()) return call(keys.back(), keys.back(), 0.f);
  const Key &a = keys[next - 1], &b = keys[next];
  return call(a, b, (time - a.Time) / (b.Time - a.Time));
}
}  // namespace

Color Gradient::At(float time) const {
  if (_colors.empty()) return {};
  Color color = Between(_colors, time, _stepped, [](const ColorKey& a, const ColorKey& b, float t) {
    return Lerp(a.Tint, b.Tint, t);
  });
  color.a = Between(_alphas, time, _stepped,
                    [](Curve::Key a, Curve::Key b, float t) { return Lerp(a.Value, b.Value, t); });
  return color;
}

void Gradient::ReadFrom(const JsonValue& json) {
  if (json.IsString()) {
    *this = Gradient(ReadJson<Color>(json));
    return;
  }
  JsonValue list = json.IsObject() ? json.Need("Colors") : json;
  if (!list.IsArray() || list.Size() == 0) list.Fail("a colour or [[time, colour], ...]");
  std::vector<ColorKey> colors;
  for (size_t i = 0; i < list.Size(); i++) {
    JsonValue key = list.At(i);
    if (!key.IsArray() || key.Size() != 2) key.Fail("[time, colour]");
    colors.push_back({static_cast<float>(key.At(0).AsNumber()), ReadJson<Color>(key.At(1))});
  }
  std::vector<Curve::Key> alphas;
  bool stepped = false;
  if (json.IsObject()) {
    if (auto keys = json.Find("Alphas"))
      for (size_t i = 0; i < keys->Size(); i++) {
        Vec2 key = ReadJson<Vec2>(keys->At(i));
        alphas.push_back({key.x, key.y});
      }
    if (auto value = json.Find("Stepped")) stepped = value->AsBool();
  }
  *this = Gradient(std::move(colors), std::move(alphas), stepped);
}

Color ColorRange::At(float time, float share) const {
  if (AnyOf) return From.At(share);
  Color from = From.At(time);
  return To ? Lerp(from, To->At(time), share) : from;
}

void ColorRange::ReadFrom(const JsonValue& json) {
  *this = {};
  if (json.IsObject() && json.Find("From")) {
    From.ReadFrom(json.Need("From"));
    To.emplace().ReadFrom(json.Need("To"));
  } else if (json.IsObject() && json.Find("AnyOf")) {
    From.ReadFrom(json.Need("AnyOf"));
    AnyOf = true;
  } else {
    From.ReadFrom(json);
  }
}

}  // namespace Skelder
