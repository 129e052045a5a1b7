#pragma once

#include <array>

#include "engine/SceneObject.h"

namespace Skelder {

// Lets the land around the ears be heard: how much there is of each kind becomes parameters of the mix, from
// 0 to 100, which the ambient events follow.
class LandSounds final : public Component, public IFrameObserver {
public:
  static constexpr std::array Parameters = {"Near_Meadow", "Near_Savannah", "Near_Snow", "Near_Rock",
                                            "Near_Water"};
  void OnFrame() override;

private:
  std::array<float, Parameters.size()> _near{};
  float _rest = 0;  // seconds until the next look around
};

}  // namespace Skelder
