#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Bytes.h"

namespace Skelder {

// The stages of a match. They only ever go forward.
enum class MatchState : uint8_t { PreLobby = 0, Lobby = 1, Running = 2, Finish = 3, Shutdown = 4 };
constexpr bool HasStarted(MatchState state) {
  return state > MatchState::Lobby;
}

// Sent to a client at the start of the match: the trophies that it would win or lose by dying at once.
struct MatchInitialStruct {
  int16_t initialTrophiesDelta = 0;
  static constexpr auto Fields =
      FieldList(Field("initialTrophiesDelta", &MatchInitialStruct::initialTrophiesDelta));
};

// Sent to all clients when a player or guard dies. If nobody killed it, the attacker's name is "RedZone".
struct SomeoneDiesStruct {
  std::string AttackerName, DeadName;
  int16_t TrophiesDelta = 0;  // what the receiver would win or lose by dying now
  uint8_t TeamsCount = 0, GuardsCount = 0;
  static constexpr auto Fields = FieldList(Field("AttackerName", &SomeoneDiesStruct::AttackerName),
                                           Field("DeadName", &SomeoneDiesStruct::DeadName),
                                           Field("TrophiesDelta", &SomeoneDiesStruct::TrophiesDelta),
                                           Field("TeamsCount", &SomeoneDiesStruct::TeamsCount),
                                           Field("GuardsCount", &SomeoneDiesStruct::GuardsCount));
};

// Sent to the killer and to the victim: details about the other one.
struct SomeoneDiesDetailedStruct {
  std::string OtherName, OtherChar;
  int16_t OtherLevel = 0, OtherTrophiesPlayer = 0, OtherTrophiesCharacter = 0;
  std::string OtherItems;
  int32_t OtherWeapons = 0;
  bool OtherIsBot = false;
  int16_t OtherHealth = 0;
  bool PlayerDied = false;  // true for the victim, false for the killer
  int16_t TrophiesDelta = 0;
  uint8_t TeamsCount = 0, GuardsCount = 0;
  static constexpr auto Fields =
      FieldList(Field("OtherName", &SomeoneDiesDetailedStruct::OtherName),
                Field("OtherChar", &SomeoneDiesDetailedStruct::OtherChar),
                Field("OtherLevel", &SomeoneDiesDetailedStruct::OtherLevel),
                Field("OtherTrophiesPlayer", &SomeoneDiesDetailedStruct::OtherTrophiesPlayer),
                Field("OtherTrophiesCharacter", &SomeoneDiesDetailedStruct::OtherTrophiesCharacter),
                Field("OtherItems", &SomeoneDiesDetailedStruct::OtherItems),
                Field("OtherWeapons", &SomeoneDiesDetailedStruct::OtherWeapons),
                Field("OtherIsBot", &SomeoneDiesDetailedStruct::OtherIsBot),
                Field("OtherHealth", &SomeoneDiesDetailedStruct::OtherHealth),
                Field("PlayerDied", &SomeoneDiesDetailedStruct::PlayerDied),
                Field("TrophiesDelta", &SomeoneDiesDetailedStruct::TrophiesDelta),
                Field("TeamsCount", &SomeoneDiesDetailedStruct::TeamsCount),
                Field("GuardsCount", &SomeoneDiesDetailedStruct::GuardsCount));
};

// Sent to a client: the result of its own player.
struct MatchEndedStruct {
  uint8_t RankPosition = 0, Kills = 0;
  int16_t TrophiesDelta = 0, Gold = 0;
  std::string Chest;  // the chest's type, ChestNeedsKill or ""
  std::vector<std::string> TeamChars;
  int32_t TimeSurvivedInSeconds = 0;
  static constexpr auto Fields = FieldList(
      Field("RankPosition", &MatchEndedStruct::RankPosition), Field("Kills", &MatchEndedStruct::Kills),
      Field("TrophiesDelta", &MatchEndedStruct::TrophiesDelta), Field("Gold", &MatchEndedStruct::Gold),
      Field("Chest", &MatchEndedStruct::Chest), Field("TeamChars", &MatchEndedStruct::TeamChars),
      Field("TimeSurvivedInSeconds", &MatchEndedStruct::TimeSurvivedInSeconds));
};

// Stands in place of the chest for a player who has enough points for one, but hasn't killed anybody.
constexpr std::string_view ChestNeedsKill = "killNeeded";
inline bool HasWonChest(const MatchEndedStruct& matchEnd) {
  return !matchEnd.Chest.empty() && matchEnd.Chest != ChestNeedsKill;
}

// Sent to all clients: the winner.
struct MatchFinishedStruct {
  uint32_t WinnerNetId = 0;
  int32_t WinnerKills = 0, WinnerCharLevel = 0;
  std::string WinnerName, WinnerCharacterKey;
  std::vector<std::string> WinnerItems;
  Bytes WeaponsRarity;  // of the three weapons, in the order of their slots
  static constexpr auto Fields =
      FieldList(Field("WinnerNetId", &MatchFinishedStruct::WinnerNetId),
                Field("WinnerKills", &MatchFinishedStruct::WinnerKills),
                Field("WinnerCharLevel", &MatchFinishedStruct::WinnerCharLevel),
                Field("WinnerName", &MatchFinishedStruct::WinnerName),
                Field("WinnerCharacterKey", &MatchFinishedStruct::WinnerCharacterKey),
                Field("WinnerItems", &MatchFinishedStruct::WinnerItems),
                Field("WeaponsRarity", &MatchFinishedStruct::WeaponsRarity));
};

// Receives the referee's decisions, on the side on which it is registered. Override the functions that you
// need.
class IMatchRefereeObserver {
public:
  virtual ~IMatchRefereeObserver() = default;
  virtual void OnMatchStartRunning(bool isServer) { (void)isServer; }
  virtual void OnMatchFinished(const MatchFinishedStruct&) {}
  virtual void OnMatchEnded(const MatchEndedStruct&, bool isServer) { (void)isServer; }
  virtual void OnReceiveInitialData(const MatchInitialStruct&) {}
  virtual void OnSomeoneDies(const SomeoneDiesStruct&) {}
  virtual void OnSomeoneDiesDetailed(const SomeoneDiesDetailedStruct&) {}
  virtual void OnServerShutdown() {}
  virtual void OnLocalPlayerGround() {}
  virtual void OnLocalPlayerRevive() {}
  virtual void OnMatchStateChange(MatchState oldState, MatchState newState, bool isServer) {
    (void)oldState, (void)newState, (void)isServer;
  }
};

}  // namespace Skelder
