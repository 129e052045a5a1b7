#include <gtest/gtest.h>

#include "Decoders.h"
#include "engine/Random.h"

namespace Skelder {
namespace {

// Each run uses the same bytes. `./test fuzz` tries more.
TEST(Wire, StrangeBytesAreReadOrRefused) {
  for (const Decoder& decoder : Decoders()) {
    Random random(7);
    const auto seeds = decoder.Seeds();
    int refused = 0, read = 0;
    for (const Bytes& seed : seeds) ASSERT_NO_THROW(decoder.Run(seed)) << decoder.Name;
    for (int round = 0; round < 20000; round++) {
      Bytes bytes = seeds[static_cast<size_t>(round) % seeds.size()];
      if (round % 4 == 0) bytes.resize(random.Next() % 64);
      if (round % 4 == 1) bytes.resize(random.Next() % bytes.size());
      for (uint32_t changes = random.Next() % 8; changes > 0 && !bytes.empty(); changes--)
        bytes[random.Next() % bytes.size()] = static_cast<uint8_t>(random.Next());
      try {
        decoder.Run(bytes);
        read++;
      } catch (const WireError&) {
        refused++;
      }
    }
    EXPECT_GT(refused, 1000) << decoder.Name;
    EXPECT_GT(read, 1000) << decoder.Name;
  }
}

}  // namespace
}  // namespace Skelder
