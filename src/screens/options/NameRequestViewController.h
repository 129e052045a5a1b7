#pragma once

#include "engine/canvas/Controls.h"
#include "screens/ViewControllerFactory.h"
#include "ui/Buttons.h"

namespace Skelder {

// "objects/ui/NameRequestView.json"
class NameRequestView final : public CanvasView {
public:
  Ref<InputField> Name;
  Ref<GlobalButton> ConfirmButton;

protected:
  void Bind(Elements& elements) override {
    elements.Find("InputField", Name);
    elements.Find("ConfirmButton", ConfirmButton);
  }
};

// Asks for the player's name until the backend accepts one.
class NameRequestViewController final : public SceneViewControllerImplementation<NameRequestView> {
public:
  explicit NameRequestViewController(const ViewControllerFactory& screens);

protected:
  void Present() override { FocusName(); }
  void Dismiss() override {}
  void OnBackPressed() override;

private:
  void FocusName();
  void OnEditName(const std::string& name);
  void ChangeName();
  void OnNameChanged();
  void OnFailed(const std::string& code);
  void ShowError();

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  std::string _name;
  Connection _reload;
  Lifetime _lifetime;
};

}  // namespace Skelder
