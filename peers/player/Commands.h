#pragma once

#include <string>

#include "MatchPlayer.h"
#include "PlayerDevice.h"

namespace Skelder {

// Does what one line says: a word for each thing that a player can ask of the backend, "help" for all of
// them. Tells the outcome, and whatever the backend says unasked, on the standard output.
class Commands {
public:
  // Matches are entered at their own address, or through `relay`.
  Commands(Device& device, std::string relay);
  void Run(const std::string& line);
  // Call it often: plays the match, if there is one.
  void Step();

  // All words with what they do.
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
