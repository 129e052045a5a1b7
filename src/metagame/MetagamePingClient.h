#pragma once

#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/PlayerPreferences.h"
#include "engine/Lifetime.h"
#include "metagame/IMetagameClient.h"

namespace Skelder {

// Finds the region whose host answers fastest, and remembers it.
class MetagamePingClient {
public:
  // The milliseconds to the host and back. Negative if the host doesn't answer; nothing if its name is
  // unknown. Called on another thread.
  using Ping = std::function<std::optional<int>(const std::string& host)>;
  static std::optional<int> IcmpPing(const std::string& host);

  MetagamePingClient(IMetagameClient& client, MainThreadDispatcher& dispatcher,
                     PlayerPreferences& preferences, Ping ping = IcmpPing)
      : _client(client), _preferences(preferences), _ping(std::move(ping)), _mail(dispatcher) {}

  // The regions that have match servers, with a host for each.
  using Rooms = std::map<std::string, std::string>;
  static void AskForRooms(IMetagameClient& client, std::function<void(const Rooms&)> success);

  // Returns at once. The region is stored later.
  void GetRoomsForPing();

private:
  using Results = std::vector<std::pair<std::string, std::optional<int>>>;  // region and time
  void Choose(const Results& results);

  IMetagameClient& _client;
  PlayerPreferences& _preferences;
  const Ping _ping;
  // the best ping since the game has started
  int _bestPing = std::numeric_limits<int>::max();
  std::string _bestRegion;
  Lifetime _lifetime;
  Mailbox _mail;
};

}  // namespace Skelder
