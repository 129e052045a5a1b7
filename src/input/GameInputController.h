#pragma once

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

// All inputs of a player, bot or guard pass through here: carried out at once where they are made, sent to
// the server, judged and carried out there, and shown by the others who see the player. See docs/players.md.
class GameInputController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // False when the player can't do it now; nothing is sent then. What is to be validated only starts to show;
  // the rest happens here and on the server on the same tick, which the server names.
  bool AddInput(const GameInput& input, bool sendToServer, bool serverValidation = false);
  // The same for an input that repeats, as moves and aims do: the network may lose one of them.
  bool AddInputInBuffer(const GameInput& input, bool sendToServer = true);

  // Towards the nearest enemy that the player sees, or where it looks when there is none. As long as the
  // enemy's distance in ranges of the weapon, at most 1.
  Vec2 GetAutoAimDirection(InventorySlotType slot) const;
  // Aims and shoots by itself, as a tap on the weapon's button does, and bots do. Returns where to.
  Vec2 AddAutoAimInput(InventorySlotType slot);

  // The owner hears for which slot the server has refused a shot or a heal, and why.
  Signal<InventorySlotType, const std::string&> OnSlotError;

protected:
  void FixedUpdateLoop() override;

private:
  // Which step a packet comes from: each tells it, so this takes no room of its own.
  struct SentAt {
    Skelder::Tick At;
    void WriteTo(ByteWriter&) const {}
    void ReadFrom(ByteReader& reader) { At = reader.Now; }
  };
  struct Repeated {
    InputDataStruct Input;
    int SendsLeft;
  };
  struct Aim {
    InputDataStruct Input;
    AimGameInput Look;
    Skelder::Tick At;
  };
  struct Unanswered {
    InputDataStruct Input;
    Skelder::Tick At;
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
  void OnCmdInputs(const std::vector<InputDataStruct>& inputs, Skelder::Tick sent);
  void OnCmdInputReliable(const InputDataStruct& data, Skelder::Tick sent);
  void OnCmdInputForValidation(const InputDataStruct& data, int16_t id, Skelder::Tick sent);
  void OnCmdStartMatchNow();
  void TakeFromClient(const InputDataStruct& data, std::optional<int16_t> id = {});
  bool ProcessServerInput(const GameInput& input, std::optional<int16_t> id);
  void Broadcast(const GameInput& input, Skelder::Tick executionTick);
  void BroadcastAim();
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
  // Owner
  std::vector<Repeated> _inputsBuffer;
  int16_t _inputsCount = 0;
  std::map<int16_t, Unanswered> _inputForValidation;
  // Server
  FairMoves _fairMoves;
  Skelder::Tick _nextStickerAt, _ordersTakenUntil;
  std::optional<Aim> _aim, _shownAim;  // the newest, and the one that the others have heard of
  // Server and other clients: when the last input was sent that ends an aim. An aim from before it has been
  // overtaken, and would never end.
  Skelder::Tick _lastOrderAt;
  Skelder::Tick _lastValidated;  // server: when the latest validated input is due

public:
  // A cheat, obeyed only where they are switched on.
  Command<> CmdStartMatchNow{this, "CmdStartMatchNow", &GameInputController::OnCmdStartMatchNow};
};

}  // namespace Skelder
