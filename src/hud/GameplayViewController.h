#pragma once

#include "hud/GameplayView.h"
#include "match/client/ClientMatch.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// The screen of one match. It hands on what the player does, and shows what the inventory and the referee
// tell.
class GameplayViewController final : public SceneViewControllerImplementation<GameplayView>,
                                     public IMatchRefereeObserver {
public:
  GameplayViewController(TemplateLibrary& templates, SceneWireframe& wireframe, ClientMatch& match);
  ~GameplayViewController() override { LeaveMatch(); }

  GameplayView& GetView() const { return *_view; }
  // The player wants to go.
  Signal<> OnLeave;
  // Before the match ends; the screen may stay for a while.
  void LeaveMatch();

  void OnMatchEnded(const MatchEndedStruct& result, bool isServer) override;
  void OnMatchFinished(const MatchFinishedStruct& winner) override;
  void OnSomeoneDies(const SomeoneDiesStruct& death) override;
  void OnSomeoneDiesDetailed(const SomeoneDiesDetailedStruct& death) override;
  void OnReceiveInitialData(const MatchInitialStruct& data) override {
    ShowTrophies(data.initialTrophiesDelta);
  }
  void OnLocalPlayerGround() override { _isDown = true; }
  void OnLocalPlayerRevive() override { _isDown = false; }

protected:
  void Present() override {}
  void Dismiss() override {}
  void OnBackPressed() override { OnLeave(); }

private:
  using Slot = InventorySlotType;

  void ConnectControls();
  // Each step of the match
  void Step();
  void ShowStanding();
  int PlayersAlive(const MatchReferee& referee);
  void AimWeapon(const GameplayView::Weapon& weapon);

  // What the controls do
  void ReleaseWeapon(Slot slot, Vec2 direction, bool isCanceled);
  void TapWeapon(Slot slot);
  void StopAiming(Slot slot, Vec2 direction, bool isCanceled);
  void PressSpecial();
  void StartMoving();
  void UsePotion();
  void UseConsumable(Slot slot);
  void Refuse(Slot slot, const std::string& message = "");
  Vec2 PointWithMouse(Slot slot) const;

  std::string Text(const std::string& key, const std::vector<std::string>& args = {}) const;
  void ShowTrophies(int delta);
  void TellDeath(const std::string& attacker, const std::string& dead, int teamsAlive);

  SceneWireframe& _wireframe;
  ClientMatch* _match;  // none once it has been left
  MainPlayerHolder* _player;
  Connection _refusals;
  int _kills = 0;
  std::optional<int> _guards;  // still alive
  bool _isDown = false, _isDecided = false;
  MatchState _shownState = MatchState::PreLobby;
  std::string _results;  // the player's own, once known
};

}  // namespace Skelder
