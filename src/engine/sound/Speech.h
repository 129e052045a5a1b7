#pragma once

#include <string>

#include "engine/Curve.h"
#include "engine/sound/SoundDevice.h"

// Animals speak without words. Each of them says the same phrases in its own voice.
namespace Skelder {

struct SpeakerVoice {
  float Pitch = 300;  // hertz
  float Size = 1;     // of the head; a big one sounds darker
  float Speed = 1;
  float Rough = 0;   // from 0 to 1; 1 is a growl
  float Breath = 0;  // from 0 to 1
  static constexpr auto Fields =
      FieldList(Field("Pitch", &SpeakerVoice::Pitch), Field("Size", &SpeakerVoice::Size),
                Field("Speed", &SpeakerVoice::Speed), Field("Rough", &SpeakerVoice::Rough),
                Field("Breath", &SpeakerVoice::Breath));
};

struct Phrase {
  // Letters of equal length: a e i o u, m and n, l and w, a rolling r, h and s as breath, and - for silence.
  std::string Say;
  float Length = 0.4f;  // of the whole phrase, in seconds
  Curve Tune = 1;       // multiplies the pitch of the voice, over the phrase from 0 to 1
  float Rough = 0;      // is added to that of the voice
  static constexpr auto Fields = FieldList(Field("Say", &Phrase::Say), Field("Length", &Phrase::Length),
                                           Field("Tune", &Phrase::Tune), Field("Rough", &Phrase::Rough));
};

Samples Speak(const Phrase& phrase, const SpeakerVoice& voice, uint32_t take = 0);

}  // namespace Skelder
