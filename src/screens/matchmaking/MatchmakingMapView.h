#pragma once

#include <string>
#include <vector>

#include "core/AppearanceConfig.h"
#include "engine/Routine.h"
#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "engine/canvas/Pointer.h"
#include "match/LandingController.h"

namespace Skelder {

// Everybody's place in the lobby, as the landing controller tells it.
struct LandingPlaces {
  struct Player {
    std::string Picture;
    Vec2 Position;  // in the arena
  };
  std::vector<Player> Players;
  uint8_t Own = 0;    // its index
  uint64_t Team = 0;  // a bit for each index
  bool IsInTeam(size_t index) const { return index == Own || (Team >> index % 64 & 1); }
};

// Where one player is about to land.
class LandingMarker final : public BoundComponent {
public:
  struct Look {
    float Size = 0;
    Skelder::Color Frame, Back, BackBottom;
    static constexpr auto Fields =
        FieldList(Field("Size", &Look::Size), Field("Frame", &Look::Frame), Field("Back", &Look::Back),
                  Field("BackBottom", &Look::BackBottom));
  };
  // A place in the list may pass to another player.
  void Show(const LandingPlaces& places, size_t index);
  // `moved` runs in each frame of the way.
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

// The arena from above, on which players choose where to land.
class MatchmakingMapView final : public BoundComponent, public IPointerClick, public IFrameObserver {
public:
  Signal<Vec3> OnSetPlayerPosition;  // in the arena

  void Setup(const LandingController& landing) { _landing = &landing; }
  void SetPlayerPosition(const LandingPlaces& places);
  void ShowStickers(const std::vector<LandingStickerData>& stickers, const StickersConfigObject& config);
  // The own way to the chosen place, by points in the arena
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
  SceneObject& Place(const std::string& name, Vec2 position);
  void PlaceFlag(Vec2 position);
  void RemoveDots();
  void EatPath();

  LandingPlaces _places;
  std::vector<Ref<LandingMarker>> _markers;  // by the players' indices
  std::vector<Ref<SceneObject>> _drawPath;
  Ref<SceneObject> _destination;
  RoutineHandle _arrivals, _drawing;

  Ref<SceneObject> _miniMapContainer, _uniqueWeapon;
  Ref<Surround> _danger;
  Ref<Image> _safeCircle;
  Ref<const LandingController> _landing;
};

}  // namespace Skelder
