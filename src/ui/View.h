#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// The root component of a screen's objects, which holds its widgets. Views form a tree beside that of their
// controllers: each is drawn above its parent.
class View : public BoundComponent {
public:
  View* parent() const { return _parentView.Get(); }
  // Null takes it out of its parent.
  virtual void AddAsSubview(View* parentView) = 0;
  virtual float GetDepth() const = 0;

protected:
  void Bind(Elements&) override {}
  Ref<View> _parentView;
};

// A view with a canvas and a camera of its own.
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

// A view that lies on its parent's canvas.
class RegularView : public View {
public:
  void AddAsSubview(View* parentView) override;
  // Throws std::logic_error without a parent.
  float GetDepth() const override;
};

}  // namespace Skelder
