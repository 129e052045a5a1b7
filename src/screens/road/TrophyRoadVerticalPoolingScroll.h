#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/canvas/Controls.h"
#include "screens/road/TrophyRoadItemView.h"

namespace Skelder {

// Scrolls the trophy road from its lower end upwards. Entries are views only near the screen, at most 11 at a
// time, and are used again for others of their type. Each stands at the sum of the heights below it, so the
// position of the scroll's content alone says which ones are needed.
class TrophyRoadVerticalPoolingScroll final : public BoundComponent, public IFrameObserver {
public:
  using Fill = std::function<void(size_t index, TrophyRoadItemView& view)>;
  // 1 when the screen shows what lies above the initial position, -1 below it, 0 when it is in sight again.
  using PositionStatus = std::function<void(int status)>;
  void Setup(const TrophyRoadItems& road, const RoadHeights& heights, Fill fill, PositionStatus told);

  // The initial position is that of an entry, and `offset` higher. It is where the scroll returns to.
  void SetupPosition(size_t index, float offset);
  // Moves from the entry to that offset, for a road that has just opened.
  void MoveToOffset();
  void GoToInitialPosition(float velocity = ReturnVelocity);
  // Fills all views again, without making new ones.
  void Refill();

  Signal<size_t> OnMiddleChanged;  // the entry in the middle of the screen

  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;

private:
  static constexpr float ReturnVelocity = 15000;  // units a second

  struct Entry {
    TrophyRoadItemType Type;
    float Bottom, Height;
  };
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
  std::vector<Entry> _entries;
  float _roadHeight = 0;
  Fill _fill;
  PositionStatus _told;

  std::map<size_t, Ref<TrophyRoadItemView>> _renderedItems;
  std::vector<Ref<TrophyRoadItemView>> _freeItems;
  std::optional<size_t> _middleIndex;
  float _middle = -1;  // of the screen, from the lower end of the road
  float _entryPosition = 0, _initialPosition = 0;
  int _status = 0;
  bool _isOpening = false;
  Tween _return;
};

}  // namespace Skelder
