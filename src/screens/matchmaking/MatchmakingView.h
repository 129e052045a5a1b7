#pragma once

#include <vector>

#include "engine/canvas/Controls.h"
#include "engine/canvas/Layout.h"
#include "screens/lobby/Character3dView.h"
#include "screens/matchmaking/MatchmakingMapView.h"
#include "ui/LocalizedText.h"
#include "ui/View.h"

namespace Skelder {

struct CharacterObject;

// "objects/ui/LandingPlayerIcon.json": a place in the lobby, at first empty.
class LandingPlayerIcon final : public BoundComponent {
public:
  void Take(const std::string& animal, bool isOwn);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<SceneObject> _empty, _taken, _own;
  Ref<Image> _animal;
};

// "objects/ui/MatchmakingView.json": the search for a match, and then the lobby with its map.
class MatchmakingView final : public CanvasView {
public:
  Signal<StickerType> OnStickerInput;
  Ref<MatchmakingMapView> Map;

  // The search, with the player's own animal.
  void ShowSearch(const CharacterObject* character);
  void ShowRejoin();

  // The landing map, for a match with this number of players.
  void Setup(int32_t players);
  void UpdatePlayerPosition(const LandingPlaces& places);
  // Starts the countdown.
  void OnRoomFound(float seconds);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  struct StickerButton {
    const char* Name;
    StickerType Type;
  };
  static constexpr StickerButton StickerButtons[]{
      {"Angry", StickerType::Angry}, {"Laugh", StickerType::Laugh}, {"Friends", StickerType::Friends}};

  void StickerClicked(StickerType type);
  void AddIcons(size_t count);
  void ShowNumberOfPlayers();
  void ShowIcon(size_t index, const LandingPlaces& places);
  Routine ShowArrivals(LandingPlaces places);
  void ShowSeconds(int32_t left);

  Ref<SceneObject> _loadingView, _landingView, _counter;
  Ref<Character3dView> _animal;
  Ref<LocalizedText> _loadingText, _searchingText;
  Ref<Text> _numPlayersText, _gameCounterText;
  Ref<Image> _time;
  Ref<LayoutGroup> _icons;
  std::vector<Ref<LandingPlayerIcon>> _playerIcons;
  std::array<Ref<Button>, std::size(StickerButtons)> _stickers;

  int32_t _players = 0;
  size_t _numPlayersOnMatch = 0;
  int32_t _longestCountdown = 1;
  bool _stickerInputEnabled = true;
  RoutineHandle _arrivals, _countdown;
};

}  // namespace Skelder
