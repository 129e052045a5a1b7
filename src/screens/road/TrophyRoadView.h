#pragma once

#include "screens/road/TrophyRoadVerticalPoolingScroll.h"
#include "ui/Buttons.h"
#include "ui/View.h"

namespace Skelder {

class TrophyRoadView final : public CanvasView {
public:
  void Setup(const TrophyRoadItems& road, TrophyRoadVerticalPoolingScroll::Fill fill);
  // The colours behind the road, which are visible beyond its ends.
  void SetupBackground(Color background, Color border);

  TrophyRoadVerticalPoolingScroll& PollingScroll() const { return *_pollingScroll; }
  Signal<>& OnClose() const { return _close->OnClick; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void SetInitialPositionButton(int status);

  Ref<TrophyRoadVerticalPoolingScroll> _pollingScroll;
  Ref<Button> _close, _initialPositionButton;
  Ref<SceneObject> _initialPositionArrow;
  Ref<SceneObject> _comingSoon;  // shown if the road has no steps
  Ref<Image> _backgroundImg;
  std::vector<Ref<Image>> _bordersImg;
};

}  // namespace Skelder
