#pragma once

#include <optional>
#include <vector>

#include "engine/Curve.h"
#include "engine/sound/SoundDevice.h"

// Sounds as a few numbers. A coin:
//
//   { "Layers": [ { "Pitch": 990, "Fade": 0.08 }, { "Pitch": 1320, "At": 0.07, "Fade": 0.4 } ] }
namespace Skelder {

enum class Waveform { Sine, Triangle, Square, Saw, Noise, String };
constexpr auto EnumTable(Waveform) {
  using enum Waveform;
  return EnumNames<Waveform>({{"Sine", Sine},
                              {"Triangle", Triangle},
                              {"Square", Square},
                              {"Saw", Saw},
                              {"Noise", Noise},
                              {"String", String}});
}

// A tone or a noise that comes and goes. Times are seconds, curves run from the layer's own start.
struct SoundLayer {
  Waveform Wave = Waveform::Sine;
  Curve Pitch = 440;  // hertz
  float Volume = 1;
  float At = 0;  // when it begins
  float Rise = 0.002f, Hold = 0;
  // Until it can't be heard any more. Without one, a layer of a loop sounds all the time.
  std::optional<float> Fade;
  std::vector<float> Notes = {0};  // played one after another, in semitones from Pitch
  float Every = 0.08f;             // between two notes
  Vec2 Ring;                       // [ratio, depth] of an overtone that makes bells, wood and metal
  Vec2 Vibrato;                    // [times a second, semitones]
  Vec2 Tremble;                    // [times a second, share of the volume]
  Curve Below, Above;              // lets through only what lies between, in hertz
  float Resonance = 0;             // from 0 to 1: how much it sings at the edge of Below
  static constexpr auto Fields = FieldList(
      Field("Wave", &SoundLayer::Wave), Field("Pitch", &SoundLayer::Pitch),
      Field("Volume", &SoundLayer::Volume), Field("At", &SoundLayer::At), Field("Rise", &SoundLayer::Rise),
      Field("Hold", &SoundLayer::Hold), Field("Fade", &SoundLayer::Fade), Field("Notes", &SoundLayer::Notes),
      Field("Every", &SoundLayer::Every), Field("Ring", &SoundLayer::Ring),
      Field("Vibrato", &SoundLayer::Vibrato), Field("Tremble", &SoundLayer::Tremble),
      Field("Below", &SoundLayer::Below), Field("Above", &SoundLayer::Above),
      Field("Resonance", &SoundLayer::Resonance));
};

struct SoundRecipe {
  std::vector<SoundLayer> Layers;
  float Loop = 0;   // seconds after which it begins anew, without a seam
  float Drive = 0;  // from 0 to 1: warm, then rough
  float Room = 0;   // from 0 to 1: how much of a small room is heard
  static constexpr auto Fields =
      FieldList(Field("Layers", &SoundRecipe::Layers), Field("Loop", &SoundRecipe::Loop),
                Field("Drive", &SoundRecipe::Drive), Field("Room", &SoundRecipe::Room));
};

// The sound, as loud as any other. `take` draws other noises; each take is the same on every run.
Samples Render(const SoundRecipe& recipe, uint32_t take = 0);
// One note of an instrument: every layer that many semitones higher, as loud as the recipe says.
Samples RenderNote(const SoundRecipe& recipe, float semitones);

// The factor that brings a sound to the loudness that all share, as an ear would judge it.
float LevelingOf(const Samples& samples);
// Does so, and presses peaks down that would leave its bounds.
void Level(Samples& samples);

}  // namespace Skelder
