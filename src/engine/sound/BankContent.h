#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Curve.h"
#include "engine/sound/Recipe.h"
#include "engine/sound/Score.h"
#include "engine/sound/Speech.h"

// The two kinds of files that sound designers write: "sounds/<bank>.json" contains events, and
// "sounds/Mix.json" says how all sounds fit together. See docs/sound.md.
namespace Skelder {

class IContent;
struct SoundMix;

// A recipe, only its layers, a phrase, or several of these, of which a switch selects one:
//   {"By": "Surface_Material", "Grass": [...], "Snow": [...]}
struct SoundSource {
  SoundRecipe Recipe;
  std::optional<Phrase> Spoken;
  std::string By;
  std::map<std::string, SoundSource> Choices;
  void ReadFrom(const JsonValue& json);
  bool IsEndless() const;
};

// What happens when an event is posted.
struct SoundCue {
  std::string Bus;  // by default, the bus of the bank
  std::optional<SoundSource> Sound;
  std::string Music;  // or the name of a score
  float Volume = 1;
  float Vary = 0.04f;  // how much the pitch varies, as a share
  int Takes = 1;       // the number of different versions
  int Most = 4;        // how often it can play at the same time, if it has an end; the oldest one stops
  float FadeIn = 0, FadeOut = 0.1f;     // seconds
  std::vector<std::string> With;        // events of this bank that are posted as well, with the same ending
  std::vector<std::string> Stops;       // stops the sounds of these events on the same object
  std::map<std::string, float> Lowers;  // makes these buses quieter while it plays
  std::map<std::string, Curve> VolumeBy, PitchBy;  // by parameter
  static constexpr auto Fields = FieldList(
      Field("Bus", &SoundCue::Bus), Field("Sound", &SoundCue::Sound), Field("Music", &SoundCue::Music),
      Field("Volume", &SoundCue::Volume), Field("Vary", &SoundCue::Vary), Field("Takes", &SoundCue::Takes),
      Field("Most", &SoundCue::Most), Field("FadeIn", &SoundCue::FadeIn),
      Field("FadeOut", &SoundCue::FadeOut), Field("With", &SoundCue::With), Field("Stops", &SoundCue::Stops),
      Field("Lowers", &SoundCue::Lowers), Field("VolumeBy", &SoundCue::VolumeBy),
      Field("PitchBy", &SoundCue::PitchBy));
};

struct BankContent {
  std::string Bus;
  std::map<std::string, SpeakerVoice> Voices;  // each of them speaks all phrases
  std::map<std::string, Score> Scores;
  std::map<std::string, SoundCue> Events;
  static constexpr auto Fields =
      FieldList(Field("Bus", &BankContent::Bus), Field("Voices", &BankContent::Voices),
                Field("Scores", &BankContent::Scores), Field("Events", &BankContent::Events));

  // Throws ContentError if the bank is missing or has an error, or uses something that isn't in the mix.
  static BankContent Load(IContent& content, const std::string& name, const SoundMix& mix);
};

// A group of sounds with the same volume and reach.
struct SoundBus {
  float Volume = 1;
  // The distance up to which sounds have their full volume, and from which they can't be heard; [0, 0] means
  // everywhere
  Vec2 Reach;
  std::map<std::string, Curve> VolumeBy;  // by parameter
  static constexpr auto Fields =
      FieldList(Field("Volume", &SoundBus::Volume), Field("Reach", &SoundBus::Reach),
                Field("VolumeBy", &SoundBus::VolumeBy));
};

struct SoundMix {
  std::map<std::string, SoundBus> Buses;
  // Groups of values of which the game selects one. At first, it is the first of each group.
  std::map<std::string, std::vector<std::string>> Switches, States;
  std::map<std::string, float> Parameters;  // with their first values
  static constexpr auto Fields =
      FieldList(Field("Buses", &SoundMix::Buses), Field("Switches", &SoundMix::Switches),
                Field("States", &SoundMix::States), Field("Parameters", &SoundMix::Parameters));
  static SoundMix Load(IContent& content);
};

// The event that is played for a name. If no bank has the name, the last part after an underscore is removed:
// "SkillPickup_bow" plays "SkillPickup" until the bow has its own sound.
struct FoundCue {
  std::string Name;
  std::string Voice;  // the removed part, which names the speaker
  const SoundCue* Cue = nullptr;
};
FoundCue FindCue(const std::map<std::string, SoundCue>& events, const std::string& event);

// Calls `add` for each sound that the bank can play, with the path of its choices, such as
// "CharacterFootstep/Snow". Stops when `add` returns false.
using AddSound = std::function<bool(const std::string& path, const Samples& samples)>;
void RenderBank(const BankContent& bank, const AddSound& add);

}  // namespace Skelder
