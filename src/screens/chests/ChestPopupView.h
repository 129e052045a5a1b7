#pragma once

#include "engine/canvas/Controls.h"
#include "metagame/MetagameConfigCollection.h"
#include "screens/lobby/LeagueBadgeView.h"
#include "ui/Buttons.h"
#include "ui/Overlayer.h"
#include "ui/View.h"

namespace Skelder {

enum class ChestState : int32_t {
  None = 0,
  CanUnlock = 1,
  Unlocking = 2,
  OtherUnlocking = 3,
  ReadyToOpen = 4
};

// Shows what is in a chest and how it can be opened. The height of its panel depends on its content.
class ChestPopupView final : public CanvasView, public IFrameObserver {
public:
  void SetupChest(const std::string& sprite, const std::string& name);
  void SetupLeague(int32_t league, const std::string& sprite) { _leagueBadgeView->Setup(league, sprite); }
  void SetupContent(const ChestPopupInfo& info, bool canHoldNewCharacter);
  void SetupState(ChestState state);
  void SetTimeToUnlock(int64_t seconds);
  void SetUnlockingTimeLeft(int64_t seconds);
  void SetOpenNowGems(int32_t gems);

  PrimaryButton& OpenNowButton() const { return *_openNow; }
  PrimaryButton& StartUnlockButton() const { return *_startUnlock; }
  Button& CloseButton() const { return *_close; }
  RelayOverlay& Relay() const { return *_relayOverlay; }
  Overlayer& TutorialOverlayer() const { return *_tutorialOverlayer; }

  std::function<void()> OnUpdate;  // called in each frame
  void OnFrame() override {
    if (const auto update = OnUpdate) update();
  }

protected:
  void Bind(Elements& elements) override;

private:
  void SetupAtLeast(SceneObject& panel, Text& label, const char* text, int32_t count);

  Ref<RelayOverlay> _relayOverlay;
  Ref<Overlayer> _tutorialOverlayer;
  Ref<Text> _titleLabel, _newCharLabel, _softLabel, _goodiesLabel, _rareAtLeastLabel, _epicAtLeastLabel;
  Ref<LeagueBadgeView> _leagueBadgeView;
  Ref<Image> _chestImage;
  Ref<SceneObject> _newCharRow, _rarityContainer, _rarePanel, _epicPanel;
  Ref<SceneObject> _unlockTimePanel, _startUnlockContainer;
  Ref<Text> _otherUnlockInProgressLabel, _unlockTimeLabel;
  Ref<PrimaryButton> _openNow, _startUnlock;
  Ref<Button> _close;
};

}  // namespace Skelder
