#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/Names.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "metagame/TutorialConstants.h"

namespace Skelder {

enum class NavigationButtonType { Default, Selected, Disabled };

// "objects/ui/NavigationButton.json": a tab of the navigation bar. It can always be tapped, whatever it looks
// like.
class NavigationButtonView final : public BoundComponent {
public:
  void SetType(NavigationButtonType type);
  // How far the tab of the present menu reaches to the left, beyond the bar.
  void SetReach(float reach);
  Signal<>& OnClick() const { return _button->OnClick; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<Button> _button;
  std::array<Ref<SceneObject>, 3> _looks;  // by type
  std::vector<Ref<Image>> _icons;
  std::vector<Ref<Text>> _labels;

  // Set by the template.
  PictureName _icon;
  TextKey _text;

public:
  static constexpr auto Fields =
      FieldList(Field("Icon", &NavigationButtonView::_icon), Field("Text", &NavigationButtonView::_text));
};

// "objects/ui/NavigationView.json": the bar that leads to the other menus. It also fills the place behind a
// notch. On a very wide monitor, the scenery is visible on both sides of it.
class NavigationView final : public BoundComponent, public IFrameObserver {
public:
  enum class Tab : size_t { Home, Characters, Friends, Shop };

  // Marks the tab of the present menu, if there is one, even during the tutorial.
  void SetMarker(MetagameTutorialStepType step, std::optional<Tab> current);
  NavigationButtonView& Button(Tab tab) const { return *_buttons[static_cast<size_t>(tab)]; }
  void SetVisible(bool visible) { GetObject().SetActive(visible); }
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;
  void Bound() override { OnFrame(); }

private:
  Ref<SceneObject> _beyond;
  std::array<Ref<NavigationButtonView>, 4> _buttons;
  std::vector<Ref<SceneObject>> _dividers;  // between two tabs
};

}  // namespace Skelder
