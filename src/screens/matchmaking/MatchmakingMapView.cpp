#include "screens/matchmaking/MatchmakingMapView.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/canvas/Canvas.h"
#include "match/RedZoneHolder.h"
#include "ui/StickerView.h"

namespace Skelder {

namespace {

constexpr float ArenaWidth = 400;  // the width of the arena in the picture
constexpr double ArrivalSeconds = 0.475;
constexpr double MoveSeconds = 0.55;  // the time until the next positions arrive

Vec2 PlaceOf(const SceneObject& element) {
  return element.Get<RectTransform>()->AnchoredPosition();
}

// True if the marker covers the place.
bool IsReached(const SceneObject& element, const SceneObject& marker) {
  constexpr float covered = 0.3f;  // as a share of the marker's size
  return (PlaceOf(element) - PlaceOf(marker)).Length() < covered * marker.Get<RectTransform>()->Size().x;
}

}  // namespace

// Markers

const Needs<LandingMarker, Image> needs;

void LandingMarker::Bind(Elements& elements) {
  elements.Find("Back", _back);
  elements.Find("charImage", _charImage);
}

void LandingMarker::Show(const LandingPlaces& places, size_t index) {
  const Look& look = index == places.Own ? _own : places.IsInTeam(index) ? _teamMate : _other;
  Get<RectTransform>()->SetSize({look.Size, look.Size});
  Get<Image>()->Color = look.Frame;
  _back->Color = look.Back;
  _back->Bottom = look.BackBottom;
  _charImage->Sprite = places.Players[index].Picture;
  for (const Look* each : {&_own, &_teamMate, &_other})
    if (each->Extra) each->Extra->SetActive(each->Extra == look.Extra);
}

void LandingMarker::MoveTo(Vec2 position, std::function<void()> moved) {
  auto* rect = Get<RectTransform>();
  _movement.Kill();
  _movement = TweenValue<Vec2>(GetObject(), rect->AnchoredPosition(), position, MoveSeconds,
                               [rect, moved = std::move(moved)](Vec2 at) {
                                 rect->SetAnchoredPosition(at);
                                 if (moved) moved();
                               });
  _movement.SetEase(Ease::Linear);
}

// The map

void MatchmakingMapView::Bind(Elements& elements) {
  elements.Find("Markers", _miniMapContainer);
  elements.Find("UniqueWeapon", _uniqueWeapon);
  elements.Find("Danger", _danger);
  elements.Find("SafeCircle", _safeCircle);
}

Vec2 MatchmakingMapView::OnMap(Vec2 position) const {
  const Vec2 size = _miniMapContainer->Size();
  return {position.x * size.x / ArenaWidth, position.y * size.y / ArenaWidth};
}

LandingMarker* MatchmakingMapView::Marker(size_t index) const {
  return index < _markers.size() ? _markers[index].Get() : nullptr;
}

template <ConstantText Name, class T>
T& MatchmakingMapView::Place(Vec2 position) {
  T& made = CreateObject<Name, T>(GetWorld().Service<TemplateLibrary>(), &_miniMapContainer->GetObject());
  made.template Get<RectTransform>()->SetAnchoredPosition(position);
  return made;
}

void MatchmakingMapView::SetPlayerPosition(const LandingPlaces& places) {
  _places = places;
  const size_t count = places.Players.size();
  for (size_t i = count; i < _markers.size(); i++)
    if (_markers[i]) GetWorld().Destroy(&_markers[i]->GetObject());
  _markers.resize(count);

  std::vector<size_t> others;
  for (size_t i = 0; i < count; i++) {
    if (LandingMarker* marker = Marker(i)) {
      marker->Show(places, i);
      marker->MoveTo(OnMap(places.Players[i].Position),
                     i == places.Own ? std::function([this] { EatPath(); }) : nullptr);
    } else if (places.IsInTeam(i)) {
      AddMarker(i);
    } else {
      others.push_back(i);
    }
  }
  if (others.empty()) return;
  _arrivals.Stop();
  _arrivals = StartRoutine(AddOthers(std::move(others)));
}

void MatchmakingMapView::AddMarker(size_t index) {
  _markers[index] = &Place<"ui/LandingMarker", LandingMarker>(OnMap(_places.Players[index].Position));
  _markers[index]->Show(_places, index);
  RaiseOwnMarker();
}

void MatchmakingMapView::RaiseOwnMarker() {
  const auto all = static_cast<int>(_miniMapContainer->GetObject().Children().size());
  if (LandingMarker* own = Marker(_places.Own)) own->GetObject().SetSiblingIndex(all);
}

// Shows the markers one after another, until the next positions arrive.
Routine MatchmakingMapView::AddOthers(std::vector<size_t> indices) {
  const double wait = ArrivalSeconds / static_cast<double>(indices.size());
  for (size_t index : indices) {
    if (index >= _markers.size() || _markers[index]) continue;
    AddMarker(index);
    co_await Seconds(wait);
  }
}

void MatchmakingMapView::ShowStickers(const std::vector<LandingStickerData>& stickers,
                                      const StickersConfigObject& config) {
  for (const LandingStickerData& sticker : stickers) {
    LandingMarker* marker = Marker(sticker.PlayerIndex);
    if (!marker) continue;
    auto* bubble = marker->GetObject().GetInChildren<StickerView>();
    if (!bubble)
      bubble = &CreateObject<"ui/StickerBubble", StickerView>(GetWorld().Service<TemplateLibrary>(),
                                                              &marker->GetObject());
    bubble->ShowSticker(config.GetStickerByType(sticker.Type).Sprite);
  }
}

// The player's choice

void MatchmakingMapView::OnPointerClick(const PointerEvent& event) {
  if (!Marker(_places.Own)) return;
  const Vec3 point =
      GetObject().GetInParents<Canvas>()->Camera().ScreenToWorld({event.Position.x, event.Position.y, 0});
  const Vec3 local = _miniMapContainer->GetObject().ToLocal(point);
  const Area map = _miniMapContainer->Rect();
  const Vec2 chosen = Vec2{local.x, local.y} - map.Center();
  _drawing.Stop();
  RemoveDots();
  PlaceFlag(chosen);
  OnSetPlayerPosition({chosen.x * ArenaWidth / map.Width, 0, chosen.y * ArenaWidth / map.Height});
}

void MatchmakingMapView::PlaceFlag(Vec2 position) {
  if (_destination) GetWorld().Destroy(_destination.Get());
  _destination = &Place<"ui/LandingFlag", Image>(position).GetObject();
}

void MatchmakingMapView::RemoveDots() {
  for (const auto& dot : std::exchange(_drawPath, {})) GetWorld().Destroy(dot.Get());
}

void MatchmakingMapView::DrawPath(std::vector<Vec2> points) {
  _drawing.Stop();
  RemoveDots();
  if (points.empty()) return;
  PlaceFlag(OnMap(points.back()));
  points.pop_back();
  _drawing = StartRoutine(DrawDots(std::move(points)));
}

Routine MatchmakingMapView::DrawDots(std::vector<Vec2> points) {
  constexpr double between = 0.008;
  for (Vec2 point : points) {
    _drawPath.push_back(&Place<"ui/LandingPathDot", Image>(OnMap(point)).GetObject());
    RaiseOwnMarker();
    co_await Seconds(between);
  }
}

void MatchmakingMapView::EatPath() {
  const LandingMarker* own = Marker(_places.Own);
  if (!own) return;
  std::erase_if(_drawPath, [&](const Ref<SceneObject>& dot) {
    if (!IsReached(*dot, own->GetObject())) return false;
    GetWorld().Destroy(dot.Get());
    return true;
  });
  if (_destination && IsReached(*_destination, own->GetObject())) GetWorld().Destroy(_destination.Get());
}

// What the match tells

void MatchmakingMapView::OnFrame() {
  _uniqueWeapon->GetObject().SetActive(static_cast<bool>(_landing));
  if (_landing) _uniqueWeapon->SetAnchoredPosition(OnMap(ToVector2(_landing->UniqueDropPosition())));

  const auto* zone = GetWorld().FindService<RedZoneHolder>();
  const float radius = zone ? zone->GetSafeRadius() : 0;
  const bool isEverywhereSafe = !zone || radius > 2 * ArenaWidth;
  _danger->SetEnabled(!isEverywhereSafe);
  _safeCircle->SetEnabled(!isEverywhereSafe);
  if (isEverywhereSafe) return;
  const Vec2 center = OnMap(ToVector2(zone->GetSafePosition()));
  const float radiusOnMap = OnMap({radius, radius}).x;
  _danger->Center = center;
  _danger->Radius = _danger->FullRadius = radiusOnMap;
  _safeCircle->Get<RectTransform>()->SetAnchoredPosition(center);
  _safeCircle->Get<RectTransform>()->SetSize({2 * radiusOnMap, 2 * radiusOnMap});
}

}  // namespace Skelder
