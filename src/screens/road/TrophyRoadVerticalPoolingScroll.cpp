#include "screens/road/TrophyRoadVerticalPoolingScroll.h"

#include <algorithm>
#include <cmath>

#include "engine/CodeNeeds.h"
#include "engine/World.h"

namespace Skelder {

namespace {
// Rewards and the bar reach above their entries, so an entry must exist until it is this far below the
// screen.
constexpr float Rise = 500;
// room for the reward of the last step
constexpr float TopRoom = 500;
constexpr float FastestFling = 10000;

TrophyRoadItemView& Create(TrophyRoadItemType type, SceneObject& parent) {
  auto& templates = parent.GetWorld().Service<TemplateLibrary>();
  switch (type) {
    case TrophyRoadItemType::Reward:
      return CreateObject<"ui/TrophyRoadItemReward", TrophyRoadItemView>(templates, &parent);
    case TrophyRoadItemType::League:
      return CreateObject<"ui/TrophyRoadItemLeague", TrophyRoadItemView>(templates, &parent);
    default:
      return CreateObject<"ui/TrophyRoadItemMargin", TrophyRoadItemView>(templates, &parent);
  }
}
}  // namespace

const Needs<TrophyRoadVerticalPoolingScroll, RectTransform, ScrollView> needs;

void TrophyRoadVerticalPoolingScroll::Bind(Elements& elements) {
  _scroll = Get<ScrollView>();
  elements.Find("Entries", _content);
}

void TrophyRoadVerticalPoolingScroll::Measure() {
  for (auto type : {TrophyRoadItemType::Reward, TrophyRoadItemType::League, TrophyRoadItemType::Margin}) {
    TrophyRoadItemView& view = Fetch(type);
    _heights[type] = {view.Get<RectTransform>()->Size().y,
                      view.ProgressBar().Get<RectTransform>()->AnchoredPosition().y};
    view.GetObject().SetActive(false);
    _freeItems.push_back(&view);
  }
}

void TrophyRoadVerticalPoolingScroll::Setup(const TrophyRoadItems& road, Fill fill, PositionStatus told) {
  if (_heights.empty()) Measure();
  _fill = std::move(fill);
  _told = std::move(told);
  _entries.clear();
  _roadHeight = 0;
  for (const TrophyRoadItem& item : road) {
    const float height = _heights[item.Type].Entry;
    _entries.push_back({item.Type, _roadHeight, height});
    _roadHeight += height;
  }
  _content->SetHeight(_roadHeight + TopRoom);
  _middleIndex.reset();
  for (const auto& [index, view] : std::exchange(_renderedItems, {})) _freeItems.push_back(view);
}

float TrophyRoadVerticalPoolingScroll::ScreenHeight() const {
  return Get<RectTransform>()->Size().y;
}

float TrophyRoadVerticalPoolingScroll::Clamped(float middle) const {
  const float half = ScreenHeight() / 2;
  return std::max(half, std::min(middle, _roadHeight + TopRoom - half));
}

size_t TrophyRoadVerticalPoolingScroll::IndexAt(float height) const {
  const auto above = std::ranges::upper_bound(_entries, height, {}, &Entry::Bottom);
  return above == _entries.begin() ? 0 : static_cast<size_t>(above - _entries.begin()) - 1;
}

void TrophyRoadVerticalPoolingScroll::SetupPosition(size_t index, float offset) {
  if (_entries.empty()) return;
  _return.Kill();
  _isOpening = false;
  _scroll->SetEnabled(true);
  const Entry& entry = _entries[std::min(index, _entries.size() - 1)];
  _entryPosition = Clamped(entry.Bottom + entry.Height / 2);
  _initialPosition = Clamped(_entryPosition + offset);
  ShowAt(_initialPosition);
}

void TrophyRoadVerticalPoolingScroll::MoveToOffset() {
  if (_entries.empty()) return;
  constexpr float slowly = 1000;
  _isOpening = true;
  ShowAt(_entryPosition);
  DelayedCall(GetObject(), 0.1, [this] { GoToInitialPosition(slowly); });
}

void TrophyRoadVerticalPoolingScroll::GoToInitialPosition(float velocity) {
  if (_return.IsPlaying()) return;
  const double seconds = std::min(std::abs(_initialPosition - _middle) / velocity, 1.f);
  _scroll->Velocity = {};
  _scroll->SetEnabled(false);
  _return = TweenValue<float>(GetObject(), _middle, _initialPosition, seconds,
                              [this](float middle) { ShowAt(middle); })
                .SetEase(Ease::OutSine)
                .OnComplete([this] {
                  _isOpening = false;
                  _scroll->SetEnabled(true);
                });
}

void TrophyRoadVerticalPoolingScroll::ShowAt(float middle) {
  _content->SetAnchoredPosition({0, ScreenHeight() / 2 - middle});
  _middle = middle;
  ShowNeeded();
}

void TrophyRoadVerticalPoolingScroll::OnFrame() {
  if (_entries.empty()) return;
  _scroll->Velocity.y = std::clamp(_scroll->Velocity.y, -FastestFling, FastestFling);
  const float middle = ScreenHeight() / 2 - _content->AnchoredPosition().y;
  if (middle == _middle) return;
  _middle = middle;
  ShowNeeded();
}

void TrophyRoadVerticalPoolingScroll::ShowNeeded() {
  const float half = ScreenHeight() / 2;
  const size_t lowest = IndexAt(_middle - half - Rise), highest = IndexAt(_middle + half);
  for (auto each = _renderedItems.begin(); each != _renderedItems.end();) {
    const bool isNeeded = each->first >= lowest && each->first <= highest;
    if (!isNeeded) {
      each->second->SetSeen(false);
      _freeItems.push_back(each->second);
    }
    each = isNeeded ? std::next(each) : _renderedItems.erase(each);
  }
  bool hasNew = false;
  for (size_t index = lowest; index <= highest; index++) {
    if (_renderedItems.contains(index)) continue;
    TrophyRoadItemView& view = Fetch(_entries[index].Type);
    _renderedItems[index] = &view;
    Place(index, view);
    _fill(index, view);
    hasNew = true;
  }
  for (const auto& view : _freeItems) view->GetObject().SetActive(false);
  // The content of an entry reaches into those above it, so keep the drawing order.
  if (hasNew)
    for (const auto& [index, view] : _renderedItems) view->GetObject().SetSiblingIndex(0);
  TellSeen();
  TellStatus();
  const size_t middle = IndexAt(_middle);
  if (std::exchange(_middleIndex, middle) != middle) OnMiddleChanged(middle);
}

TrophyRoadItemView& TrophyRoadVerticalPoolingScroll::Fetch(TrophyRoadItemType type) {
  const auto free = std::ranges::find(_freeItems, type, [](const auto& view) { return view->Type(); });
  if (free != _freeItems.end()) {
    TrophyRoadItemView& view = **free;
    _freeItems.erase(free);
    view.GetObject().SetActive(true);
    return view;
  }
  return Create(type, _content->GetObject());
}

void TrophyRoadVerticalPoolingScroll::Place(size_t index, TrophyRoadItemView& view) {
  view.Get<RectTransform>()->SetAnchoredPosition({0, _entries[index].Bottom});
}

void TrophyRoadVerticalPoolingScroll::Refill() {
  for (const auto& [index, view] : _renderedItems) _fill(index, *view);
  TellSeen();
}

void TrophyRoadVerticalPoolingScroll::TellSeen() {
  const float half = ScreenHeight() / 2;
  for (const auto& [index, view] : _renderedItems) {
    const Entry& entry = _entries[index];
    const bool isBelowTop = entry.Bottom < _middle + half;
    const float top = entry.Bottom + entry.Height, lowerEdge = _middle - half;
    view->SetSeen(isBelowTop && top + Rise > lowerEdge);
    if (isBelowTop && top > lowerEdge) view->Reveal();
  }
}

void TrophyRoadVerticalPoolingScroll::TellStatus() {
  if (_isOpening) return;
  const float away = _middle - _initialPosition, half = ScreenHeight() / 2;
  const int status = std::abs(away) < half ? 0 : away > 0 ? 1 : -1;
  if (status == std::exchange(_status, status)) return;
  _told(status);
}

}  // namespace Skelder
