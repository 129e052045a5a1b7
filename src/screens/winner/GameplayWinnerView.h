#pragma once

#include <array>
#include <functional>

#include "engine/canvas/Controls.h"
#include "match/MatchRefereeObserver.h"
#include "screens/lobby/EquippedLoadoutView.h"
#include "ui/Buttons.h"
#include "ui/View.h"

namespace Skelder {

class GameSkillsConfig;
class RenderTexture;
struct CharactersConfigObject;

// The winner's name and its match.
class WinnerStatsView final : public BoundComponent {
public:
  void Setup(const MatchFinishedStruct& winner, const CharactersConfigObject& characters,
             const GameSkillsConfig& skills);
  void SetupGuardWon();
  // Asks a new player for a name. The field first contains `deviceName`.
  void SetupTutorialView(const std::string& deviceName);
  void FocusInputField(double delay);
  const std::string& InputName() const { return _inputField->Text(); }
  // Also when the player leaves the field otherwise than by Enter
  Signal<const std::string&>& OnNameSubmitted() { return _inputField->OnSubmitted; }

protected:
  void Bind(Elements& elements) override;

private:
  void ShowParts(bool position, bool statistics, bool input);

  Ref<Text> _levelLabel, _positionLabel, _nameLabel, _charSubtitleLabel, _killsNumberLabel;
  std::array<Ref<Image>, 3> _weaponFrames, _weaponImages;
  Ref<SceneObject> _matchStatsContainer, _levelContainer, _positionContainer, _inputFieldContainer;
  Ref<InputField> _inputField;
};

// Four panels that move in around the winner.
class GameplayWinnerBackgroundView final : public BoundComponent {
public:
  // Returns the seconds until the last panel is in its place.
  double StartAnim();
  // Shows the panel with the winner's statistics. Without items, the panel is lower. A guard has no panel.
  void ShowMatch(bool isShown, bool withItems);

protected:
  void Bind(Elements& elements) override;

private:
  static void AnimateMove(RectTransform& rect, float offset, double duration, double delay);
  Ref<RectTransform> _backgroundPanel, _topPanel, _bottomPanel1, _bottomPanel2;
};

class GameplayWinnerView final : public CanvasView {
public:
  using Callback = std::function<void()>;

  Ref<WinnerStatsView> Stats;
  Ref<EquippedLoadoutView> EquipView;
  Ref<GlobalButton> ContinueButton;

  void SetupWinnerTexture(const RenderTexture* texture);
  void ShowMatch(bool isShown, bool withItems) { _backgroundView->ShowMatch(isShown, withItems); }
  // Each of these also sets what the button does.
  void SetupContinue(Callback continueClick);
  // Asks a new player for a name, and goes on when it is entered.
  void AskForName();
  double StartAnim();

protected:
  void Bind(Elements& elements) override;

private:
  Ref<GameplayWinnerBackgroundView> _backgroundView;
  Ref<RawImage> _winnerImage;
};

}  // namespace Skelder
