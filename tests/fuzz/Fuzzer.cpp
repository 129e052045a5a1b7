#include <cstdio>
#include <cstdlib>

#include "Decoders.h"

using namespace Skelder;

static const Decoder& Chosen() {
  for (const Decoder& decoder : Decoders())
    if (decoder.Name == DECODER) return decoder;
  std::abort();
}

// The fuzzer changes valid bytes. These are the first ones.
extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t most);
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t most, unsigned seed) {
  if (seed % 64 == 0) {
    const auto seeds = Chosen().Seeds();
    const Bytes& chosen = seeds[seed / 64 % seeds.size()];
    if (chosen.size() <= most)
      size = static_cast<size_t>(std::copy(chosen.begin(), chosen.end(), data) - data);
  }
  return LLVMFuzzerMutate(data, size, most);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  try {
    Chosen().Run({data, size});
  } catch (const WireError&) {
  }
  return 0;
}
