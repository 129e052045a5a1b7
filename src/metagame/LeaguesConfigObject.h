#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Names.h"

namespace Skelder {

enum class LeagueType : int32_t { None, Jungle, Polar, Savannah };
constexpr auto EnumTable(LeagueType) {
  using enum LeagueType;
  return EnumNames<LeagueType>(
      {{"None", None}, {"Jungle", Jungle}, {"Polar", Polar}, {"Savannah", Savannah}});
}

// How the trophy road draws the leagues of one landscape: colours, and the names of pictures. Each is a file
// in content/leagues/.
struct LeagueTrophyRoadInfo {
  static constexpr std::string_view Folder = "leagues";
  PictureName LeagueTitleSprite, LeagueBaseSprite, LeaguePlatformSprite;
  PictureName LeaguePlatformOverlaySprite, LeaguePlatformOverlay2Sprite;  // may be empty
  PictureName LeagueDecorationTop, LeagueDecorationBottom;
  std::vector<PictureName> LeagueRewardDecorations, LeagueDecorations,
      LeagueTopDecorations;  // One of them is picked at random.
  Color BackgroundColor, BackgroundBorderColor, ProgressBarColor, ProgressBarShadowColor;
  Color ItemBackgroundColor, TextColor, HeaderColor;

  static constexpr auto Fields =
      FieldList(Field("LeagueTitleSprite", &LeagueTrophyRoadInfo::LeagueTitleSprite),
                Field("LeagueBaseSprite", &LeagueTrophyRoadInfo::LeagueBaseSprite),
                Field("LeaguePlatformSprite", &LeagueTrophyRoadInfo::LeaguePlatformSprite),
                Field("LeaguePlatformOverlaySprite", &LeagueTrophyRoadInfo::LeaguePlatformOverlaySprite),
                Field("LeaguePlatformOverlay2Sprite", &LeagueTrophyRoadInfo::LeaguePlatformOverlay2Sprite),
                Field("LeagueDecorationTop", &LeagueTrophyRoadInfo::LeagueDecorationTop),
                Field("LeagueDecorationBottom", &LeagueTrophyRoadInfo::LeagueDecorationBottom),
                Field("LeagueRewardDecorations", &LeagueTrophyRoadInfo::LeagueRewardDecorations),
                Field("LeagueDecorations", &LeagueTrophyRoadInfo::LeagueDecorations),
                Field("LeagueTopDecorations", &LeagueTrophyRoadInfo::LeagueTopDecorations),
                Field("BackgroundColor", &LeagueTrophyRoadInfo::BackgroundColor),
                Field("BackgroundBorderColor", &LeagueTrophyRoadInfo::BackgroundBorderColor),
                Field("ProgressBarColor", &LeagueTrophyRoadInfo::ProgressBarColor),
                Field("ProgressBarShadowColor", &LeagueTrophyRoadInfo::ProgressBarShadowColor),
                Field("ItemBackgroundColor", &LeagueTrophyRoadInfo::ItemBackgroundColor),
                Field("TextColor", &LeagueTrophyRoadInfo::TextColor),
                Field("HeaderColor", &LeagueTrophyRoadInfo::HeaderColor));
};

struct LeagueObject {
  TextKey Name;
  PictureName Sprite;  // its badge
  std::string Index;
  LeagueType Type = LeagueType::None;
  Asset<LeagueTrophyRoadInfo> TrophyRoadInfo;
  static constexpr auto Fields =
      FieldList(Field("Name", &LeagueObject::Name), Field("Sprite", &LeagueObject::Sprite),
                Field("Index", &LeagueObject::Index), Field("Type", &LeagueObject::Type),
                Field("TrophyRoadInfo", &LeagueObject::TrophyRoadInfo));
};

struct LeaguesConfigObject {
  std::vector<LeagueObject> LeagueConfigObject;  // the index is the league's number
  // Null for an unknown league
  const LeagueObject* GetLeagueObject(int32_t index) const {
    bool known = index >= 0 && static_cast<size_t>(index) < LeagueConfigObject.size();
    return known ? &LeagueConfigObject[static_cast<size_t>(index)] : nullptr;
  }
  // The last league's look also serves for leagues that only later versions of the game know. Null if there
  // is no league at all.
  const LeagueObject* LookOf(int32_t league) const {
    const LeagueObject* found = GetLeagueObject(league);
    return found || LeagueConfigObject.empty() ? found : &LeagueConfigObject.back();
  }
  static constexpr auto Fields =
      FieldList(Field("LeagueConfigObject", &LeaguesConfigObject::LeagueConfigObject));
};

}  // namespace Skelder
