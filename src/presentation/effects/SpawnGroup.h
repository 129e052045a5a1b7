#pragma once

#include <string>
#include <vector>

#include "engine/Template.h"

namespace Skelder {

// Shows effects of some kinds at some places, both drawn at random, as often as its rate allows.
class TransformsAndPrefabsGroup {
public:
  float Delay = 0, Duration = 1;  // in seconds after Play: when it begins and when it ends
  float Rating = 1;               // effects a second
  int32_t MaxParticles = 10;      // of all its runs together; it shows one more
  std::vector<Ref<SceneObject>> Transforms;
  std::vector<std::string> Particles;  // templates
  static constexpr auto Fields = FieldList(Field("Delay", &TransformsAndPrefabsGroup::Delay),
                                           Field("Duration", &TransformsAndPrefabsGroup::Duration),
                                           Field("Rating", &TransformsAndPrefabsGroup::Rating),
                                           Field("MaxParticles", &TransformsAndPrefabsGroup::MaxParticles),
                                           Field("Transforms", &TransformsAndPrefabsGroup::Transforms),
                                           Field("Particles", &TransformsAndPrefabsGroup::Particles));

  void Play(const World& world);
  // Its owner calls this each frame.
  void Playing(World& world);
  bool IsPlaying() const { return _isPlaying; }

private:
  bool _isPlaying = false;
  double _began = 0, _lastShown = 0;  // game time
  int32_t _total = 0;
};

}  // namespace Skelder
