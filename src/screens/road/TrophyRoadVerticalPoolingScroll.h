#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/canvas/Controls.h"
#include "screens/road/TrophyRoadItemView.h"

namespace Skelder {

// Scrolls the trophy road, which starts at the bottom. Only the entries near the screen have views, at most
// 11. The views are used again for other entries of the same type. An entry's position is the sum of the
// heights below it, so the scroll position alone decides which entries are needed.
class TrophyRoadVerticalPoolingScroll final : public BoundComponent, public IFrameObserver {
public:
  using Fill = std::function<void(size_t index, TrophyRoadItemView& view)>;
  // The status is 1 if the screen is above the initial position, -1 if it is below, and 0 if that position is
  // visible.
  using PositionStatus = std::function<void(int status)>;
  void Setup(const TrophyRoadItems& road, Fill fill, PositionStatus told);
  // Those of the templates of the entries.
  const RoadHeights& Heights() const { return _heights; }

  // The initial position is `offset` above an entry. The button returns to it.
  void SetupPosition(size_t index, float offset);
  // Moves from the entry to this offset, when the road has just opened.
  void MoveToOffset();
  void GoToInitialPosition(float velocity = ReturnVelocity);
  // Updates all views without creating new ones.
  void Refill();

  Signal<size_t> OnMiddleChanged;  // the entry in the middle of the screen

  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;

private:
  static constexpr float ReturnVelocity = 15000;  // units per second

  struct Entry {
    TrophyRoadItemType Type;
    float Bottom, Height;
  };
  void Measure();
  float ScreenHeight() const;
  float Clamped(float middle) const;
  size_t IndexAt(float height) const;
  void ShowAt(float middle);
  void ShowNeeded();
  void TellSeen();
  void TellStatus();
  TrophyRoadItemView& Fetch(TrophyRoadItemType type);
  void Place(size_t index, TrophyRoadItemView& view);

  Ref<ScrollView> _scroll;
  Ref<RectTransform> _content;
  RoadHeights _heights;
  std::vector<Entry> _entries;
  float _roadHeight = 0;
  Fill _fill;
  PositionStatus _told;

  std::map<size_t, Ref<TrophyRoadItemView>> _renderedItems;
  std::vector<Ref<TrophyRoadItemView>> _freeItems;
  std::optional<size_t> _middleIndex;
  float _middle = -1;  // the middle of the screen, from the lower end of the road
  float _entryPosition = 0, _initialPosition = 0;
  int _status = 0;
  bool _isOpening = false;
  Tween _return;
};

}  // namespace Skelder
