#pragma once

#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"

// Where the coins of an opened chest stand. Lengths are canvas units around the middle of the screen.
namespace Skelder {

// Up to so many coins lie on a floor line this share of the screen's height above its bottom.
struct FloorOffset {
  int32_t Quantity = 0;
  float Percent = 0;
  static constexpr auto Fields =
      FieldList(Field("Quantity", &FloorOffset::Quantity), Field("Percent", &FloorOffset::Percent));
};

struct LootCoinPositionInfo {
  int32_t Elements = 0;  // the most coins that it is for; 0 has no limit
  float Scale = 1;
  Vec2 Padding;  // between two neighbours, and by how much every other coin stands higher
  std::vector<FloorOffset> FloorOffsetPercents;

  float GetFloorOffsetPercent(int32_t quantity) const;

  static constexpr auto Fields = FieldList(
      Field("Elements", &LootCoinPositionInfo::Elements), Field("Scale", &LootCoinPositionInfo::Scale),
      Field("Padding", &LootCoinPositionInfo::Padding),
      Field("FloorOffsetPercents", &LootCoinPositionInfo::FloorOffsetPercents));
};

// The part of the screen that a row may take.
struct LootCoinSpace {
  Vec2 View, Coin;  // sizes; that of a coin at scale 1
  float Border = 0.1f, Notch = 0;  // shares of the width that stay free on each side
};

// Coins as large as fit side by side, up to the layout's own scale. `paddingPercent` is the gap's share of each
// coin's part of the width.
LootCoinPositionInfo GetLootCoinPositionInfoToFitScreen(const LootCoinPositionInfo& layout,
                                                        const LootCoinSpace& space, int32_t quantity,
                                                        float paddingPercent);

struct LootCoinPlace {
  Vec2 Closed;       // where it hovers until it is opened
  float OpenY = 0;   // and where it comes to rest
  bool operator==(const LootCoinPlace&) const = default;
};
std::vector<LootCoinPlace> PlaceLootCoins(const LootCoinPositionInfo& layout, const LootCoinSpace& space,
                                          int32_t quantity, float heightOffset);

// By how far the row can be dragged to either side; 0 when all of it is in sight.
float GetLootCoinScrollRange(const LootCoinPositionInfo& layout, const LootCoinSpace& space,
                             const std::vector<LootCoinPlace>& places);

}  // namespace Skelder
