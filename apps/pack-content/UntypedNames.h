#pragma once

#include "NameCheck.h"
#include "core/GameConfig.h"
#include "metagame/LeaguesConfigObject.h"
#include "metagame/MetagameItemDataMap.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

// Names in fields that are still plain texts. Don't add any: the types in engine/Names.h make this
// unnecessary.
class UntypedNames {
public:
  UntypedNames(ListedFiles& content, NameCheck& names) : _content(content), _names(names) {}

  void NeedAll(const GameConfig& config) {
    for (const CharacterObject* character : config.CharactersConfig.CharacterObjects()) NeedAllOf(*character);
    for (const auto& npc : config.CharactersConfig.NpcObjects) {
      const std::string file = "characters/" + npc->Key + ".json";
      Need(NameKind::Text, {npc->CharacterType}, file);
      NeedSounds(*npc, file);
    }
    for (const std::string& name : SkillFiles(_content))
      NeedAllOf(*Asset<SkillObject>::Of(_content, name), "skills/" + name + ".json");
    const auto skills = _content.Load<SkillsConfigObject>(SkillsConfigFile);
    for (const auto& [category, picture] : skills.EmptyWeaponSprites)
      Need(NameKind::Picture, {picture}, SkillsConfigFile);
    for (const auto& [rarity, effect] : skills.RarityEffectPrefabs)
      Need(NameKind::Template, {effect}, SkillsConfigFile);
    for (const auto& [attribute, shown] : skills.SkillAttributes) {
      Need(NameKind::Picture, {shown.Sprite}, SkillsConfigFile);
      Need(NameKind::Text, {shown.LocalizationKey}, SkillsConfigFile);
    }
    for (const StickerObject& sticker : config.StickersConfig.StickerObjects) {
      Need(NameKind::Picture, {sticker.Sprite}, "config/StickersConfigData.json");
      Need(NameKind::Text, {sticker.Name}, "config/StickersConfigData.json");
    }
    const std::string leagues = "config/LeaguesConfigData.json";
    for (const LeagueObject& league : _content.Load<LeaguesConfigObject>(leagues).LeagueConfigObject)
      NeedAllOf(league, leagues);
    const std::string items = "config/MetagameItem Data Map Asset.json";
    for (const MetagameItemData& item : _content.Load<MetagameItemDataMap>(items)) {
      Need(NameKind::Picture, {item.Sprite}, items);
      Need(NameKind::Text, {item.Name}, items);
    }
    for (const std::string table : {"GameplaySoundsObject", "MetagameSoundsObject", "MusicSoundsObject"}) {
      const std::string file = "config/" + table + ".json";
      for (const auto& [type, event] : _content.Load<SoundConfigObject>(file).Sounds)
        Need(NameKind::Sound, {event.Name}, file);
    }
    for (const auto& [path, text] : _content.Files)
      if (path.ends_with(".json") &&
          (path.starts_with("objects/") || path.starts_with("scenes/") || path.starts_with("style/")))
        NeedAllOfTemplate(JsonDocument::Parse(text, path).Root(),
                          path.starts_with("objects/ui/") || path.starts_with("style/"));
  }

private:
  void Need(NameKind kind, const std::vector<std::string>& names, const std::string& where) {
    for (const std::string& name : names) _names.Need(kind, name, where);
  }
  void NeedAllOf(const CharacterObject& character) {
    const std::string file = "characters/" + character.Key + ".json";
    Need(NameKind::Picture, {character.PassiveIcon}, file);
    Need(NameKind::Text,
         {character.Name, character.SubName, character.Description, character.ActiveName,
          character.ActiveDesc, character.PassiveName, character.PassiveDesc, character.CharacterType},
         file);
    Need(NameKind::Template, {character.ControllerPrefab, character.RendererPrefab}, file);
    NeedSounds(character, file);
  }
  void NeedSounds(const CharacterObject& character, const std::string& file) {
    for (const auto& [type, event] : character.Sounds) Need(NameKind::Sound, {event.Name}, file);
    for (const auto& weapon : character.Weapons)
      for (const auto& [type, event] : weapon->_weaponSoundBehaviour)
        Need(NameKind::Sound, {event.Name}, file);
  }
  void NeedAllOf(const SkillObject& skill, const std::string& file) {
    Need(NameKind::Picture, skill.Sprite, file);
    Need(NameKind::Picture, skill.MaterialTexture, file);
    Need(NameKind::Template, skill.MuzzleParticleSystem, file);
    if (skill.Category != SkillCategory::Special)
      Need(NameKind::Template, {skill.ModelTemplate, skill.UniqueModelTemplate}, file);
    for (const auto& [type, event] : skill.Sounds) Need(NameKind::Sound, {event.Name}, file);
  }
  void NeedAllOf(const LeagueObject& league, const std::string& leagues) {
    Need(NameKind::Picture, {league.Sprite}, leagues);
    Need(NameKind::Text, {league.Name}, leagues);
    const LeagueTrophyRoadInfo& look = *league.TrophyRoadInfo;
    const std::string from = leagues + ": TrophyRoadInfo of " + league.Name;
    Need(NameKind::Picture,
         {look.LeagueTitleSprite, look.LeagueBaseSprite, look.LeaguePlatformSprite,
          look.LeaguePlatformOverlaySprite, look.LeaguePlatformOverlay2Sprite, look.LeagueDecorationTop,
          look.LeagueDecorationBottom},
         from);
    for (const auto& pictures :
         {look.LeagueRewardDecorations, look.LeagueDecorations, look.LeagueTopDecorations})
      Need(NameKind::Picture, pictures, from);
  }
  void NeedAllOfTemplate(const JsonValue& root, bool isScreen) {
    ForEachSetting(root, [&](const std::string& component, const std::string& key, const JsonValue& value) {
      if (!value.IsString()) return;
      const auto need = [&](NameKind kind) { _names.Need(kind, value.AsString(), value.Where()); };
      if (((component == "SoundAmbient" || component == "HitObjectSound") && key == "Event") ||
          (component == "WrapperButton" && key == "Sound"))
        need(NameKind::Sound);
      if (!isScreen) return;
      if (key == "Sprite" || key == "Icon") need(NameKind::Picture);
      if (key == "Font") need(NameKind::Font);
      if ((component == "LocalizedText" && key == "Key") ||
          ((component == "GlobalButton" || component == "PrimaryButton") && key == "Text"))
        need(NameKind::Text);
    });
  }

  ListedFiles& _content;
  NameCheck& _names;
};

}  // namespace Skelder
