#pragma once

#include "characters/MainPlayerHolder.h"
#include "core/GameBehaviour.h"

namespace Skelder {

class CollisionTriggerController;

// A roof that fades away. Once it can't be seen it is inactive.
class BuildingCeilController final : public Component {
public:
  void ShowCeil();
  void HideCeil();

private:
  void UpdateOpacity();
  float _currentOpacity = 1, _targetOpacity = 1;
};

// Takes the roof off while this client's player is inside, and tells all others inside whether a roof hides
// them. It lies below its house, whose trigger is the interior.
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
