#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "characters/MovementRules.h"
#include "engine/Signal.h"
#include "input/GameInput.h"
#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/inventory/InventorySlotType.h"

namespace Skelder {

// All inputs of a player, bot or guard pass through here. The client that makes an input shows its effect at
// once and sends it to the server. The server checks it, carries it out and passes it on to the clients that
// see the player. See docs/players.md.
class GameInputController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Returns false, and sends nothing, if the player can't do this now. With `serverValidation`, the client
  // only starts to show the input. Its effect happens on client and server on the same tick, which the server
  // chooses.
  bool AddInput(const GameInput& input, bool sendToServer, bool serverValidation = false);
  // For inputs that are repeated all the time, such as moves and aims. Single ones may get lost on the way.
  bool AddInputInBuffer(const GameInput& input, bool sendToServer = true);

  // Returns the direction to the nearest enemy in sight, or the player's own direction if there is none. Its
  // length is the enemy's distance divided by the weapon's range, at most 1.
  Vec2 GetAutoAimDirection(InventorySlotType slot) const;
  // Aims and shoots automatically, as when a player taps a weapon's button. Bots use it too. Returns the
  // direction.
  Vec2 AddAutoAimInput(InventorySlotType slot);

  // Raised on the player's own client if the server has refused a shot or a potion: the slot and the reason.
  Signal<InventorySlotType, const std::string&> OnSlotError;

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  // The step on which a packet was sent. Each packet tells it anyway, so this needs no extra bytes.
  struct SentAt {
    Skelder::Tick At;
    void WriteTo(ByteWriter&) const {}
    void ReadFrom(ByteReader& reader) { At = reader.Now; }
  };
  struct Repeated {
    InputDataStruct Input;
    int SendsLeft;
  };
  struct ShownAim {
    AimGameInput Look;
    Skelder::Tick At;
  };
  struct Unanswered {
    InputDataStruct Input;
    Skelder::Tick At;
  };
  struct Waiting {
    Skelder::Tick Sent;
    std::function<void()> Take;
  };

  // Making inputs
  bool ProcessInput(const GameInput& input, InputPhases phases);
  bool PreValidate(GameInputSystem& system, InputType type, NetworkErrorType& error);
  void LogRefusal(InputType type, const std::string& reason);
  void LogAccepted(const GameInput& input, const GameInputSystem& system) const;
  void Send(const GameInput& input, bool serverValidation);
  void Repeat(InputDataStruct data);
  void SendInputsBuffer();
  void Queue(const InputDataStruct& data, InputPhases phases, Skelder::Tick executionTick);

  // Server
  bool MustWait(Skelder::Tick sent) const;
  void Wait(Skelder::Tick sent, std::function<void()> take);
  void TakeWaiting();
  void OnCmdInputs(const std::vector<InputDataStruct>& inputs, Skelder::Tick sent);
  void OnCmdInputReliable(const InputDataStruct& data, Skelder::Tick sent);
  void OnCmdInputForValidation(const InputDataStruct& data, int16_t id, Skelder::Tick sent);
  void OnCmdStartMatchNow();
  void TakeFromClient(const InputDataStruct& data, std::optional<int16_t> id = {});
  bool ProcessServerInput(const GameInput& input, std::optional<int16_t> id);
  void Broadcast(const GameInput& input, Skelder::Tick executionTick);
  void BroadcastAim(const AimGameInput& aim);
  template <class Call>
  void ForOtherObservers(Call&& call);

  // Clients
  void OnInputValidated(int16_t id, Skelder::Tick executionTick);
  void OnError(const InputDataStruct& data, NetworkErrorType error);
  void OnBroadcast(const InputDataStruct& aim, SentAt sent);
  void OnBroadcastSchedule(const InputDataStruct& data, Skelder::Tick executionTick, SentAt sent);

  Command<std::vector<InputDataStruct>, Skelder::Tick> CmdInputs{
      this, "CmdInputs", &GameInputController::OnCmdInputs, Channel::Unreliable};
  Command<InputDataStruct, Skelder::Tick> CmdInputReliable{this, "CmdInputReliable",
                                                           &GameInputController::OnCmdInputReliable};
  Command<InputDataStruct, int16_t, Skelder::Tick> CmdInputForValidationReliable{
      this, "CmdInputForValidationReliable", &GameInputController::OnCmdInputForValidation};
  Rpc<int16_t, Skelder::Tick> RpcInputValidated{this, "RpcInputValidated",
                                                &GameInputController::OnInputValidated};
  TargetRpc<InputDataStruct, NetworkErrorType> TargetError{this, "TargetError",
                                                           &GameInputController::OnError};
  TargetRpc<InputDataStruct, SentAt> TargetBroadcast{this, "TargetBroadcast",
                                                     &GameInputController::OnBroadcast, Channel::Unreliable};
  TargetRpc<InputDataStruct, Skelder::Tick, SentAt> TargetBroadcastSchedule{
      this, "TargetBroadcastSchedule", &GameInputController::OnBroadcastSchedule};

  int32_t _updateInputCounter = 0;
  std::string _loggedRefusal;
  Skelder::Tick _refusalLoggedAt;
  // The player's own client
  std::vector<Repeated> _inputsBuffer;
  int16_t _inputsCount = 0;
  std::map<int16_t, Unanswered> _inputForValidation;
  // Server
  std::deque<Waiting> _waiting;
  FairMoves _fairMoves;
  Skelder::Tick _nextStickerAt, _ordersTakenUntil;
  std::optional<ShownAim> _shownAim;  // the aim that the other clients know
  // Server and other clients: when the last input was sent that ends an aim. An older aim that arrives later
  // is ignored, because nothing would end it.
  Skelder::Tick _lastOrderAt;
  Skelder::Tick _lastValidated;  // server only: the tick for which the latest validated input is planned

public:
  // The server ignores this command unless cheats are allowed.
  Command<> CmdStartMatchNow{this, "CmdStartMatchNow", &GameInputController::OnCmdStartMatchNow};
};

}  // namespace Skelder
