#pragma once

#include <string>

#include "engine/Curve.h"
#include "engine/sound/SoundDevice.h"

// Animals that speak without words. One phrase is heard from every animal in its own voice.
namespace Skelder {

struct SpeakerVoice {
  float Pitch = 300;  // hertz
  float Size = 1;     // of the head: a big one sounds darker
  float Speed = 1;
  float Rough = 0;   // from 0 to 1: a growl
  float Breath = 0;  // from 0 to 1
  static constexpr auto Fields =
      FieldList(Field("Pitch", &SpeakerVoice::Pitch), Field("Size", &SpeakerVoice::Size),
                Field("Speed", &SpeakerVoice::Speed), Field("Rough", &SpeakerVoice::Rough),
                Field("Breath", &SpeakerVoice::Breath));
};

struct Phrase {
  // Letters, each as long as the next: a e i o u, m and n, l and w, r that rolls, h and s that breathe, -
  // that is silent.
  std::string Say;
  float Length = 0.4f;  // seconds, all of it
  Curve Tune = 1;       // share of the voice's pitch, over the whole phrase from 0 to 1
  float Rough = 0;      // on top of the voice's own
  static constexpr auto Fields = FieldList(Field("Say", &Phrase::Say), Field("Length", &Phrase::Length),
                                           Field("Tune", &Phrase::Tune), Field("Rough", &Phrase::Rough));
};

Samples Speak(const Phrase& phrase, const SpeakerVoice& voice, uint32_t take = 0);

}  // namespace Skelder
