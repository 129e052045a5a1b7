#include <gtest/gtest.h>

#include "core/BiomeMap.h"

namespace Skelder {
namespace {

constexpr BiomeCell Grass{BiomeType::GrassDefault}, Bush{BiomeType::BushDefault, 3};

// There is a bush to the right of x = 0, and grass to the left.
BiomeMap HalfBush() {
  return BiomeMap(400, 1, [](const BoundBox& box) { return box.Left >= 0 ? Bush : Grass; });
}

TEST(BiomeMap, AnswersByPoint) {
  BiomeMap map = HalfBush();
  EXPECT_EQ(map.GetValue(-0.01f, 50), Grass);
  EXPECT_EQ(map.GetValue(0, 50), Bush);
  EXPECT_TRUE(map.ContainsPoint(199.9f, 0));
  EXPECT_FALSE(map.ContainsPoint(200, 0));
  EXPECT_FALSE(map.ContainsPoint(0, -200));
  EXPECT_EQ(map.GetValue(300, 0), BiomeCell{});
  // A map with a single value has one leaf, which covers all places.
  BiomeMap plain(400, 1, [](const BoundBox&) { return Grass; });
  EXPECT_EQ(WriteBiomeMap(plain).size(), 8 + 3u);
  EXPECT_EQ(plain.GetValue(300, 0), Grass);
}

TEST(BiomeMap, IsOverwrittenDownToItsCells) {
  BiomeMap map = HalfBush();
  map.SetValue(Grass, {5.6f, 14.4f, 14.4f, 5.6f});
  for (float at : {7.f, 10.f, 13.f}) EXPECT_EQ(map.GetValue(at, at), Grass) << at;
  for (float at : {4.f, 16.f}) EXPECT_EQ(map.GetValue(at, at), Bush) << at;
  // The area is smaller than a cell, so nothing changes. Boxes that only touch it don't change either.
  map.SetValue(Grass, {50.2f, 50.4f, 50.4f, 50.2f});
  EXPECT_EQ(map.GetValue(50.3f, 50.3f), Bush);
  map.SetValue(Bush, {-100, 0, 100, -100});
  map.SetValue(Grass, {-100, 0, 100, -100});
  EXPECT_EQ(map.GetValue(0.1f, 0), Bush);

  BiomeMap read = ReadBiomeMap(WriteBiomeMap(map));
  for (float x = -199; x < 200; x += 7.3f)
    for (float y = -199; y < 200; y += 7.3f) ASSERT_EQ(read.GetValue(x, y), map.GetValue(x, y));
}

TEST(BiomeMap, RefusesBytesThatAreNoMap) {
  Bytes good = WriteBiomeMap(HalfBush());
  for (size_t length = 0; length < good.size(); length++)
    ASSERT_THROW(ReadBiomeMap(std::span(good).first(length)), WireError) << length;
  Bytes endless = good;
  endless.resize(8);
  endless.resize(1000000);
  EXPECT_THROW(ReadBiomeMap(endless), WireError);
  Bytes nowhere(11, 0);
  EXPECT_THROW(ReadBiomeMap(nowhere), WireError);
}

}  // namespace
}  // namespace Skelder
