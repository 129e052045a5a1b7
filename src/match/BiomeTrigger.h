#pragma once

namespace Skelder {

class SceneObject;

// On a biome object of the arena, a particular lake or bush: told who enters and leaves its ground.
class IBiomeTrigger {
public:
  virtual ~IBiomeTrigger() = default;
  virtual void OnBiomeEnter(SceneObject& object) = 0;
  virtual void OnBiomeExit(SceneObject& object) = 0;
};

}  // namespace Skelder
