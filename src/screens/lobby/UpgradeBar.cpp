#include "screens/lobby/UpgradeBar.h"

namespace Skelder {

void UpgradeBar::Bind(Elements& elements) {
  elements.Find("ProgressBar", _progressBar);
  elements.Find("FullBarPanel", _fullBarPanel);
  elements.Find("ProgressLabel", _progressLabel);
}

void UpgradeBar::Setup(int32_t value, int32_t total) {
  const bool isFull = value >= total;
  SetTextAndPercentage(std::to_string(value) + "/" + std::to_string(total),
                       isFull ? 0 : static_cast<float>(value) / static_cast<float>(total));
  _fullBarPanel->SetActive(isFull);
}

void UpgradeBar::SetTextAndPercentage(const std::string& text, float percent) {
  _fullBarPanel->SetActive(false);
  _progressBar->SetValue(percent);
  _progressLabel->Value = text;
}

}  // namespace Skelder
