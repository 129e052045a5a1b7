#pragma once

#include "screens/Menus.h"
#include "screens/chests/ChestPopupView.h"

namespace Skelder {

class ChestPopupViewController final : public SceneViewControllerImplementation<ChestPopupView>,
                                       public IChestPopupViewController {
public:
  ChestPopupViewController(const ViewControllerFactory& screens, int32_t slot);

  void SetRelayTarget(RectTransform& target) override;
  void SetupTutorial() override;
  void Dismiss() override {}

protected:
  void Present() override;
  void OnBackPressed() override { Close(); }

private:
  // The chest in the cache, or null if the slot is empty.
  const MetagameChest* Chest() const;
  ChestState GetState() const;
  void Refresh();
  void ShowTimeLeft(int64_t seconds);
  void StartUnlockingChest();
  void LeadTo(PrimaryButton& button);
  void TryOpenChest();
  void OpenMatchChest();
  void Close();

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  const int32_t _slot;
  ChestState _state = ChestState::None;
  bool _isTutorial = false;
};

}  // namespace Skelder
