#pragma once

#include <string>
#include <vector>

#include "engine/Names.h"
#include "engine/Template.h"

namespace Skelder {

// Creates random effects at random places, as often as its rate says.
class TransformsAndPrefabsGroup {
public:
  float Delay = 0, Duration = 1;  // seconds after Play at which it begins, and how long it lasts
  float Rating = 1;               // effects per second
  int32_t MaxParticles = 10;      // in all runs together; one more than this is created
  std::vector<Ref<SceneObject>> Transforms;
  std::vector<TemplateOf<>> Particles;
  static constexpr auto Fields = FieldList(Field("Delay", &TransformsAndPrefabsGroup::Delay),
                                           Field("Duration", &TransformsAndPrefabsGroup::Duration),
                                           Field("Rating", &TransformsAndPrefabsGroup::Rating),
                                           Field("MaxParticles", &TransformsAndPrefabsGroup::MaxParticles),
                                           Field("Transforms", &TransformsAndPrefabsGroup::Transforms),
                                           Field("Particles", &TransformsAndPrefabsGroup::Particles));

  void Play(const World& world);
  // Must be called in each frame.
  void Playing(World& world);
  bool IsPlaying() const { return _isPlaying; }

private:
  bool _isPlaying = false;
  double _began = 0, _lastShown = 0;  // game time
  int32_t _total = 0;
};

}  // namespace Skelder
