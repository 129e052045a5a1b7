#pragma once

#include "screens/chests/KozzuChestCeremonialVisuals.h"
#include "ui/View.h"
#include "ui/WaitOverlay.h"

namespace Skelder {

class OpenChestView final : public CanvasView {
public:
  // Shows the closed chest and plays the sounds of its opening.
  void Setup(const std::string& chestSprite, bool showTutorialHand);
  KozzuChestCeremonialVisuals& Ceremonial() const { return *_ceremonial; }
  WaitOverlay& Wait() const { return *_wait; }

protected:
  void Bind(Elements& elements) override {
    elements.Find("Ceremony", _ceremonial);
    elements.Find("WaitOverlay", _wait);
  }
  void OnDestroy() override;

private:
  Ref<KozzuChestCeremonialVisuals> _ceremonial;
  Ref<WaitOverlay> _wait;
};

}  // namespace Skelder
