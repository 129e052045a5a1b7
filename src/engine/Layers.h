#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Skelder {

// A set of layers, one bit each.
using LayerMask = uint32_t;
constexpr LayerMask AllLayers = 0xFFFFFFFF;
constexpr LayerMask MaskOf(int layer) {
  return 1u << layer;
}

// The names of up to 32 layers and which of them meet. The game fills one; a world is made with it.
class LayerTable {
public:
  // Every layer meets every other until told.
  LayerTable() { _meets.fill(AllLayers); }

  void Name(int layer, std::string name) { _names[static_cast<size_t>(layer)] = std::move(name); }
  void Ignore(int a, int b) {
    _meets[static_cast<size_t>(a)] &= ~MaskOf(b);
    _meets[static_cast<size_t>(b)] &= ~MaskOf(a);
  }

  const std::string& NameOf(int layer) const { return _names[static_cast<size_t>(layer)]; }
  // -1 for an unknown name.
  int ByName(std::string_view name) const {
    for (size_t i = 0; i < _names.size(); i++)
      if (_names[i] == name) return static_cast<int>(i);
    return -1;
  }
  // The layers that `layer` meets.
  LayerMask CollisionMask(int layer) const { return _meets[static_cast<size_t>(layer)]; }

private:
  std::array<std::string, 32> _names;
  std::array<LayerMask, 32> _meets;
};

}  // namespace Skelder
