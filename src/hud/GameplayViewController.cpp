#include "hud/GameplayViewController.h"

#include "bots/setup/BotMarkers.h"
#include "core/GameBehaviour.h"
#include "core/GameConfig.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/view/Camera.h"
#include "hud/KeyControls.h"
#include "match/GameObjectFactory.h"
#include "net/NetworkStatusManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

// Calls the screen in each step of the match.
class MatchSteps final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  std::function<void()> Step;
  void FixedUpdateLoop() override { Step(); }
};

std::string MinutesAndSeconds(int seconds) {
  const std::string rest = std::to_string(seconds % 60);
  return std::to_string(seconds / 60) + (rest.size() < 2 ? ":0" : ":") + rest;
}

constexpr int TicksInSecond = 60;

}  // namespace

GameplayViewController::GameplayViewController(TemplateLibrary& templates, SceneWireframe& wireframe,
                                               ClientMatch& match)
    : ViewControllerOf({&templates, "ui/GameplayView"}),
      _wireframe(wireframe),
      _match(&match),
      _player(&match.MainPlayer) {
  ConnectControls();
  _view->Setup(match);
  SceneObject& screen = _view->GetObject();
  screen.Add<KeyControls>().Aim = [this](Slot slot) { return PointWithMouse(slot); };
  screen.Add<MatchSteps>().Step = [this] { Step(); };
  match.RefereeHolder->AddObserver(*this);
}

void GameplayViewController::LeaveMatch() {
  if (!_match) return;
  _match->RefereeHolder->RemoveObserver(*this);
  _match = nullptr;
  _refusals = {};
  if (_view) _view->LeaveMatch();
}

void GameplayViewController::ConnectControls() {
  GameplayView& view = *_view;
  for (const GameplayView::Weapon& weapon : view.Weapons) {
    const Slot slot = weapon.Slot;
    weapon.Joystick->OnDragRelease.ConnectForever(
        [this, slot](Vec2 direction, bool isCanceled) { ReleaseWeapon(slot, direction, isCanceled); });
    weapon.Joystick->OnClick.ConnectForever([this, slot] { TapWeapon(slot); });
    weapon.Button->OnClicked.ConnectForever([this, slot] {
      const auto& inventory = _player->InventoryHolder;
      if (!inventory.HasSkillInSlot(slot)) return Refuse(slot, "No weapon available!");
      if (!inventory.CanUseSkillInSlot(slot)) Refuse(slot);
    });
  }
  view.MoveJoystick->OnPointerDownCallback.ConnectForever([this] { StartMoving(); });
  view.SpecialButton->OnDown.ConnectForever([this] { PressSpecial(); });
  view.SpecialButton->OnChargedPress.ConnectForever([this](float seconds) {
    if (_player->InventoryHolder.CanUseSkillInSlot(Slot::Special))
      _player->InputHolder.SpecialInputUp(_view->MoveJoystick->Direction(), seconds);
  });
  view.HealButton->OnClicked.ConnectForever([this] { UsePotion(); });
  view.FirstConsumableButton->OnClicked.ConnectForever([this] { UseConsumable(Slot::FirstConsumable); });
  view.SecondConsumableButton->OnClicked.ConnectForever([this] { UseConsumable(Slot::SecondConsumable); });
  view.OnForceExchangeClicked.ConnectForever(
      [this](Slot slot) { _player->InventoryHolder.ForceInventoryExchange(slot); });
  view.OnStickerInput.ConnectForever(
      [this](StickerType sticker) { _player->InputHolder.StickerInput(sticker); });
  view.OnWorldClick.ConnectForever(
      [this](Vec3 from, Vec3 direction) { _player->TeamInputHolder.WorldRayInput(from, direction); });
  view.SpectateView->OnExit.ConnectForever([this] { OnLeave(); });
  view.SpectateView->OnChangePlayer.ConnectForever(
      [this](bool previous) { _match->Spawner.Spectator.ChangePlayer(previous); });
  view.Close->OnClick.ConnectForever([this] { OnLeave(); });
  _refusals =
      _player->InputHolder.OnSlotError.Connect([this](Slot slot, const std::string&) { Refuse(slot); });
}

// How the match stands

void GameplayViewController::Step() {
  if (!_match || !_view) return;
  ShowStanding();
  const bool isPlaying = _player->IsLocal() && !_isDown && !_isDecided;
  if (!_isDecided && _view->IsSpectating() == isPlaying) _view->EnableSpectatingMode(!isPlaying, !_isDown);
  _view->Refresh();
  if (!isPlaying) return;
  if (_view->MoveJoystick->IsDragging())
    _player->InputHolder.MoveInput(_view->MoveJoystick->DirectionNormalized());
  for (const GameplayView::Weapon& weapon : _view->Weapons) AimWeapon(weapon);
}

// The guards have to be beaten too; as a team they count once.
int GameplayViewController::PlayersAlive(const MatchReferee& referee) {
  const int teams = static_cast<int>(referee.TeamManager.GetAliveTeamsCount());
  if (!HasStarted(referee.State())) return teams;
  if (!_guards) {
    // Until the first death tells, as many as the arena has places for.
    auto& places = GameCore::Of(_view->GetWorld())
                       .Match.GameObjectFactory->Create<BotLandingPointsController>("GuardLandingPoints");
    _guards = places.LandingPointsQuantity();
    _view->GetWorld().Destroy(&places.GetObject());
  }
  const MatchType type = _match->RefereeHolder->MatchType();
  const bool isTeamMatch = type == MatchType::MultiplayerTeam || type == MatchType::LocalTeam;
  return teams + (isTeamMatch ? std::min(1, *_guards) : *_guards);
}

void GameplayViewController::ShowStanding() {
  const MatchReferee* referee = _match->Referee();
  if (!referee) return;
  _view->PlayersAlive->Value = std::to_string(PlayersAlive(*referee));
  _view->PlayerKills->Value = std::to_string(_kills);
  _view->OnConnectionWarning(_isDecided ||
                             !GameCore::Of(_view->GetWorld()).NetworkStatusManager->HasNetworkProblem());
  const MatchState state = referee->State();
  if (std::exchange(_shownState, state) != state) {
    if (state == MatchState::Lobby)
      _view->ShowLobbyText(std::max(0, referee->TicksToStartMatch().Count) / TicksInSecond);
    if (state == MatchState::Running) {
      _view->HideLobbyText();
      _view->ShowBattleStartText();
    }
  }
  if (!HasStarted(state)) return;
  if (!_isDecided)
    _view->MatchTime->Value =
        MinutesAndSeconds(std::max(0, referee->TicksSinceMatchStarted().Count) / TicksInSecond);
}

void GameplayViewController::TellDeath(const std::string& attacker, const std::string& dead, int teamsAlive) {
  const bool hasKiller = !attacker.empty() && attacker != "RedZone";
  _view->KillFeed->AddTextToScroll(Text("match_kill", {hasKiller ? attacker : Text("Poison Mist"), dead}));
  static const std::map<int, std::string> notices = {{2, "DeathMatch!"},
                                                     {5, "Only FIVE players alive!"},
                                                     {10, "Only TEN players alive!"},
                                                     {25, "Only half of the players alive!"}};
  if (auto notice = notices.find(teamsAlive); notice != notices.end())
    _view->KillFeed->AddTextToScroll(Text(notice->second));
}

void GameplayViewController::ShowTrophies(int delta) {
  _view->TrophiesDelta->Value = (delta > 0 ? "+" : "") + std::to_string(delta);
}

void GameplayViewController::OnSomeoneDies(const SomeoneDiesStruct& death) {
  _guards = death.GuardsCount;
  ShowTrophies(death.TrophiesDelta);
  TellDeath(death.AttackerName, death.DeadName, death.TeamsCount);
}

void GameplayViewController::OnSomeoneDiesDetailed(const SomeoneDiesDetailedStruct& death) {
  _guards = death.GuardsCount;
  // Who has died watches on, and hears of it once more as all others do.
  if (death.PlayerDied || !_player->Behaviour()) return;
  _view->PlayerKills->Value = std::to_string(++_kills);
  TellDeath(_player->Behaviour()->PlayerProfile().Name, death.OtherName, death.TeamsCount);
}

void GameplayViewController::OnMatchEnded(const MatchEndedStruct& result, bool isServer) {
  if (isServer) return;
  _results =
      Text("match_result", {std::to_string(result.Kills), MinutesAndSeconds(result.TimeSurvivedInSeconds)}) +
      "\n" + Text("match_rewards", {std::to_string(result.TrophiesDelta), std::to_string(result.Gold)});
  _view->ResultText->Value = _results;
  if (_isDecided) return;
  _view->EnableSpectatingMode(true, true);  // who was only down until now can leave
  constexpr double toRead = 6;
  _view->ResultTitle->Value = Text("match_place", {std::to_string(result.RankPosition)});
  _view->Result->SetActive(true);
  DelayedCall(_view->GetObject(), toRead, [this] {
    if (!_isDecided) _view->Result->SetActive(false);
  });
}

void GameplayViewController::OnMatchFinished(const MatchFinishedStruct& winner) {
  _isDecided = true;
  _view->MatchEndend();
  _view->ResultTitle->Value = winner.WinnerCharacterKey.starts_with("guard")
                                  ? Text("match_guards_won")
                                  : Text("match_winner", {winner.WinnerName});
  _view->ResultText->Value = _results;
  _view->Result->SetActive(true);
}

// What the controls do

void GameplayViewController::AimWeapon(const GameplayView::Weapon& weapon) {
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  GameInputHolder& inputs = _player->InputHolder;
  const Slot slot = weapon.Slot;
  WeaponJoystick& stick = *weapon.Joystick;
  const bool canAim = inventory.HasSkillInSlot(slot) && inventory.CanAimSkillInSlot(slot);
  if (!canAim && stick.IsDragging()) inputs.AddStopAimingInput();
  if (stick.GetObject().IsActive() != canAim) stick.GetObject().SetActive(canAim);
  if (!stick.IsDragging()) return;
  const bool canUse = inventory.CanUseSkillInSlot(slot);
  if (inventory.IsAimShootSkill(slot)) {
    inputs.AddAimShootInput(stick.Direction(), slot, stick.IsCancelling());
  } else if (inventory.IsDynamicAimSkill(slot)) {
    if (canUse) inputs.AddDynamicAimInput(stick.Direction(), slot, stick.IsCancelling());
  } else {
    inputs.AimInput(stick.Direction(), slot, stick.IsCancelling(), canUse);
  }
}

void GameplayViewController::StopAiming(Slot slot, Vec2 direction, bool isCanceled) {
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  if (inventory.IsAimShootSkill(slot)) {
    _player->InputHolder.AddStopAimShootInput(slot, direction, isCanceled);
  } else if (inventory.IsDynamicAimSkill(slot)) {
    _player->InputHolder.AddStopAimDynamicInput(slot, isCanceled);
  } else {
    _player->InputHolder.AddStopAimingInput();
  }
}

void GameplayViewController::ReleaseWeapon(Slot slot, Vec2 direction, bool isCanceled) {
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  if (!isCanceled && !inventory.CanUseSkillInSlot(slot))
    return _player->InputHolder.BufferInput(inventory.RemainingTimeToUseSkill(slot) + Ticks(1), direction,
                                            slot, false);
  StopAiming(slot, direction, isCanceled);
  // A machine gun has shot all the while.
  if (!isCanceled && !inventory.IsAimShootSkill(slot))
    _player->InputHolder.ShootInput(direction, slot, false);
}

void GameplayViewController::TapWeapon(Slot slot) {
  constexpr Ticks toAim(12);
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  if (inventory.CanUseSkillInSlot(slot)) return _player->InputHolder.AutoAimInput(slot);
  if (const GameInputController* inputs = _player->InputHolder.Behaviour())
    _player->InputHolder.BufferInput(inventory.RemainingTimeToUseSkill(slot) + toAim,
                                     inputs->GetAutoAimDirection(slot), slot, false);
}

void GameplayViewController::PressSpecial() {
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  if (!inventory.Behaviour() || inventory.Behaviour()->IsInventoryInBufferMode())
    return Refuse(Slot::Special);
  if (inventory.CanUseSkillInSlot(Slot::Special))
    return _player->InputHolder.SpecialInputDown(_view->MoveJoystick->Direction());
  if (inventory.CanCancelSkillInSlot(Slot::Special)) return _player->InputHolder.SpecialCanceled();
  Refuse(Slot::Special);
}

void GameplayViewController::StartMoving() {
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  if (!inventory.CanUseSkillInSlot(Slot::Special) &&
      inventory.CanCancelSkillInSlotByStartMoving(Slot::Special))
    _player->InputHolder.SpecialCanceled();
}

void GameplayViewController::UsePotion() {
  const GameInventoryHolder& inventory = _player->InventoryHolder;
  if (!inventory.HasSkillInSlot(Slot::FirstPotion) && !inventory.HasSkillInSlot(Slot::SecondPotion))
    return Refuse(Slot::FirstPotion, "No potion");
  _player->InputHolder.UsePotionInput();
}

void GameplayViewController::UseConsumable(Slot slot) {
  if (!_player->InventoryHolder.HasSkillInSlot(slot)) return Refuse(slot, "No consumable available");
  _player->InputHolder.UseConsumableInput(slot);
}

void GameplayViewController::Refuse(Slot slot, const std::string& message) {
  if (_view) _view->ShakeSlot(slot);
  if (!message.empty()) _wireframe.ShowMessage(Text(message));
}

Vec2 GameplayViewController::PointWithMouse(Slot slot) const {
  constexpr float onThePlayer = 1;
  const World& world = _view->GetWorld();
  const auto eyes = world.FindByTag("MainCamera");
  const SkillProfile* skill = _match ? _player->InventoryHolder.GetSkillProfileInSlot(slot) : nullptr;
  if (eyes.empty() || !skill) return {};
  const WorldRay ray =
      eyes[0]->Get<Camera>()->ScreenToRay(world.Service<CanvasSystem>().Window().Input().MousePosition);
  if (ray.Direction.y >= 0) return {};
  const Vec3 ground = ray.Origin + ray.Direction * (-ray.Origin.y / ray.Direction.y);
  const Vec2 way = ToVector2(ground - _player->Behaviour()->GetObject().Position());
  if (way.Length() < onThePlayer) return {};
  return Limited(way / std::max(1.f, skill->Get<NetworkDataType::Range, float>()), 1);
}

std::string GameplayViewController::Text(const std::string& key, const std::vector<std::string>& args) const {
  return Localized(_view->GetWorld(), key, args);
}

}  // namespace Skelder
