#pragma once

#include <cstdint>
#include <string>

#include "core/GameCore.h"
#include "engine/net/NetworkIdentity.h"

namespace Skelder {

// The reasons for a refusal that a player is shown.
enum class NetworkErrorType : int16_t {
  None,
  HealWithFullLife,
  NotConsumableSlot,
  NoConsumableInSlot,
  GameObjectNull,
};

// Which parts of an input run in this process.
struct InputPhases {
  bool Logic = false;      // the effect: on the server, and as a prediction on the client that made the input
  bool PreNotify = false;  // what the player's own screen shows at once
  bool PosNotify = false;  // what all screens show

  static constexpr InputPhases All() { return {true, true, true}; }
};

// Carries out one input of one player in this process. GameInputProcessor checks the input when it arrives
// (PreValidate) and when it is due (Validate), and then runs it.
class GameInputSystem {
public:
  explicit GameInputSystem(SceneObject& player)
      : PlayerNetId(player.Get<NetworkIdentity>()->Id()), _player(&player) {}
  virtual ~GameInputSystem() = default;

  const NetId PlayerNetId;
  InputPhases Phases;
  // The tick on which the input runs. Without it, the input runs at once.
  Tick ExecutionTick;

  // If true, only one input of this kind runs for a player on each tick.
  virtual bool UniqueByTick() const { return false; }
  virtual bool PreValidate(NetworkErrorType&) { return true; }
  // Called when the input is added to those that wait.
  virtual void PreExecute() {}
  virtual bool Validate(NetworkErrorType& error);
  // The reason of a refusal, for the log.
  const std::string& Refusal() const { return _refusal; }
  void Execute();

protected:
  virtual void ExecuteLogic() {}
  virtual void ExecutePreNotify() {}
  virtual void ExecutePosNotify() {}

  // PreValidate and Validate refuse an input with `return Refuse("the player is dead");`. If the player
  // should see the reason, they also set the error.
  bool Refuse(std::string reason) {
    _refusal = std::move(reason);
    return false;
  }

  SceneObject& Player() const { return *_player; }
  template <class T>
  T* Get() const {
    return _player->Get<T>();
  }
  GameCore& Core() const { return GameCore::Of(_player->GetWorld()); }

private:
  Ref<SceneObject> _player;
  std::string _refusal;
};

template <class Input>
class GameInputSystemFor : public GameInputSystem {
public:
  GameInputSystemFor(SceneObject& player, const Input& input) : GameInputSystem(player), _input(input) {}

protected:
  const Input _input;
};

// Stands for an input that can't be carried out.
class GameNullInputSystem final : public GameInputSystem {
public:
  using GameInputSystem::GameInputSystem;
  bool PreValidate(NetworkErrorType&) override { return Refuse("no skill of the player uses it"); }
};

}  // namespace Skelder
