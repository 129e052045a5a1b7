#pragma once

namespace Skelder {

class SceneObject;

// A lake, ice patch or bush implements this to hear which players enter and leave its ground.
class IBiomeTrigger {
public:
  virtual ~IBiomeTrigger() = default;
  virtual void OnBiomeEnter(SceneObject& object) = 0;
  virtual void OnBiomeExit(SceneObject& object) = 0;
};

}  // namespace Skelder
