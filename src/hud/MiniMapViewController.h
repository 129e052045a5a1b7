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

// The map of the arena. Normally it is a small window that follows the player. A tap opens the whole map.
class MiniMapViewController final : public BoundComponent, public IFrameObserver {
public:
  // Without a look, the map is hidden.
  void Show(const std::optional<MapLook>& look);
  void OnClickInMap();
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void Place();
  void PlaceMarker(Image& marker, const MapMarker& shown) const;

  Ref<SceneObject> _mapContainer;
  Ref<AlphaGroup> _canvasGroup;
  Ref<Image> _miniMapImage, _playerImage, _safeCircle;
  Ref<Surround> _poison;
  std::vector<Ref<Image>> _playersImage;

  Vec2 _closedClippingSize{320, 220};
  float _openClippingSize = 700, _closedMapImageSize = 1400, _closedOpacity = 0.8f;

  MapLook _look;
  bool _isClosed = true;
  float _openness = 0;
  Tween _opening;

public:
  static constexpr auto Fields =
      FieldList(Field("ClosedClippingSize", &MiniMapViewController::_closedClippingSize),
                Field("OpenClippingSize", &MiniMapViewController::_openClippingSize),
                Field("ClosedMapImageSize", &MiniMapViewController::_closedMapImageSize),
                Field("ClosedOpacity", &MiniMapViewController::_closedOpacity));
};

}  // namespace Skelder
