#pragma once

#include "characters/Movement.h"
#include "core/BiomeMap.h"
#include "core/GameBehaviour.h"
#include "match/BiomeTrigger.h"

// The components of the arena's lakes, ice patches and bushes.
namespace Skelder {

// Tells the biome map which object an id of it means; done then.
class BiomeIdentifier final : public GameBehaviour {
public:
  uint8_t Id = 0;
  Skelder::BiomeType BiomeType = Skelder::BiomeType::None;
  static constexpr auto Fields =
      FieldList(Field("Id", &BiomeIdentifier::Id), Field("BiomeType", &BiomeIdentifier::BiomeType));

protected:
  void StartCallback() override;
};

// A note for whoever edits the arena: which ground an object lays under it.
class BiomeInjector final : public Component {
public:
  BiomeType Biome = BiomeType::None;
  Ref<SceneObject> TargetObj;
  static constexpr auto Fields =
      FieldList(Field("Biome", &BiomeInjector::Biome), Field("TargetObj", &BiomeInjector::TargetObj));
};

// Who enters it swims.
class LakeController final : public Component, public IBiomeTrigger {
public:
  void OnBiomeEnter(SceneObject& object) override {
    object.Each<ILake>([](ILake& lake) { lake.StartSwimming(); });
  }
  void OnBiomeExit(SceneObject& object) override {
    object.Each<ILake>([](ILake& lake) { lake.StopSwimming(); });
  }
};

class IceController final : public Component, public IBiomeTrigger {
public:
  void OnBiomeEnter(SceneObject& object) override {
    object.Each<IIce>([](IIce& ice) { ice.OnEnterIce(); });
  }
  void OnBiomeExit(SceneObject& object) override {
    object.Each<IIce>([](IIce& ice) { ice.OnExitIce(); });
  }
};

}  // namespace Skelder
