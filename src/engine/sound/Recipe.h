#pragma once

#include <optional>
#include <vector>

#include "engine/Curve.h"
#include "engine/sound/SoundDevice.h"

// Sounds that are described by a few numbers. An example is a coin:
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

// A tone or a noise. Times are in seconds. Curves start with the layer.
struct SoundLayer {
  Waveform Wave = Waveform::Sine;
  Curve Pitch = 440;  // hertz
  float Volume = 1;
  float At = 0;  // the start of the layer
  float Rise = 0.002f, Hold = 0;
  // Seconds until the layer is silent. If this is missing, a layer of a loop plays all the time.
  std::optional<float> Fade;
  std::vector<float> Notes = {0};  // played one after another, in semitones from Pitch
  float Every = 0.08f;             // the time between two notes
  Vec2 Ring;            // [ratio, depth] of an overtone, which makes a sound like bells, wood or metal
  Vec2 Vibrato;         // [times per second, semitones]
  Vec2 Tremble;         // [times per second, share of the volume]
  Curve Below, Above;   // only frequencies between these can be heard
  float Resonance = 0;  // from 0 to 1: how much frequencies near Below are emphasised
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
  float Loop = 0;   // seconds after which it starts again, without a gap
  float Drive = 0;  // from 0 to 1: first warm, then rough
  float Room = 0;   // from 0 to 1: how much echo it has
  static constexpr auto Fields =
      FieldList(Field("Layers", &SoundRecipe::Layers), Field("Loop", &SoundRecipe::Loop),
                Field("Drive", &SoundRecipe::Drive), Field("Room", &SoundRecipe::Room));
};

// Returns the sound with the same loudness as all others. Each `take` uses different noise, but is always the
// same.
Samples Render(const SoundRecipe& recipe, uint32_t take = 0);
// Returns a note of an instrument: all layers are higher by this many semitones, and as loud as the recipe
// says.
Samples RenderNote(const SoundRecipe& recipe, float semitones);

// Returns the factor that gives a sound the loudness that all sounds have.
float LevelingOf(const Samples& samples);
// Applies this factor and reduces peaks that are too high.
void Level(Samples& samples);

}  // namespace Skelder
