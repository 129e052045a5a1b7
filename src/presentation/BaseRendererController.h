#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/GameBehaviour.h"
#include "engine/CodeNeeds.h"
#include "net/NetworkProximityController.h"

namespace Skelder {

// The visible part of a networked object. The object's renderer controller creates it.
class BaseRenderer : public GameBehaviour {};

// The base class of the components that show an object of the match. When the object's logic has started, the
// component creates a renderer as a child of the object. The renderer is only active while the local player
// is near enough to see the object.
//
// A derived class has a Setup function that registers Initialize as a start handler of the logic, and creates
// the renderer in OnInitialized. Events that arrive earlier wait in OnceShown.
template <class T>
class BaseRendererController : public GameBehaviour, public INetworkProximityRenderer {
  static_assert(std::is_base_of_v<BaseRenderer, T>);

public:
  bool Initialized() const { return _initialized; }
  T* Renderer() const { return _renderer.Get(); }
  // The renderer keeps its position relative to its new parent. With null, the old renderer stays where it
  // is, and this controller forgets it.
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

  // The start handler. The logic must not outlive this component.
  Handler Initialize() {
    return [self = Ref(this)](SceneObject&) {
      if (!self) return;
      self->_initialized = true;
      self->OnInitialized();
      self->SetEnabled(self->_localVisibility);
      for (const auto& call : std::exchange(self->_waiting, {})) call();
    };
  }
  // Creates the renderer from its template: MakeRenderer<"renderers/TrapRenderer">()
  template <ConstantText Name>
  T& MakeRenderer() {
    SetRenderer(&CreateObject<Name, T>(GetWorld().template Service<TemplateLibrary>()));
    return *_renderer;
  }
  // Calls the function now, or as soon as the renderer exists.
  void OnceShown(std::function<void()> call) {
    if (_initialized) return call();
    _waiting.push_back(std::move(call));
  }
  // Returns the renderer and forgets it. This controller then shows nothing any more.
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
