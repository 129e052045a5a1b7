#pragma once

#include <deque>

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "input/GameInputs.h"
#include "support/TestMatch.h"

namespace Skelder {

// Lets a test walk a player: moves at once on its client, which sends them every third tick; the server runs
// one a tick.
class Steering final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  Vec2 Direction;

protected:
  void FixedUpdateLoop() override {
    if (IsServer()) {
      if (_queue.empty()) return;
      Get<MovementController>()->Move(_queue.front());
      _queue.pop_front();
      return;
    }
    if (!IsLocalPlayer()) return;
    if (Direction != Vec2{}) {
      MoveGameInput input(Direction, Tick());
      Get<MovementController>()->Move(input);
      _moves.push_back(input);
    }
    if (++_count % 3 == 0 && !_moves.empty()) {
      std::vector<uint8_t> bytes;
      for (auto& move : _moves) {
        ByteWriter writer;
        move.Serialize(writer);
        bytes.insert(bytes.end(), writer.Data().begin(), writer.Data().end());
      }
      CmdMoves(bytes);
      _moves.clear();
    }
  }

private:
  void OnMoves(const Bytes& bytes) {
    ByteReader reader(bytes, Tick());
    while (!reader.AtEnd()) {
      MoveGameInput input;
      input.Deserialize(reader);
      _queue.push_back(input);
    }
  }
  Command<Bytes> CmdMoves{this, "CmdMoves", &Steering::OnMoves};
  std::vector<MoveGameInput> _moves;
  std::deque<MoveGameInput> _queue;
  int _count = 0;
};

// What every player has in the game.
void AddPlayerParts(SceneObject& player);
// A match whose players have it, and are shown to each other.
struct PlayersMatch : TestMatch {
  explicit PlayersMatch(Kind kind = Kind::OnServer, double delaySeconds = 0);
};

}  // namespace Skelder
