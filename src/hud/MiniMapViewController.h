#pragma once

#include <vector>

#include "engine/Tween.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

struct MapMarker {
  Vec2 Position;  // in arena units
  bool IsDead = false;
};

// What the map shows. Positions are in arena units.
struct MapLook {
  MapMarker Player;
  std::vector<MapMarker> TeamMates;
  Vec2 SafeCenter;
  float SafeRadius = 0;
};

// The map of the arena. Normally it is a small window that follows the player, and looks as its template
// says. A tap opens the whole map.
class MiniMapViewController final : public BoundComponent {
public:
  // Without a look, the map is hidden.
  void Show(const std::optional<MapLook>& look);
  void OnClickInMap();

protected:
  void Bind(Elements& elements) override;
  void Bound() override;
  void Awake() override;

private:
  struct Marker {
    Ref<Image> Shown;
    Color Alive;
  };
  void Place();
  void PlaceMarkers();

  Ref<SceneObject> _mapContainer;
  Ref<AlphaGroup> _canvasGroup;
  Ref<Image> _miniMapImage, _playerImage, _safeCircle;
  Ref<Surround> _poison;
  std::vector<Marker> _markers;  // the first is the player's

  float _openClippingSize = 700;
  // The look of the small map.
  Vec2 _closedClippingSize;
  float _closedMapImageSize = 0, _closedOpacity = 1;

  MapLook _look;
  bool _isClosed = true;
  float _openness = 0;
  Tween _opening;

public:
  static constexpr auto Fields =
      FieldList(Field("OpenClippingSize", &MiniMapViewController::_openClippingSize));
};

}  // namespace Skelder
