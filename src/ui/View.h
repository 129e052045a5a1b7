#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// The root component of a screen's objects. It has references to the screen's elements. Views form the same
// tree as their controllers, and each view is drawn above its parent.
class View : public BoundComponent {
public:
  View* parent() const { return _parentView.Get(); }
  // Null removes it from its parent.
  virtual void AddAsSubview(View* parentView) = 0;
  virtual float GetDepth() const = 0;

protected:
  void Bind(Elements&) override {}
  Ref<View> _parentView;
};

// A view with its own canvas and camera.
class CanvasView : public View {
public:
  Skelder::Canvas& Canvas() const { return *_canvas; }
  CanvasCamera& Camera() const { return _canvas->Camera(); }

  void AddAsSubview(View* parentView) override;
  float GetDepth() const override { return Camera().Depth; }

protected:
  void ValuesSet() override;
  void Awake() override;

private:
  Ref<Skelder::Canvas> _canvas;
};

// A view on the canvas of its parent.
class RegularView : public View {
public:
  void AddAsSubview(View* parentView) override;
  // Throws std::logic_error if it has no parent.
  float GetDepth() const override;
};

}  // namespace Skelder
