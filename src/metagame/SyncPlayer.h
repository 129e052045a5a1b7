#pragma once

#include <optional>
#include <string>

#include "engine/Fields.h"
#include "engine/Preferences.h"
#include "metagame/PlayerName.h"
#include "metagame/TutorialConstants.h"

namespace Skelder {

// The progress of a first run. It is stored on the device until a login creates an account with it.
struct SyncPlayer {
  std::string Id;
  std::string Name = DefaultPlayerName;
  std::string Locale;
  int32_t Trophies = 0;
  int32_t Gold = TutorialConstants::InitialGold;
  int32_t Gems = TutorialConstants::InitialGems;
  std::string SelectedCharId;
  uint8_t TutorialStep = 0;
  bool Chest = false;  // whether a chest waits in the first slot
  int32_t CharAmount = 1;
  int32_t CharLevel = 0;

  static constexpr auto Fields = FieldList(
      Field("Id", &SyncPlayer::Id), Field("Name", &SyncPlayer::Name), Field("Locale", &SyncPlayer::Locale),
      Field("Trophies", &SyncPlayer::Trophies), Field("Gold", &SyncPlayer::Gold),
      Field("Gems", &SyncPlayer::Gems), Field("SelectedCharId", &SyncPlayer::SelectedCharId),
      Field("TutorialStep", &SyncPlayer::TutorialStep), Field("Chest", &SyncPlayer::Chest),
      Field("CharAmount", &SyncPlayer::CharAmount), Field("CharLevel", &SyncPlayer::CharLevel));

  // Nothing if there is no progress, or if it can't be read.
  static std::optional<SyncPlayer> Load(const Preferences& preferences, const std::string& key);
  // The caller saves the preferences.
  void Write(Preferences& preferences, const std::string& key) const;
  void Save(Preferences& preferences, const std::string& key) const;
};

}  // namespace Skelder
