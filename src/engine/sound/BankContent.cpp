/*
 * Reads the mix and the sound banks, refuses what doesn't fit together, and renders the sounds of
 * a bank. SoundMix::Load comes first, because a bank is checked against the mix, and the check
 * relies on switch groups not being empty. BankContent::Load then gives events without a bus the
 * one of the bank, which must happen before BankCheck looks for it in the mix. The check throws at
 * the first error.
 */
#include "engine/sound/BankContent.h"

#include <algorithm>

#include "engine/Template.h"

namespace Skelder {

namespace {

// Holds the mix and the bank by reference, so both must outlive it. _where names the entry that is
// being checked, and Fail puts it into the message.
class BankCheck {
public:
  BankCheck(const SoundMix& mix, const BankContent& bank, std::string path)
      : _mix(mix), _bank(bank), _path(std::move(path)) {}

  void Run() {
    for (const auto& [name, score] : _bank.Scores) {
      _where = "Scores." + name;
      try {
        score.Check();
      } catch (const std::exception& error) {
        Fail(error.what());
      }
      if (!score.State.empty()) Need(_mix.States, score.State, "a group of States");
    }
    for (const auto& [name, cue] : _bank.Events) {
      _where = "Events." + name;
      Need(_mix.Buses, cue.Bus, "one of the Buses");
      if (!cue.Music.empty() && !_bank.Scores.contains(cue.Music))
        Fail("expected one of this bank's Scores, not \"" + cue.Music + "\"");
      for (const auto& [bus, volume] : cue.Lowers) Need(_mix.Buses, bus, "one of the Buses");
      if (!WithEnds(cue)) Fail("With: expected events of this bank, and no circle of them");
      for (const auto* curves : {&cue.VolumeBy, &cue.PitchBy})
        for (const auto& [parameter, curve] : *curves)
          Need(_mix.Parameters, parameter, "one of the Parameters");
      if (cue.Sound) Check(*cue.Sound);
    }
  }

private:
  // Follows With without remembering the events it has visited. A circle never ends and so reaches
  // the limit: a chain of eight events passes, but a ninth fails even without a circle. An unknown
  // name fails too.
  bool WithEnds(const SoundCue& cue, int depth = 0) {
    constexpr int deepest = 8;
    return depth < deepest && std::ranges::all_of(cue.With, [&](const std::string& other) {
             const SoundCue* found = FindCue(_bank.Events, other).Cue;
             return found && WithEnds(*found, depth + 1);
           });
  }
  void Check(const SoundSource& source) {
    if (source.Spoken && _bank.Voices.empty()) Fail("expected Voices in this bank, for what is said");
    if (source.By.empty()) return;
    Need(_mix.Switches, source.By, "a group of Switches");
    const auto& values = _mix.Switches.at(source.By);
    if (!source.Choices.contains(values.front()))
      Fail("expected a sound for \"" + values.front() + "\", which stands for those that are not named");
    for (const auto& [value, choice] : source.Choices) {
      if (std::ranges::find(values, value) == values.end())
        Fail("expected a value of " + source.By + ", not \"" + value + "\"");
      Check(choice);
    }
  }
  template <class T>
  void Need(const std::map<std::string, T>& known, const std::string& name, const std::string& expected) {
    if (!known.contains(name)) Fail("expected " + expected + " in sounds/Mix.json, not \"" + name + "\"");
  }
  [[noreturn]] void Fail(const std::string& what) { throw ContentError(_path + ": " + _where + ": " + what); }

  const SoundMix& _mix;
  const BankContent& _bank;
  std::string _path, _where;
};

// Returns false if `add` wants no more sounds. All voices speak a phrase, or only the voice `only`.
bool RenderSource(const SoundSource& source, const BankContent& bank, const std::string& path,
                  const std::string& only, int takes, const AddSound& add) {
  // A switch has no sound of its own, so its choices are rendered instead, each with its value
  // added to the path. Choices can be nested: two switches give a path such as "Step/Snow/Wet".
  for (const auto& [value, choice] : source.Choices)
    if (!RenderSource(choice, bank, path + "/" + value, only, takes, add)) return false;
  if (!source.By.empty()) return true;
  // The path doesn't contain the take, so `add` gets the same path several times. A phrase with
  // two voices and three takes makes six sounds.
  for (uint32_t take = 0; take < static_cast<uint32_t>(takes); take++) {
    if (!source.Spoken) {
      if (!add(path, Render(source.Recipe, take))) return false;
      continue;
    }
    for (const auto& [name, voice] : bank.Voices)
      if ((only.empty() || name == only) && !add(path + "/" + name, Speak(*source.Spoken, voice, take)))
        return false;
  }
  return true;
}

}  // namespace

void SoundSource::ReadFrom(const JsonValue& json) {
  if (json.IsArray()) {
    ReadJson(json, Recipe.Layers);
  } else if (auto by = json.Find("By")) {
    By = by->AsString();
    // Each other member is a choice, even one named "Say", because By is looked for first.
    json.ForEachMember([&](const std::string& key, const JsonValue& value) {
      if (key != "By") Choices[key].ReadFrom(value);
    });
  } else if (json.Find("Say")) {
    ReadJson(json, Spoken.emplace());
  } else {
    ReadJson(json, Recipe);
  }
}

bool SoundSource::IsEndless() const {
  return Recipe.Loop > 0 ||
         std::ranges::any_of(Choices, [](const auto& choice) { return choice.second.IsEndless(); });
}

BankContent BankContent::Load(IContent& content, const std::string& name, const SoundMix& mix) {
  std::string path = "sounds/" + name + ".json";
  auto bank = content.Load<BankContent>(path);
  for (auto& [event, cue] : bank.Events)
    if (cue.Bus.empty()) cue.Bus = bank.Bus;
  BankCheck(mix, bank, path).Run();
  return bank;
}

SoundMix SoundMix::Load(IContent& content) {
  auto mix = content.Load<SoundMix>("sounds/Mix.json");
  for (const auto* groups : {&mix.Switches, &mix.States})
    for (const auto& [group, values] : *groups)
      if (values.empty()) throw ContentError("sounds/Mix.json: " + group + ": expected at least one value");
  return mix;
}

// Tries the full name, then the name without its last part: "A_b_c" falls back to "A_b", but not
// to "A". Voice is filled even if the full name is found. Cue points into `events`, so it is valid
// only as long as that entry exists.
FoundCue FindCue(const std::map<std::string, SoundCue>& events, const std::string& event) {
  size_t line = event.find_last_of('_');
  // Without an underscore, `line` is npos, so this is the whole name and both tries are the same.
  std::string general = event.substr(0, line);
  std::string voice = line == std::string::npos ? "" : event.substr(line + 1);
  for (const std::string& name : {event, general})
    if (auto found = events.find(name); found != events.end()) return {name, voice, &found->second};
  return {};
}

void RenderBank(const BankContent& bank, const AddSound& add) {
  for (const auto& [name, cue] : bank.Events) {
    std::string whose = FindCue(bank.Events, name).Voice;
    // If the last part isn't a voice of the bank, it just belongs to the name of the event, and
    // all voices speak.
    if (!bank.Voices.contains(whose)) whose.clear();
    if (cue.Sound && !RenderSource(*cue.Sound, bank, name, whose, cue.Takes, add)) return;
  }
}

}  // namespace Skelder
