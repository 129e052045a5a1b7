#pragma once

#include <memory>

#include "engine/Signal.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Gives code outside the network access to one networked component, which can arrive later and be replaced.
template <class T>
class NetworkBehaviourHolder {
public:
  NetworkBehaviourHolder() = default;
  NetworkBehaviourHolder(const NetworkBehaviourHolder&) = delete;
  virtual ~NetworkBehaviourHolder() = default;

  T* Behaviour() const { return _behaviour.Get(); }
  void SetBehaviour(T* behaviour) {
    _behaviour = behaviour;
    IsStarted = false;
    _tracking = std::make_shared<char>();
    if (!behaviour) return;
    OnBehaviourSet();
    OnBehaviourSetHandler();
    // The handler does nothing if this holder is gone or holds another component by then.
    behaviour->AddStartHandler([this, tracking = std::weak_ptr<char>(_tracking)](SceneObject&) {
      if (tracking.expired()) return;
      OnBehaviourStart();
      IsStarted = true;
    });
  }

  // true if the present component has started
  bool IsStarted = false;
  bool IsLocal() const { return _behaviour && _behaviour->IsLocalPlayer(); }
  Skelder::Tick Tick() const { return _behaviour ? _behaviour->Tick() : Skelder::Tick(); }

  // Called once when the present component has started, or at once if it already has. If there is no
  // component, called each time a later one starts.
  void AddStartHandler(std::function<void()> handler) {
    if (T* behaviour = Behaviour()) {
      behaviour->AddStartHandler([handler = std::move(handler)](SceneObject&) { handler(); });
    } else {
      OnBehaviourStart.ConnectForever(std::move(handler));
    }
  }

  Signal<> OnBehaviourStart, OnBehaviourSetHandler;

protected:
  virtual void OnBehaviourSet() {}

private:
  Ref<T> _behaviour;
  std::shared_ptr<char> _tracking;
};

}  // namespace Skelder
