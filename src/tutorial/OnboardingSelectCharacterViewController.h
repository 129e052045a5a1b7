#pragma once

#include "engine/Lifetime.h"
#include "screens/ViewControllerFactory.h"
#include "tutorial/OnboardingSelectCharacterView.h"

namespace Skelder {

// The very first screen: the player chooses one of three characters. Then the lesson begins.
class OnboardingSelectCharacterViewController final
    : public SceneViewControllerImplementation<OnboardingSelectCharacterView> {
public:
  explicit OnboardingSelectCharacterViewController(const ViewControllerFactory& screens);

protected:
  void Present() override;
  void Dismiss() override {}

private:
  void OnCharacterClicked(size_t index);
  void OnSelectElement(size_t index);
  void OnChangeCharacterWithSuccess(const std::string& character);
  void OnChangeCharacterWithoutSuccess(const std::string& code);
  void EnableSelectButtons(bool enable);

  const ViewControllerFactory& _screens;
  Lifetime _lifetime;
};

}  // namespace Skelder
