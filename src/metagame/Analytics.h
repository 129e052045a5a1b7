#pragma once

#include <memory>
#include <optional>

#include "metagame/MetagameCacheCollection.h"
#include "services/IAnalytics.h"
#include "services/PersistentDictionary.h"

namespace Skelder {

class World;

// Reports what players do as analytics events, with everything about the player's state that belongs to them.
// Other programs read the names and keys; docs/events.md lists them.
//
// Lives as long as the game. If an event can't be put together, that is logged, and the game goes on. Needs
// the world's Vorn::Analytics, PlayerPreferences and AppDateTime.
class Analytics final : public IAnalytics {
public:
  explicit Analytics(World& game);

  // Further events describe this player, until the player is forgotten. The player's counters are kept on the
  // device.
  void SetPlayer(const MetagameCacheCollection& caches,
                 std::shared_ptr<const MetagameConfigCollection> config);
  void ForgetPlayer();

  void StartSession() override;
  void EnterForeground() override;
  void EnterBackground() override;
  void StartLoadingScreen() override;
  void EndLoadingScreen() override;
  void ShowForceUpdatePopup() override;
  void ConnectingQuenta(const std::string& host) override;
  void ReconnectingQuenta() override;
  void ConnectedQuenta() override;
  void ConnectQuentaFailed() override;
  void AuthenticatedPlayer() override;
  void AuthenticatePlayerFailed(const std::string& errorCode) override;
  void UserNotFound(const std::string& userId) override;
  void MetagameFailedToConnect() override;
  void OneTimeEvent(const std::string& name, const EventParameters* parameters = nullptr) override;

  void ABChoseRandomCharacter(bool isChosen) override;
  void OnboardingStep(const std::string& stepName, const std::string& character) override;

  void ChangeName(const std::string& name) override;
  void ShowRatingPopupQuestion() override;
  void ShowRatingPopup() override;
  void UpgradeCharacter(const std::string& character, int32_t gold) override;
  void UpgradeItem(const std::string& item, int32_t gold) override;
  void ChangedItemOnLoadout(const std::string& character, const std::vector<std::string>& itemsBefore,
                            const std::vector<std::string>& itemsNow) override;
  void ChosedCharactersTrophyRoad() override;
  void CollectButtonTrophyRoad(int32_t league, int32_t trophies, const std::string& newCharId) override;

  void WinChest(const std::string& chestType) override;
  void StartOpeningChest(const std::string& chestType, int32_t league) override;
  void OpenChest(const MetagameChestContent& content, int32_t league, int32_t gems,
                 int64_t secondsLeft) override;
  void ShowShop() override;
  void BuyAction(const std::string& location, const ShopProduct& product) override;
  void SoftVariation(int32_t gold) override;
  void HardVariation(int32_t gems) override;
  void UnlockCharacter(const std::string& id) override;
  void UnlockItem(const std::string& key) override;

  void PlayButtonAttempt(MatchType type) override;
  void FindingMatch() override;
  void FindingMatchFailed(const std::string& errorCode) override;
  void ConnectingRoom(const std::string& address) override;
  void ReconnectingRoom(const std::string& host, int32_t port) override;
  void ConnectedInRoom() override;
  void DisconnectedRoom(MatchState state) override;
  void NetworkClientError(const std::string& message, const std::string& screen) override;

  void PlayButton(MatchType type, const std::string& matchId) override;
  void MatchStart(const MatchStartEvent& start) override;
  void LandingMiniGameAction(const std::string& matchId, Vec2 positionBefore, Vec2 positionAfter) override;
  void CollectWeapon(const CollectWeaponEvent& weapon) override;
  void KillAction(const EliminationEvent& elimination) override;
  void DeathAction(const EliminationEvent& elimination) override;
  void PlayerEndMatch(const PlayerEndMatchEvent& end) override;
  void MatchRewards(const MatchRewardsEvent& rewards) override;
  void LeagueChange(int32_t leagueBefore, int32_t trophiesDelta) override;
  void NetworkMatchStatus(const NetworkMatchStatusEvent& status) override;
  void ExitSpectate(const std::string& matchId, float seconds, int32_t playersAlive) override;

private:
  void Send(const char* event, const EventParameters& parameters = {});
  // Use this for everything that can fail, such as reading the player's state.
  template <class Describe>
  void SendDescribed(const char* event, Describe describe);

  // These throw while no player is loaded.
  const MetagameCacheCollection& Caches() const;
  PersistentDictionary& Counters();

  // The selected character, without and with its trophies, and with the player's league
  EventParameters Character() const;
  EventParameters CharacterAndTrophies() const;
  EventParameters Fighter() const;
  std::string ItemsList(const std::vector<std::string>& itemKeys) const;
  void SendElimination(const char* event, const EliminationEvent& elimination);
  void SendVariation(const char* kind, int32_t MetagamePlayerCache::*balance, int32_t delta);
  double SecondsSince(double realSeconds) const;

  World& _game;
  const double _started;
  std::optional<double> _foregroundSince, _loadingSince;  // in real seconds
  bool _firstLoading = true;
  std::optional<MetagameCacheCollection> _caches;
  std::shared_ptr<const MetagameConfigCollection> _config;
  std::optional<PersistentDictionary> _counters;
};

}  // namespace Skelder
