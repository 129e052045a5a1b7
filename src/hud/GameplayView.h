#pragma once

#include <array>
#include <functional>
#include <map>

#include "characters/Hold.h"
#include "core/StickerType.h"
#include "hud/AwayTeamPlayersViewController.h"
#include "hud/ButtonView.h"
#include "hud/ControlsLook.h"
#include "hud/GameplaySpectateView.h"
#include "hud/HintLine.h"
#include "hud/Joystick.h"
#include "hud/MiniMapViewController.h"
#include "hud/TextScrollerView.h"
#include "hud/Vignette.h"
#include "match/MatchTypes.h"
#include "ui/View.h"

namespace Skelder {

class ClientMatch;

// A place for touches on the world behind the screen.
class TouchCollector final : public Component, public IPointerClick {
public:
  Signal<Vec2> OnTouched;  // pixels
  void OnPointerClick(const PointerEvent& event) override { OnTouched(event.Position); }
};

// How the music follows the match; each stage is a state of the sound engine's group "Combat".
enum class MusicCombatStage : int32_t { None, Tension, Combat_Low, Combat_High, Combat_Final, Lose, Win };
constexpr auto EnumTable(MusicCombatStage) {
  using enum MusicCombatStage;
  return EnumNames<MusicCombatStage>({{"None", None},
                                      {"Tension", Tension},
                                      {"Combat_Low", Combat_Low},
                                      {"Combat_High", Combat_High},
                                      {"Combat_Final", Combat_Final},
                                      {"Lose", Lose},
                                      {"Win", Win}});
}

// The screen of a match: what the player touches, and how the match stands. It hands on touches by its
// signals and those of its controls, and shows in each step what has changed.
class GameplayView final : public CanvasView {
public:
  struct Weapon {
    InventorySlotType Slot;
    Ref<WeaponJoystick> Joystick;  // over the button, while the weapon can be aimed
    Ref<ButtonView> Button;
  };

  Ref<SceneObject> Controls;
  Ref<FloatingJoystick> MoveJoystick;
  std::array<Weapon, 3> Weapons{
      {{WeaponSlots[0], {}, {}}, {WeaponSlots[1], {}, {}}, {WeaponSlots[2], {}, {}}}};
  Ref<ButtonView> SpecialButton, HealButton, FirstConsumableButton, SecondConsumableButton;
  Ref<SceneObject> StickerContainer, MiniMapContainer;
  Ref<Button> Close;

  Ref<Image> GameInfoBg;
  Ref<Text> PlayersAlive, PlayerKills, TrophiesDelta, MatchTime, PingText;
  Ref<TextScrollerView> KillFeed;
  Ref<HintLine> Hint;
  Ref<GameplaySpectateView> SpectateView;

  Signal<InventorySlotType> OnForceExchangeClicked;  // to take the item that the player stands on
  Signal<StickerType> OnStickerInput;
  Signal<Vec3, Vec3> OnWorldClick;  // the ray from the camera

  // How an item of a loadout looks; without it none is shown.
  std::function<EquippedItemLook(const std::string& key)> LookOfItem;

  // Before it is shown
  void Setup(ClientMatch& match);
  // The match ends. The screen may stay for a while, as it is.
  void LeaveMatch();

  // Once in each step of the match: controls, map and pointers, or who is watched.
  void Refresh();

  // Null for None.
  ButtonView* ButtonOf(InventorySlotType slot) const;
  void ShakeSlot(InventorySlotType slot);
  // Keeps an element of this screen out of sight and touch, also while the match shows it.
  Hold Conceal(SceneObject& element);

  // Counts down to the start, from that many seconds.
  void ShowLobbyText(int numberOfSeconds);
  void HideLobbyText();  // for the figures of the match
  void ShowBattleStartText(const std::string& key = "match_begins");
  // Can be told at any time whether the line is good. The first warning comes after it has been good once.
  void OnConnectionWarning(bool connection);
  void OnMusicStageChanged(MusicCombatStage stage);

  bool IsSpectating() const { return SpectateView->Visible(); }
  void EnableSpectatingMode(bool enable, bool showExitButton);
  // Takes away all that only helps to play.
  void MatchEndend();
  bool MatchHasEnded() const { return _matchHasEnded; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void ShowControls();
  void ShowMap();
  void ShowPointers();
  void ShowSpectated();
  void HearBlows();
  Routine CountDown(int seconds);

  Ref<TouchCollector> _touchCollector;
  Ref<MiniMapViewController> _miniMap;
  Ref<AwayTeamPlayersViewController> _awayTeamPlayers;
  Ref<Vignette> _damage;
  Ref<SceneObject> _lobbyText, _battleStartText, _kills, _trophies;
  Ref<Text> _lobbyNumber;
  Ref<AlphaGroup> _connectivityWarning;

  ClientMatch* _match = nullptr;
  MatchType _matchType = MatchType::None;
  Connection _mainPlayerSet, _tookDamage;
  RoutineHandle _countdown;
  std::map<const AlphaGroup*, int> _concealed;  // how often
  Tween _connectionBlinks;
  bool _isConnectionGood = false, _matchHasEnded = false;
  MusicCombatStage _currentStage = MusicCombatStage::None;
};

}  // namespace Skelder
