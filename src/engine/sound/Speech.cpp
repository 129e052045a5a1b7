#include "engine/sound/Speech.h"

#include "engine/Random.h"
#include "engine/sound/Filter.h"
#include "engine/sound/Recipe.h"

namespace Skelder {

namespace {

// The shape of the mouth for a letter: its two main tones, and how much voice and breath it has.
struct Mouth {
  float First, Second, Voice, Breath, Roll;
};

constexpr std::pair<std::string_view, Mouth> Mouths[] = {
    {"a", {850, 1350, 1, 0.03f, 0}},     {"e", {520, 1900, 0.95f, 0.03f, 0}},
    {"i", {300, 2400, 0.8f, 0.03f, 0}},  {"o", {480, 850, 1, 0.03f, 0}},
    {"u", {320, 720, 0.85f, 0.03f, 0}},  {"mn", {260, 1000, 0.4f, 0, 0}},
    {"lw", {330, 900, 0.55f, 0.02f, 0}}, {"r", {450, 1250, 0.8f, 0.06f, 0.8f}},
    {"h", {800, 1500, 0.05f, 0.14f, 0}}, {"s", {2800, 4200, 0, 0.2f, 0}},
};

Mouth MouthFor(char letter) {
  for (const auto& [letters, mouth] : Mouths)
    if (letters.find(letter) != std::string_view::npos) return mouth;
  return {500, 1200, 0, 0, 0};
}

Mouth Between(const Mouth& a, const Mouth& b, float t) {
  return {Lerp(a.First, b.First, t), Lerp(a.Second, b.Second, t), Lerp(a.Voice, b.Voice, t),
          Lerp(a.Breath, b.Breath, t), Lerp(a.Roll, b.Roll, t)};
}

}  // namespace

Samples Speak(const Phrase& phrase, const SpeakerVoice& voice, uint32_t take) {
  float seconds = phrase.Length / std::max(voice.Speed, 0.1f);
  auto count = static_cast<size_t>(std::max(seconds, 0.02f) * SamplesPerSecond);
  Samples out(count);
  Random random(take + 1);
  float wander = random.Range(0.96f, 1.04f);
  float rough = std::min(phrase.Rough + voice.Rough, 1.f);
  float phase = 0, shake = 0, edge = 0, before = 0;
  Mouth mouth{};
  Filter first, second, third;
  constexpr size_t turn = 32;
  for (size_t i = 0; i < count; i++) {
    float time = static_cast<float>(i) / static_cast<float>(count);
    if (i % turn == 0) {
      // Each letter stays for a while, and then changes to the next.
      float place = time * static_cast<float>(phrase.Say.size());
      auto letter = static_cast<size_t>(place);
      float moving = std::clamp((place - static_cast<float>(letter) - 0.55f) / 0.45f, 0.f, 1.f);
      auto at = [&](size_t index) { return index < phrase.Say.size() ? phrase.Say[index] : '-'; };
      mouth = Between(MouthFor(at(letter)), MouthFor(at(letter + 1)), moving * moving * (3 - 2 * moving));
      if (rough > 0) shake = random.Range(-1.f, 1.f) * rough;
      first.Set(mouth.First / voice.Size, 0.86f);
      second.Set(mouth.Second / voice.Size, 0.9f);
      third.Set(3100 / voice.Size, 0.85f);
    }
    float pitch = voice.Pitch * wander * phrase.Tune.At(time) * (1 + 0.25f * shake);
    phase += pitch / SamplesPerSecond;
    if (phase >= 1) {
      phase -= 1;
      edge = 1 - rough * 0.6f * random.Value();  // an irregular voice sounds like a growl
    }
    // The throat opens slowly and closes fast. The sound depends on how the stream of air changes.
    float throat = phase < 0.7f ? std::sin(Pi * phase / 1.4f) : std::max(0.f, 1 - (phase - 0.7f) * 8);
    float stream = throat * edge;
    float change = (stream - before) * SamplesPerSecond / (pitch * 8);
    before = stream;
    float roll =
        1 - mouth.Roll * (0.5f + 0.5f * std::sin(2 * Pi * 27 * static_cast<float>(i) / SamplesPerSecond));
    float breath = random.Range(-1.f, 1.f) * (mouth.Breath + voice.Breath * mouth.Voice * 0.2f);
    float in = (change + stream * 0.15f) * mouth.Voice * roll + breath;
    first.Push(in);
    second.Push(in);
    third.Push(in);
    // A phrase starts fast and fades slowly.
    float rise = std::min({1.f, static_cast<float>(i) / 400, static_cast<float>(count - i) / 1500});
    out[i] = (first.Band + second.Band * 0.6f + third.Band * 0.25f) * rise * (1 - 0.5f * time * time);
  }
  Level(out);
  return out;
}

}  // namespace Skelder
