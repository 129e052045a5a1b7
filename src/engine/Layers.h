#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Skelder {

// A set of layers, with one bit for each.
using LayerMask = uint32_t;
constexpr LayerMask AllLayers = 0xFFFFFFFF;
constexpr LayerMask MaskOf(int layer) {
  return 1u << layer;
}

// The names of up to 32 layers, and which layers collide. The game creates one and passes it to its worlds.
class LayerTable {
public:
  // At first, all layers collide with each other.
  LayerTable() { _meets.fill(AllLayers); }

  void Name(int layer, std::string name) { _names[static_cast<size_t>(layer)] = std::move(name); }
  void Ignore(int a, int b) {
    _meets[static_cast<size_t>(a)] &= ~MaskOf(b);
    _meets[static_cast<size_t>(b)] &= ~MaskOf(a);
  }

  const std::string& NameOf(int layer) const { return _names[static_cast<size_t>(layer)]; }
  // Returns -1 if there is no such layer.
  int ByName(std::string_view name) const {
    for (size_t i = 0; i < _names.size(); i++)
      if (_names[i] == name) return static_cast<int>(i);
    return -1;
  }
  // Returns the layers with which `layer` collides.
  LayerMask CollisionMask(int layer) const { return _meets[static_cast<size_t>(layer)]; }

private:
  std::array<std::string, 32> _names;
  std::array<LayerMask, 32> _meets;
};

}  // namespace Skelder
