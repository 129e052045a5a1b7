#pragma once

#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// Shows how many cards the player has for the next level.
class UpgradeBar final : public BoundComponent {
public:
  void Setup(int32_t value, int32_t total);
  void SetTextAndPercentage(const std::string& text, float percent);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Slider> _progressBar;
  Ref<SceneObject> _fullBarPanel;
  Ref<Text> _progressLabel;
};

}  // namespace Skelder
