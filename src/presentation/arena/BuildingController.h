#pragma once

#include "characters/MainPlayerHolder.h"
#include "core/GameBehaviour.h"

namespace Skelder {

class CollisionTriggerController;

// A roof that can fade. When it is invisible, its object is inactive.
class BuildingCeilController final : public Component {
public:
  void ShowCeil();
  void HideCeil();

private:
  void UpdateOpacity();
  float _currentOpacity = 1, _targetOpacity = 1;
};

// Removes the roof while the local player is inside, and tells all other players inside whether a roof hides
// them. It must be below its house in the scene; its trigger covers the interior.
class BuildingController final : public GameBehaviour,
                                 public IGameUpdateObserver,
                                 public IMainPlayerDependencyInjector {
public:
  void SetupMainPlayerHolder(MainPlayerHolder& holder) override { _mainPlayerHolder = &holder; }

protected:
  void StartCallback() override;
  void UpdateLoop() override;

private:
  bool IsMainPlayerInside() const;
  void UpdateInsideBuilding(SceneObject& object) const;

  Ref<BuildingCeilController> _ceil;
  Ref<CollisionTriggerController> _inside;
  MainPlayerHolder* _mainPlayerHolder = nullptr;
  bool _ceilVisible = true;
  Connection _onEnter, _onExit;
};

}  // namespace Skelder
