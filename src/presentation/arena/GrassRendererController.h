#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "characters/MainPlayerHolder.h"
#include "core/GameBehaviour.h"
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

// A bush. It opens around the local player as far as the player sees inside it, and closes a second after the
// player has left. The shader "Bush" draws this.
class GrassRendererController final : public GameBehaviour,
                                      public IMainPlayerDependencyInjector,
                                      public IGameUpdateObserver,
                                      public IBiomeTrigger,
                                      public IBushBite {
public:
  std::string bushCylinderMaterial = "BushCylinder";  // of the grass rings
  std::string bushBiteMaterial = "BushBiteDefault";   // of what a bite leaves of it
  Color concealmentColor{0.2f, 0.45f, 0.22f, 1};
  static constexpr auto Fields =
      FieldList(Field("BushCylinderMaterial", &GrassRendererController::bushCylinderMaterial),
                Field("BushBiteMaterial", &GrassRendererController::bushBiteMaterial),
                Field("ConcealmentColor", &GrassRendererController::concealmentColor));

  void SetupMainPlayerHolder(MainPlayerHolder& holder) override {
    _visibilityHolder = &holder.VisibilityHolder;
  }
  void OnBiomeEnter(SceneObject& object) override;
  void OnBiomeExit(SceneObject& object) override;
  void OnBite(Vec2 position) override;
  void UpdateLoop() override;

protected:
  void StartCallback() override;

private:
  SceneObject* MainPlayer() const;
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
