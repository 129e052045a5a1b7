#pragma once

#include <functional>

#include "characters/Visibility.h"
#include "core/GameBehaviour.h"
#include "engine/physics/Collider.h"
#include "match/BiomeTrigger.h"

namespace Skelder {

class VisibilityController;

// A hiding place, such as a bush or a house. Hides the objects inside its trigger or its area on the biome
// map.
class VisibilityInjectorController final : public GameBehaviour,
                                           public ITriggerObserver,
                                           public IBiomeTrigger {
public:
  // Returns a new id for a hiding place. It is never used again in this world.
  static int32_t GetNextId(World& world);

  const VisibilityConfig& Configuration() const { return _configuration; }
  // Replaces the configuration, but keeps the id.
  void SetConfiguration(VisibilityConfig configuration) {
    configuration.Id = _configuration.Id;
    _configuration = configuration;
  }
  // Only objects for which the validator returns true are hidden.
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
  std::vector<Ref<VisibilityController>> _hidden;  // once for each time that the object has entered

public:
  static constexpr auto Fields =
      FieldList(Field("Configuration", &VisibilityInjectorController::_configuration));
};

}  // namespace Skelder
