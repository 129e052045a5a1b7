#include "SoundChecks.h"

#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

// All events in the banks of sounds/. Each event that content names must be here.
class SoundCheck {
public:
  SoundCheck(ListedFiles& content, Mistakes& mistakes) : _mistakes(mistakes) {
    SoundMix mix = SoundMix::Load(content);
    for (const std::string& file : content.List("sounds")) {
      std::string bank = file.substr(0, file.find('.'));
      if (bank == "Mix") continue;
      mistakes.Attempt([&] {
        auto loaded = BankContent::Load(content, bank, mix);
        for (const auto& [name, cue] : loaded.Events)
          if (!_events.emplace(name, cue).second)
            mistakes.Add("sounds/" + file + ": Events." + name +
                         ": another bank has an event of that name too");
        _voices.merge(loaded.Voices);
      });
    }
    for (const auto& [name, cue] : _events)
      for (const std::string& other : cue.Stops)
        if (!FindCue(_events, other).Cue)
          mistakes.Add("sounds/: expected an event " + other + ", which the event " + name + " stops");
  }

  void Need(const SoundEvent& event, const std::string& who) {
    FoundCue found = FindCue(_events, event.Name);
    if (!found.Cue) {
      _mistakes.Add("sounds/: expected an event " + event.Name + ", which " + who + " names");
    } else if (found.Cue->Sound && found.Cue->Sound->Spoken && !_voices.contains(found.Voice)) {
      _mistakes.Add("sounds/Voices.json: expected a voice \"" + found.Voice + "\", which " + who + " needs");
    }
  }
  void Need(const SoundEventDictionary& events, const std::string& who) {
    for (const auto& [type, event] : events) Need(event, who);
  }
  // Checks all sounds in a template of objects/.
  void NeedAllOf(const JsonValue& json, const std::string& file) {
    ForEachSetting(json, [&](const std::string& component, const std::string& key, const JsonValue& value) {
      if (((component == "SoundAmbient" || component == "HitObjectSound") && key == "Event") ||
          (component == "WrapperButton" && key == "Sound"))
        Need({value.AsString()}, file);
    });
  }

private:
  Mistakes& _mistakes;
  std::map<std::string, SoundCue> _events;
  std::map<std::string, SpeakerVoice> _voices;
};

}  // namespace

void CheckSounds(ListedFiles& content, const GameConfig& config, AssetBundleWrapper& bundle,
                 Mistakes& mistakes) {
  SoundCheck check(content, mistakes);
  auto needAllOf = [&](const CharacterObject& character) {
    std::string file = "characters/" + character.Key + ".json";
    check.Need(character.Sounds, file);
    for (const auto& weapon : character.Weapons)
      for (const auto& [name, type] : EnumTable(SoundType{}))
        if (SoundEvent event = weapon->GetSoundEvent(type); event.IsValid()) check.Need(event, file);
  };
  for (const CharacterObject* character : config.CharactersConfig.CharacterObjects()) needAllOf(*character);
  for (const auto& character : config.CharactersConfig.NpcObjects) needAllOf(*character);
  for (const std::string& name : SkillFiles(content))
    check.Need(Asset<SkillObject>::Of(content, name)->Sounds, "skills/" + name + ".json");
  for (const char* table : {"GameplaySoundsObject", "MetagameSoundsObject", "MusicSoundsObject"})
    if (auto document = bundle.LoadAsset(table))
      check.Need(ReadJson<SoundConfigObject>(document->Root()).Sounds,
                 "config/" + std::string(table) + ".json");
  for (const auto& [path, text] : content.Files)
    if ((path.starts_with("objects/") || path.starts_with("scenes/")) && path.ends_with(".json"))
      check.NeedAllOf(JsonDocument::Parse(text, path).Root(), path);
}

}  // namespace Skelder
