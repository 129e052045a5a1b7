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

// Sound designers write two kinds of files: "sounds/<bank>.json" for the events, and "sounds/Mix.json" for
// how all of it goes together. docs/sound.md tells how.
namespace Skelder {

class IContent;
struct SoundMix;

// A recipe, its layers alone, a phrase, or several of them to choose from by a switch:
//   {"By": "Surface_Material", "Grass": [...], "Snow": [...]}
struct SoundSource {
  SoundRecipe Recipe;
  std::optional<Phrase> Spoken;
  std::string By;
  std::map<std::string, SoundSource> Choices;
  void ReadFrom(const JsonValue& json);
  bool IsEndless() const;
};

// An event's reaction to being posted.
struct SoundCue {
  std::string Bus;  // of the bank unless it says otherwise
  std::optional<SoundSource> Sound;
  std::string Music;  // or the name of a score
  float Volume = 1;
  float Vary = 0.04f;                   // by how much its pitch differs each time, as a share
  int Takes = 1;                        // how many versions there are of it
  int Most = 4;                         // at once, when it has an end; the oldest gives way
  float FadeIn = 0, FadeOut = 0.1f;     // seconds
  std::vector<std::string> With;        // events of this bank that are posted too, with the same ending
  std::vector<std::string> Stops;       // events whose sounds end, those on the same object
  std::map<std::string, float> Lowers;  // buses, as long as it plays
  std::map<std::string, Curve> VolumeBy, PitchBy;  // parameters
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
  std::map<std::string, SpeakerVoice> Voices;  // each phrase is spoken by all of them
  std::map<std::string, Score> Scores;
  std::map<std::string, SoundCue> Events;
  static constexpr auto Fields =
      FieldList(Field("Bus", &BankContent::Bus), Field("Voices", &BankContent::Voices),
                Field("Scores", &BankContent::Scores), Field("Events", &BankContent::Events));

  // Throws ContentError when the bank is missing or something in it is wrong, or not in the mix.
  static BankContent Load(IContent& content, const std::string& name, const SoundMix& mix);
};

// A group of sounds that are as loud and carry as far as each other.
struct SoundBus {
  float Volume = 1;
  Vec2 Reach;  // heard fully up to here, and not at all from there; [0, 0]: everywhere
  std::map<std::string, Curve> VolumeBy;  // parameters
  static constexpr auto Fields =
      FieldList(Field("Volume", &SoundBus::Volume), Field("Reach", &SoundBus::Reach),
                Field("VolumeBy", &SoundBus::VolumeBy));
};

struct SoundMix {
  std::map<std::string, SoundBus> Buses;
  // The game may choose one value of each group. The first one holds until then.
  std::map<std::string, std::vector<std::string>> Switches, States;
  std::map<std::string, float> Parameters;  // with the value that holds before
  static constexpr auto Fields =
      FieldList(Field("Buses", &SoundMix::Buses), Field("Switches", &SoundMix::Switches),
                Field("States", &SoundMix::States), Field("Parameters", &SoundMix::Parameters));
  static SoundMix Load(IContent& content);
};

// Finds the event for a name. A name that no bank has leads to the event named by the part before the last
// underscore: "SkillPickup_bow" is "SkillPickup" until somebody gives the bow a sound of its own.
struct FoundCue {
  std::string Name;
  std::string Voice;  // whose: what stands behind the underscore
  const SoundCue* Cue = nullptr;
};
FoundCue FindCue(const std::map<std::string, SoundCue>& events, const std::string& event);

// Everything that a bank sounds like, by the path of its choices: "CharacterFootstep/Snow". Calls `add` for
// each; ends early once `add` says false.
using AddSound = std::function<bool(const std::string& path, const Samples& samples)>;
void RenderBank(const BankContent& bank, const AddSound& add);

}  // namespace Skelder
