#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "characters/MainPlayerHolder.h"
#include "core/GameBehaviour.h"
#include "engine/Curve.h"
#include "engine/Names.h"
#include "engine/physics/Collider.h"
#include "engine/view/Renderer.h"
#include "match/BiomeTrigger.h"
#include "match/GrassBiteController.h"

namespace Skelder {

// A ring of grass around a character that moves through bushes.
class IGrassRing {
public:
  virtual ~IGrassRing() = default;
  virtual void EnableAndSetRadius(float radius) = 0;
  virtual void SetMaterial(MaterialRef material) = 0;
};

// The part of a character that scatters the leaves of the bush in which it is.
class ILeafScatterer {
public:
  virtual ~ILeafScatterer() = default;
  virtual void SetLeaves(const ColorRange& colors) = 0;
};

// A bush. It opens around the local player as far as the player sees inside it, and closes a second after the
// player has left. The shader "Bush" draws this. Players enter by the ground that belongs to the bush, or by
// its trigger.
class GrassRendererController final : public GameBehaviour,
                                      public IMainPlayerDependencyInjector,
                                      public IGameUpdateObserver,
                                      public IBiomeTrigger,
                                      public ITriggerObserver,
                                      public IBushBite {
public:
  MaterialName bushCylinderMaterial = "BushCylinder";  // of the grass rings
  MaterialName bushBiteMaterial = "BushBiteDefault";   // of what a bite leaves of it
  Color concealmentColor{0.2f, 0.45f, 0.22f, 1};
  std::optional<Color> leafColor;  // of flying leaves, if it isn't that of its kind of ground
  static constexpr auto Fields =
      FieldList(Field("BushCylinderMaterial", &GrassRendererController::bushCylinderMaterial),
                Field("BushBiteMaterial", &GrassRendererController::bushBiteMaterial),
                Field("ConcealmentColor", &GrassRendererController::concealmentColor),
                Field("LeafColor", &GrassRendererController::leafColor));

  void SetupMainPlayerHolder(MainPlayerHolder& holder) override {
    _visibilityHolder = &holder.VisibilityHolder;
  }
  void OnBiomeEnter(SceneObject& object) override;
  void OnBiomeExit(SceneObject& object) override;
  void OnTriggerEnter(Collider& other) override { OnBiomeEnter(other.GetObject()); }
  void OnTriggerExit(Collider& other) override { OnBiomeExit(other.GetObject()); }
  void OnBite(Vec2 position) override;
  void UpdateLoop() override;

protected:
  void StartCallback() override;

private:
  SceneObject* MainPlayer() const;
  ColorRange Leaves() const;
  bool IsNear(SceneObject* player) const;
  void ColorGrassAround(SceneObject& player) const;

  GameVisibilityHolder* _visibilityHolder = nullptr;
  std::vector<Ref<Renderer>> _renderers;
  struct Visit {
    int32_t Count = 0;  // how often the player has entered without leaving yet
    std::optional<Skelder::Tick> LastExit;
  };
  std::unordered_map<Ref<SceneObject>, Visit, RefHash, RefIdentical> _visits;
  bool _reseted = false;
};

}  // namespace Skelder
