#pragma once

#include <string>

#include "MatchPlayer.h"
#include "PlayerDevice.h"

namespace Skelder {

// Carries out a line of text. There is a command for everything that a player can ask the backend, and "help"
// lists them. Results and pushes from the backend are written to the standard output.
class Commands {
public:
  // Matches are joined at their own address, or through `relay`.
  Commands(Device& device, std::string relay);
  void Run(const std::string& line);
  // Must be called often. Plays the match if there is one.
  void Step();

  // Returns all commands with their descriptions.
  static std::string Help();

private:
  void Enter(const protos::FindMatchAnswer& match);

  Device& _device;
  const std::string _relay;
  std::unique_ptr<MetagameSyncClient> _accounts;
  std::unique_ptr<MatchmakingClient> _matchmaking;
  std::unique_ptr<MatchPlayer> _match;
  std::chrono::steady_clock::time_point _nextStep;
  std::string _matchBefore;
  std::vector<Connection> _news;
  friend struct CommandTable;
};

}  // namespace Skelder
