#include "engine/canvas/Register.h"

#include "engine/TemplateCall.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/ControlTint.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/ParticleGraphic.h"
#include "engine/canvas/TapGuard.h"

namespace Skelder {

void AddCanvasComponents(ComponentRegistry& registry) {
  registry.Add<RectTransform>("Rect");
  registry.Add<Canvas>();
  registry.Add<CanvasCamera>();
  registry.Add<AlphaGroup>();
  registry.Add<ControlTint>();
  registry.Add<Mask2D>("Mask");
  registry.Add<Image>();
  registry.Add<RawImage>();
  registry.Add<Surround>();
  registry.Add<ParticleGraphic>();
  registry.Add<Text>();
  registry.Add<Shadow>();
  registry.Add<OutlineEffect>("Outline");
  registry.Add<Button>();
  registry.Add<Toggle>();
  registry.Add<ToggleGroup>();
  registry.Add<Slider>();
  registry.Add<InputField>();
  registry.Add<ScrollView>();
  registry.Add<TapGuard>();
  registry.Add<LayoutGroup>("Layout");
  registry.Add<LayoutElement>();
  registry.Add<SizeFitter>();
  registry.Add<AspectRatioFitter>();
  AddCall(registry, "Button.Click", &Button::Click);
}

}  // namespace Skelder
