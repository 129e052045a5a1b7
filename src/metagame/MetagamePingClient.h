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

// Finds the region whose host answers fastest and remembers it.
class MetagamePingClient {
public:
  // Milliseconds to the host and back, negative when it is silent; none when nobody knows its name. Called
  // beside the main thread.
  using Ping = std::function<std::optional<int>(const std::string& host)>;
  static std::optional<int> IcmpPing(const std::string& host);

  MetagamePingClient(IMetagameClient& client, MainThreadDispatcher& dispatcher,
                     PlayerPreferences& preferences, Ping ping = IcmpPing)
      : _client(client), _preferences(preferences), _ping(std::move(ping)), _mail(dispatcher) {}

  // The regions that have match servers, each with a host to measure.
  using Rooms = std::map<std::string, std::string>;
  static void AskForRooms(IMetagameClient& client, std::function<void(const Rooms&)> success);

  // Returns at once; the region is stored later.
  void GetRoomsForPing();

private:
  using Results = std::vector<std::pair<std::string, std::optional<int>>>;  // region, time
  void Choose(const Results& results);

  IMetagameClient& _client;
  PlayerPreferences& _preferences;
  const Ping _ping;
  // The best of all passes of the run.
  int _bestPing = std::numeric_limits<int>::max();
  std::string _bestRegion;
  Lifetime _lifetime;
  Mailbox _mail;
};

}  // namespace Skelder
