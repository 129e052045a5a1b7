#pragma once

#include <functional>

#include "characters/Visibility.h"
#include "core/GameBehaviour.h"
#include "engine/physics/Collider.h"
#include "match/BiomeTrigger.h"

namespace Skelder {

class VisibilityController;

// A place to hide in: a bush, a house. Hides who enters its trigger or its area of the biome map, until they
// leave or it is destroyed.
class VisibilityInjectorController final : public GameBehaviour,
                                           public ITriggerObserver,
                                           public IBiomeTrigger {
public:
  // A fresh id for a hiding place, good for the life of the world.
  static int32_t GetNextId(World& world);

  const VisibilityConfig& Configuration() const { return _configuration; }
  // Keeps its own id.
  void SetConfiguration(VisibilityConfig configuration) {
    configuration.Id = _configuration.Id;
    _configuration = configuration;
  }
  // Only objects that the validator accepts are hidden.
  void SetValidator(std::function<bool(SceneObject&)> validator) { _validator = std::move(validator); }
  void ForceRemoveConfiguration(SceneObject& object);

  void OnTriggerEnter(Collider& other) override { OnBiomeEnter(other.GetObject()); }
  void OnTriggerExit(Collider& other) override { OnBiomeExit(other.GetObject()); }
  void OnBiomeEnter(SceneObject& object) override;
  void OnBiomeExit(SceneObject& object) override;

protected:
  void AwakeCallback() override { _configuration.Id = GetNextId(GetWorld()); }
  void OnDestroy() override;

private:
  VisibilityConfig _configuration;
  std::function<bool(SceneObject&)> _validator;
  std::vector<Ref<VisibilityController>> _hidden;  // as often as they have entered

public:
  static constexpr auto Fields =
      FieldList(Field("Configuration", &VisibilityInjectorController::_configuration));
};

}  // namespace Skelder
