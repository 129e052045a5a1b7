#pragma once

#include "characters/Movement.h"
#include "core/BiomeMap.h"
#include "core/GameBehaviour.h"
#include "match/BiomeTrigger.h"

// The components of the arena's lakes, ice patches and bushes.
namespace Skelder {

// Registers its object in the biome map under `Id`, once, when it starts.
class BiomeIdentifier final : public GameBehaviour {
public:
  uint8_t Id = 0;
  Skelder::BiomeType BiomeType = Skelder::BiomeType::None;
  static constexpr auto Fields =
      FieldList(Field("Id", &BiomeIdentifier::Id), Field("BiomeType", &BiomeIdentifier::BiomeType));

protected:
  void StartCallback() override;
};

// Records which kind of ground an object puts under itself. Only tools that edit the arena read it.
class BiomeInjector final : public Component {
public:
  BiomeType Biome = BiomeType::None;
  Ref<SceneObject> TargetObj;
  static constexpr auto Fields =
      FieldList(Field("Biome", &BiomeInjector::Biome), Field("TargetObj", &BiomeInjector::TargetObj));
};

// Players inside a lake swim.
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
