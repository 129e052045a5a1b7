#pragma once

#include <cstdint>
#include <string>

#include "core/GameCore.h"
#include "engine/net/NetworkIdentity.h"

namespace Skelder {

// Why an input was refused, as far as the player is told.
enum class NetworkErrorType : int16_t {
  None,
  HealWithFullLife,
  NotConsumableSlot,
  NoConsumableInSlot,
  GameObjectNull,
};

// The parts of an input that happen in this process.
struct InputPhases {
  bool Logic = false;      // the effect: on the server, and predicted by who made the input
  bool PreNotify = false;  // what that player's own screen shows at once
  bool PosNotify = false;  // what every screen shows

  static constexpr InputPhases All() { return {true, true, true}; }
};

// Carries out one input of one player in one process. It is judged when the input comes (PreValidate) and
// again when it is due (Validate), and only then acts; GameInputProcessor sees to that.
class GameInputSystem {
public:
  explicit GameInputSystem(SceneObject& player)
      : PlayerNetId(player.Get<NetworkIdentity>()->Id()), _player(&player) {}
  virtual ~GameInputSystem() = default;

  const NetId PlayerNetId;
  InputPhases Phases;
  // From when on it is due; at once unless something sets it.
  Tick ExecutionTick;

  // Two of its kind don't run for one player on one tick.
  virtual bool UniqueByTick() const { return false; }
  virtual bool PreValidate(NetworkErrorType&) { return true; }
  // Runs when it joins those that wait.
  virtual void PreExecute() {}
  virtual bool Validate(NetworkErrorType& error);
  // Why it was refused, for the developers' log.
  const std::string& Refusal() const { return _refusal; }
  void Execute();

protected:
  virtual void ExecuteLogic() {}
  virtual void ExecutePreNotify() {}
  virtual void ExecutePosNotify() {}

  // PreValidate and Validate refuse an input with `return Refuse("the player is dead");`. Where the game
  // tells the player why, they set the error too.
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

// For an input that nothing carries out.
class GameNullInputSystem final : public GameInputSystem {
public:
  using GameInputSystem::GameInputSystem;
  bool PreValidate(NetworkErrorType&) override { return Refuse("no system carries it out"); }
};

}  // namespace Skelder
