#pragma once

#include "screens/chests/KozzuChestCeremonialVisuals.h"
#include "ui/View.h"

namespace Skelder {

class OpenChestView final : public CanvasView {
public:
  // Shows the closed chest and plays the sounds of its opening.
  void Setup(const std::string& chestSprite, bool showTutorialHand);
  KozzuChestCeremonialVisuals& Ceremonial() const { return *_ceremonial; }

protected:
  void Bind(Elements& elements) override { elements.Find("Ceremony", _ceremonial); }
  void OnDestroy() override;

private:
  Ref<KozzuChestCeremonialVisuals> _ceremonial;
};

}  // namespace Skelder
