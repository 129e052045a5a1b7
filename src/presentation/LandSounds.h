#pragma once

#include <array>

#include "engine/SceneObject.h"

namespace Skelder {

// Plays the sounds of the land around the player. The amount of each kind of ground becomes a parameter of
// the mix, from 0 to 100, which controls the ambient sounds.
class LandSounds final : public Component, public IFrameObserver {
public:
  static constexpr std::array Parameters = {"Near_Meadow", "Near_Savannah", "Near_Snow", "Near_Rock",
                                            "Near_Water"};
  void OnFrame() override;

private:
  std::array<float, Parameters.size()> _near{};
  float _rest = 0;  // seconds until the next check
};

}  // namespace Skelder
