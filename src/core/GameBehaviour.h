#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "core/GameCore.h"

namespace Skelder {

// The common base class of all components of a match, networked or not. A component takes part in the match's
// loop from its start on, while it is enabled. Others can wait for its start with AddStartHandler. Derived
// classes override the callbacks. The engine's own functions are final here, so that no component can forget
// to call the base class.
template <class Parent>
class MatchBehaviour : public Parent {
public:
  using Handler = std::function<void(SceneObject&)>;

  GameCore& Core() const {
    if (!_core) _core = &GameCore::Of(this->GetWorld());
    return *_core;
  }
  Skelder::Tick Tick() const { return Core().GameLoop->Tick(); }
  int32_t TickLerp() const { return Core().GameLoop->TickLerp(); }
  int32_t Lerp() const { return Core().GameLoop->Lerp(); }

  // Calls the handler when the component has started, or at once if it already has.
  void AddStartHandler(Handler handler) { _start.Add(this->GetObject(), std::move(handler)); }

protected:
  // Handlers for an event that may already have happened.
  class StartHandlers {
  public:
    void Add(SceneObject& object, Handler handler) {
      if (!handler) return;
      if (_hasStarted) {
        handler(object);
      } else {
        _waiting.push_back(std::move(handler));
      }
    }
    void Run(SceneObject& object) {
      _hasStarted = true;
      for (const Handler& handler : std::exchange(_waiting, {})) Guarded([&] { handler(object); });
    }

  private:
    std::vector<Handler> _waiting;
    bool _hasStarted = false;
  };

  virtual void AwakeCallback() {}
  virtual void EnableCallback() {}
  virtual void StartCallback() {}
  virtual void DisableCallback() {}

  void Awake() final { AwakeCallback(); }
  void OnEnable() final {
    if (this->HasStarted()) Core().AddObserver(*this);
    EnableCallback();
  }
  void Start() final {
    if (this->IsActiveAndEnabled()) Core().AddObserver(*this);
    BeforeStart();
    Guarded([&] { StartCallback(); });
    _start.Run(this->GetObject());
  }
  void OnDisable() final {
    if (this->HasStarted()) Core().RemoveObserver(*this);
    DisableCallback();
  }

private:
  virtual void BeforeStart() {}

  StartHandlers _start;
  mutable GameCore* _core = nullptr;
};

// The base class of components without a network side.
class GameBehaviour : public MatchBehaviour<Component> {};

}  // namespace Skelder
