#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "engine/Layers.h"
#include "engine/Math.h"
#include "engine/Numbers.h"

namespace Skelder {

struct Rect {
  Vec2 Low, High;
  static Rect Around(Vec2 middle, Vec2 half) { return {middle - half, middle + half}; }
  bool Meets(const Rect& o) const {
    return Low.x <= o.High.x && o.Low.x <= High.x && Low.y <= o.High.y && o.Low.y <= High.y;
  }
};

// The lower half contains layers of solid colliders, and the upper half layers of triggers.
using ColliderKinds = uint64_t;
constexpr ColliderKinds SolidsOf(LayerMask mask) {
  return mask;
}
constexpr ColliderKinds TriggersOf(LayerMask mask) {
  return static_cast<ColliderKinds>(mask) << 32;
}

// Finds colliders by their place. The arena is divided into squares, each with a list of the colliders in it.
// Colliders outside the arena belong to the squares at its edge.
class ColliderGrid {
public:
  void Place(int slot, const Rect& box, ColliderKinds kind) {
    if (static_cast<size_t>(slot) >= _slots.size()) _slots.resize(static_cast<size_t>(slot) + 1);
    Cells cells = CellsOf(box);
    const Item item{box, kind, slot};
    if (cells == _slots[static_cast<size_t>(slot)].In) {
      ForEachCell(cells, [&](Cell& cell) { *Find(cell, slot) = item; });
    } else {
      Remove(slot);
      _slots[static_cast<size_t>(slot)].In = cells;
      ForEachCell(cells, [&](Cell& cell) { cell.push_back(item); });
    }
  }
  void Remove(int slot) {
    ForEachCell(std::exchange(_slots[static_cast<size_t>(slot)].In, {}), [slot](Cell& cell) {
      *Find(cell, slot) = cell.back();
      cell.pop_back();
    });
  }

  // Calls `call(slot)` once for each collider of these kinds whose box touches `box`.
  template <class F>
  void ForEachIn(const Rect& box, ColliderKinds kinds, F&& call) const {
    uint32_t visit = ++_visits;
    auto look = [&](const Cell& cell) {
      for (const Item& item : cell) Visit(item, visit, box, kinds, call);
    };
    look(_wide);
    Cells cells = CellsOf(box);
    for (int y = cells.Y0; y <= cells.Y1; y++)
      for (int x = cells.X0; x <= cells.X1; x++) look(_cells[static_cast<size_t>(y * Side + x)]);
  }
  // The same for colliders along a line, roughly from its start to its end. `call` can reduce `distance`.
  template <class F>
  void ForEachOnLine(Vec2 from, Vec2 direction, float& distance, ColliderKinds kinds, F&& call) const {
    uint32_t visit = ++_visits;
    auto look = [&](const Cell& cell, const Rect& box) {
      for (const Item& item : cell) Visit(item, visit, box, kinds, call);
    };
    auto boxOf = [&](float start, float end) {
      Vec2 a = from + direction * start, b = from + direction * end;
      return Rect{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    };
    look(_wide, boxOf(0, distance));
    for (float at = 0; at < distance; at += CellSize) {
      Rect box = boxOf(at, std::min(at + CellSize, distance));
      Cells cells = CellsOf(box);
      for (int y = cells.Y0; y <= cells.Y1; y++)
        for (int x = cells.X0; x <= cells.X1; x++) look(_cells[static_cast<size_t>(y * Side + x)], box);
    }
  }

private:
  static constexpr float CellSize = 8;
  static constexpr int Side = 64;
  static constexpr int MostCells = 64;  // a larger collider is in a separate list, which is always searched

  struct Cells {
    int X0 = 0, Y0 = 0, X1 = -1, Y1 = -1;
    bool operator==(const Cells&) const = default;
  };
  struct Item {
    Rect Box;
    ColliderKinds Kind = 0;
    int Slot = 0;
  };
  using Cell = std::vector<Item>;
  struct SlotState {
    Cells In;
    mutable uint32_t Visited = 0;
  };

  static Cell::iterator Find(Cell& cell, int slot) { return std::ranges::find(cell, slot, &Item::Slot); }

  static int CellAt(float place) {
    float cell = place / CellSize + Side / 2.f;
    // The order of the comparisons also gives a valid result if `cell` isn't a number.
    return cell >= Side - 1 ? Side - 1 : cell > 0 ? static_cast<int>(cell) : 0;
  }
  static Cells CellsOf(const Rect& box) {
    return {CellAt(box.Low.x), CellAt(box.Low.y), CellAt(box.High.x), CellAt(box.High.y)};
  }
  template <class F>
  void ForEachCell(const Cells& cells, F&& call) {
    if ((cells.X1 - cells.X0 + 1) * (cells.Y1 - cells.Y0 + 1) > MostCells) return call(_wide);
    for (int y = cells.Y0; y <= cells.Y1; y++)
      for (int x = cells.X0; x <= cells.X1; x++) call(_cells[static_cast<size_t>(y * Side + x)]);
  }
  template <class F>
  void Visit(const Item& item, uint32_t visit, const Rect& box, ColliderKinds kinds, F&& call) const {
    if (!(item.Kind & kinds) || !item.Box.Meets(box)) return;
    if (std::exchange(_slots[static_cast<size_t>(item.Slot)].Visited, visit) != visit) call(item.Slot);
  }

  std::vector<Cell> _cells{Side * Side};
  Cell _wide;
  std::vector<SlotState> _slots;
  mutable uint32_t _visits = 0;
};

}  // namespace Skelder
