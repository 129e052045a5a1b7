#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/GameBehaviour.h"
#include "engine/Template.h"
#include "net/NetworkProximityController.h"

namespace Skelder {

// The visible half of a networked object. Its renderer controller creates it.
class BaseRenderer : public GameBehaviour {};

// Shows an object of the match. It comes with the object, makes its renderer once the object's logic has
// started, and hangs it below itself. It works only while the local player is near enough to see the object.
//
// A derived controller has a Setup, which registers Initialize as a start handler of the logic, and makes the
// renderer in OnInitialized. What the logic tells before that waits in OnceShown.
template <class T>
class BaseRendererController : public GameBehaviour, public INetworkProximityRenderer {
  static_assert(std::is_base_of_v<BaseRenderer, T>);

public:
  bool Initialized() const { return _initialized; }
  T* Renderer() const { return _renderer.Get(); }
  // It keeps its place relative to its new parent. None only forgets the old one, which stays where it hangs.
  void SetRenderer(T* renderer) {
    _renderer = renderer;
    if (!renderer) return;
    renderer->GetObject().SetParent(&GetObject(), false);
    renderer->GetObject().SetActive(_localVisibility);
  }

  void OnSetLocalVisibility(bool visible) override {
    _localVisibility = visible;
    SetEnabled(visible && _initialized);
    if (_renderer) _renderer->GetObject().SetActive(visible);
    OnChangeVisibility(visible);
  }

protected:
  virtual void OnInitialized() = 0;
  virtual void OnChangeVisibility(bool /*visible*/) {}

  // The start handler. Its owner outlives the logic's start or dies with it.
  Handler Initialize() {
    return [self = Ref(this)](SceneObject&) {
      if (!self) return;
      self->_initialized = true;
      self->OnInitialized();
      self->SetEnabled(self->_localVisibility);
      for (const auto& call : std::exchange(self->_waiting, {})) call();
    };
  }
  // From a template in renderers/
  T& MakeRenderer(const std::string& name) {
    SetRenderer(GetWorld().template Service<TemplateLibrary>().Create("renderers/" + name).template Get<T>());
    return *_renderer;
  }
  // Now, or as soon as this is initialised
  void OnceShown(std::function<void()> call) {
    if (_initialized) return call();
    _waiting.push_back(std::move(call));
  }
  // Gives the renderer away: this controller shows nothing any more.
  T* Release() {
    T* renderer = Renderer();
    _initialized = false;
    _renderer = nullptr;
    SetEnabled(false);
    return renderer;
  }

private:
  Ref<T> _renderer;
  bool _localVisibility = true;
  bool _initialized = false;
  std::vector<std::function<void()>> _waiting;
};

}  // namespace Skelder
