#pragma once

#include <string>
#include <vector>

#include "core/AppearanceConfig.h"
#include "engine/CodeNeeds.h"
#include "engine/Routine.h"
#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "engine/canvas/Pointer.h"
#include "match/LandingController.h"

namespace Skelder {

// The places of all players in the lobby, as the LandingController sends them.
struct LandingPlaces {
  struct Player {
    std::string Picture;
    Vec2 Position;  // in arena units
  };
  std::vector<Player> Players;
  uint8_t Own = 0;    // index of the local player
  uint64_t Team = 0;  // a bit for each index in its team
  bool IsInTeam(size_t index) const { return index == Own || (Team >> index % 64 & 1); }
};

// Shows where a player will land.
class LandingMarker final : public BoundComponent {
public:
  struct Look {
    float Size = 0;
    Skelder::Color Frame, Back, BackBottom;
    Ref<SceneObject> Extra;  // an element that only these players have
    static constexpr auto Fields =
        FieldList(Field("Size", &Look::Size), Field("Frame", &Look::Frame), Field("Back", &Look::Back),
                  Field("BackBottom", &Look::BackBottom), Field("Extra", &Look::Extra));
  };
  // Its index can later belong to another player.
  void Show(const LandingPlaces& places, size_t index);
  // `moved` is called in each frame until it arrives.
  void MoveTo(Vec2 position, std::function<void()> moved);

protected:
  void Bind(Elements& elements) override;

private:
  Look _own, _teamMate, _other;
  Ref<Image> _back, _charImage;
  Tween _movement;

public:
  static constexpr auto Fields =
      FieldList(Field("Own", &LandingMarker::_own), Field("TeamMate", &LandingMarker::_teamMate),
                Field("Other", &LandingMarker::_other));
};

// The map of the arena, on which players choose where to land.
class MatchmakingMapView final : public BoundComponent, public IPointerClick, public IFrameObserver {
public:
  Signal<Vec3> OnSetPlayerPosition;  // in arena units

  void Setup(const LandingController& landing) { _landing = &landing; }
  void SetPlayerPosition(const LandingPlaces& places);
  void ShowStickers(const std::vector<LandingStickerData>& stickers, const StickersConfigObject& config);
  // The path of the local player to its landing point, in arena units.
  void DrawPath(std::vector<Vec2> points);

  void OnPointerClick(const PointerEvent& event) override;
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;

private:
  Vec2 OnMap(Vec2 position) const;
  LandingMarker* Marker(size_t index) const;
  void AddMarker(size_t index);
  void RaiseOwnMarker();
  Routine AddOthers(std::vector<size_t> indices);
  Routine DrawDots(std::vector<Vec2> points);
  // Creates a `T` from its template, on the map.
  template <ConstantText Name, class T>
  T& Place(Vec2 position);
  void PlaceFlag(Vec2 position);
  void RemoveDots();
  void EatPath();

  LandingPlaces _places;
  std::vector<Ref<LandingMarker>> _markers;  // by the index of the player
  std::vector<Ref<SceneObject>> _drawPath;
  Ref<SceneObject> _destination;
  RoutineHandle _arrivals, _drawing;

  Ref<RectTransform> _miniMapContainer, _uniqueWeapon;
  Ref<Surround> _danger;
  Ref<Image> _safeCircle;
  Ref<const LandingController> _landing;
};

}  // namespace Skelder
