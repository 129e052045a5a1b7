#pragma once

#include <optional>
#include <string>

#include "metagame/MetagameCache.h"
#include "metagame/MetagameConfigCollection.h"
#include "metagame/Player.h"
#include "metagame/TutorialConstants.h"

namespace protos {
class DataPlayer;
}

namespace Skelder {

enum class MetagameSyncProviderType {
  MetagameSyncProviderNull,
  MetagameSyncProviderFacebook,
  MetagameSyncProviderGooglePlay,
  MetagameSyncProviderGameCenter
};

// The player's profile. These functions don't check whether the player can pay: screens do so before the
// request, and the backend when it arrives.
class MetagamePlayerCache final : public MetagameCache<MetagamePlayerCache, protos::DataPlayer> {
public:
  // `player` is null on the backend, which has no device.
  MetagamePlayerCache(Skelder::Player* player, const MetagameLeagueConfig& leagues,
                      const MetagameTrophyRoadConfig& trophyRoad)
      : Player(player), _leagues(leagues), _trophyRoad(trophyRoad) {}

  void UpdateCache(const protos::DataPlayer& data) override;
  void WriteTo(protos::DataPlayer& data) const;

  Skelder::Player* const Player;
  std::string PublicId() const { return Player ? Player->PublicId() : ""; }
  std::string GameCenterId, FacebookId, GooglePlayId;
  std::string Name, Locale;
  int32_t Trophies = 0;
  int32_t MaxTrophies = 0;
  int32_t TrophyRoadClaimed = 0;  // the trophies of the last step that was claimed
  int32_t League = 0;
  int32_t Gold = 0;
  int32_t Gems = 0;
  MetagameTutorialStepType TutorialStep = MetagameTutorialStepType::SelectCharacterName;

  // These call the observers.
  void SetName(std::string name);
  void EarnGold(int32_t amount);
  void SpendGold(int32_t amount);
  void EarnGems(int32_t amount);
  void SpendGems(int32_t amount);
  void SetTrophyRoadClaimed(int32_t trophies);

  // These don't call the observers. After a match, the gold follows at once and calls them.
  void UpdateTrophiesAndLeague(int32_t delta);
  void CompleteTutorialStep() { TutorialStep = NextTutorialStep(TutorialStep); }
  void ResetTutorial() { TutorialStep = MetagameTutorialStepType::Onboarding; }
  void CompleteTutorial() { TutorialStep = MetagameTutorialStepType::Complete; }
  void SetSyncProviderId(MetagameSyncProviderType provider, const std::string& id);

  std::string GetSyncProviderId(MetagameSyncProviderType provider) const;
  // The index of the next reward on the trophy road that the player can collect.
  std::optional<size_t> HasRewardToCollect() const;
  float TrophiesPercentage() const { return _trophyRoad.CurrentItemPercentage(Trophies); }

private:
  const MetagameLeagueConfig& _leagues;
  const MetagameTrophyRoadConfig& _trophyRoad;
};

}  // namespace Skelder
