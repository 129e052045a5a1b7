#pragma once

#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"

// Calculates the places of the coins from a chest. Lengths are canvas units from the middle of the screen.
namespace Skelder {

// For up to `Elements` coins, the floor is this share of the screen's height above its bottom.
struct FloorOffset {
  int32_t Quantity = 0;
  float Percent = 0;
  static constexpr auto Fields =
      FieldList(Field("Quantity", &FloorOffset::Quantity), Field("Percent", &FloorOffset::Percent));
};

struct LootCoinPositionInfo {
  int32_t Elements = 0;  // the highest number of coins for which this applies; 0 means no limit
  float Scale = 1;
  Vec2 Padding;  // the distance between two coins, and how much higher every second coin is
  std::vector<FloorOffset> FloorOffsetPercents;

  float GetFloorOffsetPercent(int32_t quantity) const;

  static constexpr auto Fields = FieldList(
      Field("Elements", &LootCoinPositionInfo::Elements), Field("Scale", &LootCoinPositionInfo::Scale),
      Field("Padding", &LootCoinPositionInfo::Padding),
      Field("FloorOffsetPercents", &LootCoinPositionInfo::FloorOffsetPercents));
};

// The part of the screen that a row can use.
struct LootCoinSpace {
  Vec2 View, Coin;                 // sizes; that of a coin is for the scale 1
  float Border = 0.1f, Notch = 0;  // shares of the width that stay empty on each side
  float MayStickOut = 112;         // how far a row can reach beyond the edge without being dragged
};

// Makes the coins as large as possible, so that they fit beside each other, but never larger than the
// layout's own scale. `paddingPercent` is the gap as a share of the width that each coin has.
LootCoinPositionInfo GetLootCoinPositionInfoToFitScreen(const LootCoinPositionInfo& layout,
                                                        const LootCoinSpace& space, int32_t quantity,
                                                        float paddingPercent);

struct LootCoinPlace {
  Vec2 Closed;      // where it stays until it is opened
  float OpenY = 0;  // where it lies afterwards
  bool operator==(const LootCoinPlace&) const = default;
};
std::vector<LootCoinPlace> PlaceLootCoins(const LootCoinPositionInfo& layout, const LootCoinSpace& space,
                                          int32_t quantity, float heightOffset);

// Returns how far the row can be dragged to each side. Returns 0 if all of it is visible.
float GetLootCoinScrollRange(const LootCoinPositionInfo& layout, const LootCoinSpace& space,
                             const std::vector<LootCoinPlace>& places);

}  // namespace Skelder
