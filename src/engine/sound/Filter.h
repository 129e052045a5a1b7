#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "engine/Math.h"
#include "engine/sound/SoundDevice.h"

namespace Skelder {

// Returns the parts of a sound below, around and above a frequency.
class Filter {
public:
  // `resonance` is from 0 to 1.
  void Set(float hertz, float resonance = 0) {
    _edge = std::tan(Pi * std::clamp(hertz, 10.f, SamplesPerSecond * 0.45f) / SamplesPerSecond);
    _damping = 1.41f * (1 - std::clamp(resonance, 0.f, 0.97f));
    _share = 1 / (1 + _edge * (_edge + _damping));
  }
  void Push(float in) {
    High = (in - (_edge + _damping) * _first - _second) * _share;
    Band = _edge * High + _first;
    Low = _edge * Band + _second;
    _first = 2 * Band - _first;
    _second = 2 * Low - _second;
  }
  float Low = 0, Band = 0, High = 0;

private:
  float _edge = 0, _damping = 1.41f, _share = 1, _first = 0, _second = 0;
};

// The echo of a small room: several walls at different distances, each a little duller than the one before.
class Room {
public:
  static constexpr float TailSeconds = 0.7f;

  // `spread` moves the walls a little further away. Use another value for each ear.
  explicit Room(int spread = 0) {
    constexpr std::array walls = {1116, 1277, 1422, 1617};
    for (size_t i = 0; i < _walls.size(); i++)
      _walls[i].Past.assign(static_cast<size_t>(walls[i] + spread), 0);
    constexpr std::array blurs = {556, 225};
    for (size_t i = 0; i < _blurs.size(); i++)
      _blurs[i].Past.assign(static_cast<size_t>(blurs[i] + spread), 0);
  }
  float Push(float in) {
    _deep += (in - _deep) * 0.035f;
    in -= _deep;  // low tones would be too loud
    float out = 0;
    for (Line& wall : _walls) {
      float& past = wall.Next();
      wall.Dull += (past - wall.Dull) * 0.6f;
      out += past;
      past = in + wall.Dull * 0.74f;
    }
    for (Line& blur : _blurs) {
      float& past = blur.Next();
      float before = past;
      past = out + before * 0.5f;
      out = before - past * 0.5f;
    }
    return out * 0.25f;
  }

private:
  struct Line {
    std::vector<float> Past;
    size_t At = 0;
    float Dull = 0;
    float& Next() {
      if (++At == Past.size()) At = 0;
      return Past[At];
    }
  };
  float _deep = 0;
  std::array<Line, 4> _walls;
  std::array<Line, 2> _blurs;
};

}  // namespace Skelder
