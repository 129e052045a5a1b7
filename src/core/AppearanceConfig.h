/*
 * Maps sticker types, biomes and rarities to the texts, pictures and colours that are shown for
 * them. The sticker and biome tables have a lookup that copes with a missing entry: one returns an
 * empty sticker, the other no colour. The loadout colours are a plain dictionary without such a
 * lookup.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/BiomeMap.h"
#include "core/MetagameRarityType.h"
#include "core/StickerType.h"
#include "core/StoredDictionary.h"
#include "engine/Math.h"
#include "engine/Names.h"

// Small tables of pictures and colours, which several screens and the match use.
namespace Skelder {

struct StickerObject {
  StickerType Type = StickerType::None;
  TextKey Name;
  PictureName Sprite;
  static constexpr auto Fields =
      FieldList(Field("Type", &StickerObject::Type), Field("Name", &StickerObject::Name),
                Field("Sprite", &StickerObject::Sprite));
};

struct StickersConfigObject {
  std::vector<StickerObject> StickerObjects;
  // Returns an empty sticker if there is none of this type.
  StickerObject GetStickerByType(StickerType type) const {
    // Takes the first match, so a later entry with the same type is never returned.
    auto found = std::ranges::find(StickerObjects, type, &StickerObject::Type);
    // The caller gets a copy. An empty sticker has the type None, whatever type was asked for.
    return found == StickerObjects.end() ? StickerObject{} : *found;
  }
  static constexpr auto Fields = FieldList(Field("StickerObjects", &StickersConfigObject::StickerObjects));
};

using BiomeTypeColorDictionary = StoredDictionary<BiomeType, Color>;

struct ColorsConfigObject {
  BiomeTypeColorDictionary BiomeColors;
  std::optional<Color> GetColorFromBiome(BiomeType biome) const {
    // Find returns null for a biome without an entry. The optional keeps that case apart from a
    // stored colour that equals a default one.
    const Color* found = BiomeColors.Find(biome);
    return found ? std::optional(*found) : std::nullopt;
  }
  static constexpr auto Fields = FieldList(Field("BiomeColors", &ColorsConfigObject::BiomeColors));
};

// How the card of a loadout item looks.
struct LoadoutItemAttributes {
  Color BackgroundBase, BackgroundInner;
  bool HasShine = false;
  Color BackgroundShineLight, BackgroundShineDark;
  static constexpr auto Fields =
      FieldList(Field("BackgroundBase", &LoadoutItemAttributes::BackgroundBase),
                Field("BackgroundInner", &LoadoutItemAttributes::BackgroundInner),
                Field("HasShine", &LoadoutItemAttributes::HasShine),
                Field("BackgroundShineLight", &LoadoutItemAttributes::BackgroundShineLight),
                Field("BackgroundShineDark", &LoadoutItemAttributes::BackgroundShineDark));
};

using LoadoutItemColorDictionary = StoredDictionary<MetagameRarityType, LoadoutItemAttributes>;

// The rarity is the key, so all items of one rarity share a look.
struct LoadoutItemAttributesObject {
  // The content folder for files of this type, as "characters" is for CharacterObject.
  static constexpr std::string_view Folder = "config";
  LoadoutItemColorDictionary Colors;
  static constexpr auto Fields = FieldList(Field("Colors", &LoadoutItemAttributesObject::Colors));
};

}  // namespace Skelder
