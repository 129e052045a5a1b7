#include <gtest/gtest.h>
#include <limits>

#include "support/PlayersMatch.h"

namespace Skelder {
namespace {

// Changes some of the messages on their way.
class Forger final : public ILink {
public:
  struct Habits {
    bool IsActive = false;
    Random Dice{1};
    int Changed = 0;
  };
  Forger(std::unique_ptr<ILink> link, Habits& habits) : _link(std::move(link)), _habits(habits) {}

  bool Poll(Event& event) override {
    if (!_link->Poll(event)) return false;
    Change(event.Data);
    return true;
  }
  void Send(PeerId peer, Channel channel, std::span<const uint8_t> data) override {
    Bytes bytes(data.begin(), data.end());
    Change(bytes);
    _link->Send(peer, channel, bytes);
  }
  void Close(PeerId peer) override { _link->Close(peer); }
  int32_t PingMilliseconds() const override { return _link->PingMilliseconds(); }

private:
  void Change(Bytes& bytes) {
    Random& dice = _habits.Dice;
    if (!_habits.IsActive || bytes.size() < 6 || dice.Next() % 8) return;
    _habits.Changed++;
    auto put = [&](auto value) {
      if (bytes.size() < sizeof(value) + 4) return;
      std::memcpy(&bytes[4 + dice.Next() % (bytes.size() - 3 - sizeof(value))], &value, sizeof(value));
    };
    float sign = dice.Next() % 2 ? 1.f : -1.f;
    switch (dice.Next() % 5) {
      case 0:
        return put(sign * std::numeric_limits<float>::max());
      case 1:
        return put(sign * 1e300);
      case 2:
        return put(sign * 9999.f);
      case 3:
        return put(static_cast<uint8_t>(dice.Next()));
      default:
        bytes[dice.Next() % bytes.size()] ^= static_cast<uint8_t>(1u << dice.Next() % 8);
    }
  }

  std::unique_ptr<ILink> _link;
  Habits& _habits;
};

// Each run is the same. Another number for the dice tries other messages, preferably with sanitizers.
TEST(BrokenMessages, TroubleNobodyButWhoGetsThem) {
  Forger::Habits forger;
  for (int lobby = 0; lobby < 10; lobby++) {
    forger.IsActive = false;
    PlayersMatch match;
    auto& owl = match.Join("owl");
    match.Between = [&](std::unique_ptr<ILink> link) {
      return std::make_unique<Forger>(std::move(link), forger);
    };
    for (int i = 0; i < 6; i++) {
      forger.IsActive = false;
      auto& fox = match.Join("fox " + std::to_string(i));
      fox.Player()->Get<Steering>()->Direction = {1, 0};
      forger.IsActive = true;
      for (int step = 0; step < 120 && fox.Client->IsConnected(); step++) match.Steps(1);
      match.Leave(fox);
    }
    EXPECT_TRUE(owl.Client->IsConnected());
  }
  EXPECT_GT(forger.Changed, 50);
}

// An attacker on the connection can also remove the referee.
TEST(BrokenMessages, AClientBearsThatTheRefereeGoesFirst) {
  PlayersMatch match;
  auto& fox = match.Join("fox");
  match.Seconds(1);
  fox.RefereeHolder->IsStarted = true;
  fox.TheWorld.Destroy(&fox.RefereeHolder->MatchReferee()->GetObject());
  match.Seconds(1);
  EXPECT_TRUE(fox.Client->IsConnected());
}

}  // namespace
}  // namespace Skelder
