#include "screens/road/TrophyRoadView.h"

namespace Skelder {

void TrophyRoadView::Bind(Elements& elements) {
  elements.Find("Road", _pollingScroll);
  elements.Find("CloseButton", _close);
  elements.Find("ReturnButton", _initialPositionButton);
  elements.Find("ReturnArrow", _initialPositionArrow);
  elements.Find("ScreenBackground", _backgroundImg);
  elements.FindAll("ScreenBorder", _bordersImg);
  elements.Find("ComingSoon", _comingSoon);
}

void TrophyRoadView::Bound() {
  _initialPositionButton->OnClick.ConnectForever([this] { _pollingScroll->GoToInitialPosition(); });
}

void TrophyRoadView::Setup(const TrophyRoadItems& road, TrophyRoadVerticalPoolingScroll::Fill fill) {
  SetInitialPositionButton(0);
  _comingSoon->SetActive(road.empty());
  _pollingScroll->Setup(road, std::move(fill), [this](int status) { SetInitialPositionButton(status); });
}

void TrophyRoadView::SetupBackground(Color background, Color border) {
  _backgroundImg->Color = background;
  for (const auto& image : _bordersImg) image->Color = border;
}

void TrophyRoadView::SetInitialPositionButton(int status) {
  _initialPositionButton->GetObject().SetActive(status != 0);
  constexpr float down = 0, up = 180;
  _initialPositionArrow->SetLocalRotation(Quat::Euler({0, 0, status > 0 ? down : up}));
}

}  // namespace Skelder
