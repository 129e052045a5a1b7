#include "engine/sound/WavFile.h"

#include "engine/WholeFile.h"

namespace Skelder {

void WriteWav(const std::string& path, const Samples& stereo) {
  std::string file;
  auto add = [&](uint32_t value, int bytes) {
    for (int i = 0; i < bytes; i++) file += static_cast<char>(value >> (8 * i));
  };
  constexpr uint32_t channels = 2, sampleBytes = 2;
  auto size = static_cast<uint32_t>(stereo.size() * sampleBytes);
  file += "RIFF";
  add(36 + size, 4);
  file += "WAVEfmt ";
  add(16, 4);
  add(1, 2);  // integers
  add(channels, 2);
  add(SamplesPerSecond, 4);
  add(SamplesPerSecond * channels * sampleBytes, 4);
  add(channels * sampleBytes, 2);
  add(sampleBytes * 8, 2);
  file += "data";
  add(size, 4);
  for (int16_t sample : Pack(stereo)) add(static_cast<uint16_t>(sample), sampleBytes);
  WriteWholeFile(path, file);
}

}  // namespace Skelder
