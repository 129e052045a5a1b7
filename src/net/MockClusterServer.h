#pragma once

#include <map>

#include "net/ClusterServer.h"

namespace Skelder {

// The player of a match inside the client, as the device knows it.
struct LocalPlayer {
  std::string Name = "Player";
  std::string Id;  // public id
  int32_t Trophies = 1635;
  std::string Character;
  int32_t CharacterLevel = 7;
  struct Item {
    std::string Key;
    int32_t Level = 1;
  };
  std::vector<Item> Items;  // the character's loadout
};

// Takes the place of the backend in a match inside the client.
class MockClusterServer final : public IClusterServerInterface {
public:
  explicit MockClusterServer(const LocalPlayer& player);

  void AddServer(const std::string&) override {}
  void RemoveServer(const std::string&) override {}
  void SetReady(std::function<void()> ready) override {
    if (ready) ready();
  }
  Answer<ClusterReply> RPC(const Route& route, std::string request, uint64_t callId = 0) override;

private:
  std::map<std::string, std::string> _mockResponses;  // encoded messages by route
};

}  // namespace Skelder
