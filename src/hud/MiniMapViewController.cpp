#include "hud/MiniMapViewController.h"

#include "engine/CodeNeeds.h"
#include "engine/World.h"

namespace Skelder {

namespace {
constexpr float ArenaWidth = 400;  // the width of the arena on the map's picture
}

void MiniMapViewController::Bind(Elements& elements) {
  elements.Find("Container", _mapContainer);
  elements.Find("Container", _canvasGroup);
  elements.Find("Map", _miniMapImage);
  elements.Find("Player", _playerImage);
  elements.Find("Poison", _poison);
  elements.Find("SafeCircle", _safeCircle);
}

void MiniMapViewController::Bound() {
  if (auto* button = GetObject().GetInChildren<Button>())
    button->OnClick.ConnectForever([this] { OnClickInMap(); });
}

void MiniMapViewController::Awake() {
  _closedClippingSize = Get<RectTransform>()->Size();
  _closedMapImageSize = _miniMapImage->Get<RectTransform>()->Size().x;
  _closedOpacity = _canvasGroup->Alpha;
  _markers = {{_playerImage, _playerImage->Color}};
}

void MiniMapViewController::OnClickInMap() {
  constexpr double seconds = 0.5;
  _isClosed = !_isClosed;
  _opening.Kill();
  _opening = TweenValue<float>(GetObject(), _openness, _isClosed ? 0 : 1, seconds, [this](float openness) {
    _openness = openness;
    Place();
  });
}

void MiniMapViewController::Show(const std::optional<MapLook>& look) {
  if (_mapContainer->IsActive() != look.has_value()) _mapContainer->SetActive(look.has_value());
  if (!look) return;
  _look = *look;
  Place();
}

void MiniMapViewController::Place() {
  const float whole = _openClippingSize, size = Lerp(_closedMapImageSize, whole, _openness);
  const float units = size / ArenaWidth;
  Get<RectTransform>()->SetSize(Lerp(_closedClippingSize, {whole, whole}, _openness));
  _canvasGroup->Alpha = Lerp(_closedOpacity, 1, _openness);
  auto* map = _miniMapImage->Get<RectTransform>();
  map->SetSize({size, size});
  map->SetAnchoredPosition(_look.Player.Position * (units * (_openness - 1)));

  const float radius = _look.SafeRadius * units;
  _poison->Center = _look.SafeCenter * units;
  // The ground outside the circle gets darker with the distance, so that the small map shows the way back.
  _poison->Radius = radius;
  _poison->FullRadius = radius + ArenaWidth * 3 / 8 * units;
  // If the circle contains the whole map, there is no edge to draw.
  _safeCircle->SetEnabled(_look.SafeRadius < 2 * ArenaWidth);
  _safeCircle->Get<RectTransform>()->SetSize({2 * radius, 2 * radius});
  _safeCircle->Get<RectTransform>()->SetAnchoredPosition(_poison->Center);

  PlaceMarkers();
}

void MiniMapViewController::PlaceMarkers() {
  const size_t count = 1 + _look.TeamMates.size();
  for (; _markers.size() > count; _markers.pop_back())
    GetWorld().Destroy(&_markers.back().Shown->GetObject());
  while (_markers.size() < count) {
    constexpr float besideThePlayer = 0.7f;
    Image& made = CreateObject<"ui/MapMarker", Image>(GetWorld().Service<TemplateLibrary>(),
                                                      &_miniMapImage->GetObject());
    made.GetObject().Name = "TeamMate";
    made.GetObject().SetLocalScale(Vec3{1, 1, 1} * besideThePlayer);
    _markers.push_back({&made, made.Color});
  }
  const float units = _miniMapImage->Get<RectTransform>()->Size().x / ArenaWidth;
  for (size_t i = 0; i < count; i++) {
    const MapMarker& player = i ? _look.TeamMates[i - 1] : _look.Player;
    Image& marker = *_markers[i].Shown;
    marker.Get<RectTransform>()->SetAnchoredPosition(player.Position * units);
    marker.Color = player.IsDead ? Color{1, 0, 0, 1} : _markers[i].Alive;
  }
}

}  // namespace Skelder
