#include "ui/WaitOverlay.h"

#include "engine/World.h"

namespace Skelder {

void WaitOverlay::Begin() {
  if (IsWaiting()) return;
  constexpr double secondsUntilSign = 0.5;
  _sign->SetActive(false);
  GetObject().SetActive(true);
  _showSign = GetWorld().After(
      secondsUntilSign, [this] { _sign->SetActive(true); }, this);
}

void WaitOverlay::End() {
  _showSign.Stop();
  GetObject().SetActive(false);
}

}  // namespace Skelder
