#include "screens/winner/GameplayWinnerView.h"

#include "core/AnyCharacter.h"
#include "core/CharactersConfigObject.h"
#include "core/GameSkillsConfig.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/view/Camera.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/ConfirmWithEnter.h"
#include "ui/LocalizedText.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

void WinnerStatsView::Bind(Elements& elements) {
  elements.Find("LevelLabel", _levelLabel);
  elements.Find("PositionLabel", _positionLabel);
  elements.Find("NameLabel", _nameLabel);
  elements.Find("CharSubtitleLabel", _charSubtitleLabel);
  elements.Find("KillsNumberLabel", _killsNumberLabel);
  elements.Find("FirstWeapon", _weaponFrames[0]);
  elements.Find("SecondWeapon", _weaponFrames[1]);
  elements.Find("ThirdWeapon", _weaponFrames[2]);
  elements.Find("FirstWeaponImage", _weaponImages[0]);
  elements.Find("SecondWeaponImage", _weaponImages[1]);
  elements.Find("ThirdWeaponImage", _weaponImages[2]);
  elements.Find("MatchStatsContainer", _matchStatsContainer);
  elements.Find("LevelContainer", _levelContainer);
  elements.Find("PositionContainer", _positionContainer);
  elements.Find("InputFieldContainer", _inputFieldContainer);
  elements.Find("InputField", _inputField);
}

void WinnerStatsView::ShowParts(bool position, bool statistics, bool input) {
  _positionContainer->SetActive(position);
  _matchStatsContainer->SetActive(statistics);
  _levelContainer->SetActive(statistics);
  _inputFieldContainer->SetActive(input);
}

void WinnerStatsView::Setup(const MatchFinishedStruct& winner, const CharactersConfigObject& characters,
                            const GameSkillsConfig& skills) {
  ShowParts(true, true, false);
  _nameLabel->Value = winner.WinnerName;
  _levelLabel->Value = Localized(GetWorld(), "char_level", {std::to_string(winner.WinnerCharLevel + 1)});
  _positionLabel->Value = "1";
  _charSubtitleLabel->Value = Localized(GetWorld(), "the_king_of_the_zoo");
  _killsNumberLabel->Value = std::to_string(winner.WinnerKills);
  // A weapon that this version of the game doesn't know looks like an empty slot.
  const CharacterObject* character = AnyCharacter(characters, winner.WinnerCharacterKey);
  for (size_t i = 0; i < _weaponImages.size(); i++) {
    const auto rarity =
        static_cast<SkillRarity>(i < winner.WeaponsRarity.size() ? winner.WeaponsRarity[i] : 0);
    const bool isKnown =
        rarity != SkillRarity::None && IsKnown(rarity) && character && i < character->Weapons.size();
    _weaponImages[i]->GetObject().SetActive(isKnown);
    _weaponFrames[i]->BorderColor =
        skills.GetRarityColor(isKnown ? rarity : SkillRarity::None).WithAlpha(isKnown ? 1 : 0.25f);
    if (isKnown)
      _weaponImages[i]->Sprite =
          skills.GetFirstSubCategorySkillObject(character->Weapons[i]->Category()).GetSpriteRarity(rarity);
  }
}

void WinnerStatsView::SetupGuardWon() {
  ShowParts(true, false, false);
  _positionLabel->Value = "1";
  _nameLabel->Value = Localized(GetWorld(), "zookeeper");
  _charSubtitleLabel->Value = Localized(GetWorld(), "guards_won");
  // No level is shown beside the line, so it can be as wide as the name above it.
  _charSubtitleLabel->Get<RectTransform>()->SetWidth(_nameLabel->Get<RectTransform>()->Size().x);
}

void WinnerStatsView::SetupTutorialView(const std::string& deviceName) {
  constexpr int longestName = 10;
  ShowParts(false, false, true);
  _inputField->CharacterLimit = longestName;
  if (!deviceName.empty()) _inputField->SetText(deviceName);
  _nameLabel->Value = Localized(GetWorld(), "tutorial_welcome_kozzu");
  _charSubtitleLabel->Value = Localized(GetWorld(), "tutorial_please_pick_your_name");
  // Move them to the middle, because no position is shown beside them.
  for (const Text* label : {_nameLabel.Get(), _charSubtitleLabel.Get()}) {
    auto& rect = *label->Get<RectTransform>();
    const float room = rect.GetObject().Parent()->Get<RectTransform>()->Size().x;
    rect.SetAnchoredPosition({(room - rect.Size().x) / 2, rect.AnchoredPosition().y});
  }
}

void WinnerStatsView::FocusInputField(double delay) {
  DelayedCall(GetObject(), delay, [this] { GetWorld().Service<CanvasSystem>().Focus(_inputField.Get()); });
}

void GameplayWinnerBackgroundView::Bind(Elements& elements) {
  elements.Find("BackgroundPanel", _backgroundPanel);
  elements.Find("TopPanel", _topPanel);
  elements.Find("BottomPanel1", _bottomPanel1);
  elements.Find("BottomPanel2", _bottomPanel2);
}

void GameplayWinnerBackgroundView::ShowMatch(bool isShown, bool withItems) {
  constexpr float ofItems = 200;
  _backgroundPanel->GetObject().SetActive(isShown);
  if (withItems) return;
  _backgroundPanel->SetSize(_backgroundPanel->Size() - Vec2{0, ofItems});
  _backgroundPanel->SetAnchoredPosition(_backgroundPanel->AnchoredPosition() + Vec2{0, ofItems / 2});
}

double GameplayWinnerBackgroundView::StartAnim() {
  // A panel that covers the whole width is a little wider than the screen.
  const float away = std::max(3000.f, ScreenSettings::Of(GetWorld()).CanvasSize().x + 100);
  AnimateMove(*_backgroundPanel, -away, 0.5, 1.9);
  AnimateMove(*_topPanel, away, 0.4, 2.3);
  AnimateMove(*_bottomPanel1, -away, 0.4, 2.5);
  AnimateMove(*_bottomPanel2, away, 0.4, 2.2);
  return 2.9;
}

void GameplayWinnerBackgroundView::AnimateMove(RectTransform& rect, float offset, double duration,
                                               double delay) {
  const Vec2 home = rect.AnchoredPosition();
  auto place = [&rect, home](float x) { rect.SetAnchoredPosition({x, home.y}); };
  place(home.x + offset);
  TweenValue<float>(rect.GetObject(), home.x + offset, home.x, duration, place).SetDelay(delay);
}

void GameplayWinnerView::Bind(Elements& elements) {
  elements.Find("WinnerStatsView", Stats);
  elements.Find("EquipView", EquipView);
  elements.Find("ContinueButton", ContinueButton);
  elements.Find("Background", _backgroundView);
  elements.Find("WinnerImage", _winnerImage);
}

void GameplayWinnerView::SetupWinnerTexture(const RenderTexture* texture) {
  _winnerImage->GetObject().SetActive(texture != nullptr);
  if (!texture) return;
  _winnerImage->Texture = texture->Id;
  _winnerImage->GetObject().GetOrAdd<AspectRatioFitter>().Ratio =
      static_cast<float>(texture->Setup.Width) / static_cast<float>(texture->Setup.Height);
}

void GameplayWinnerView::SetupContinue(Callback continueClick) {
  if (continueClick) ContinueButton->OnClick().ConnectForever(std::move(continueClick));
}

void GameplayWinnerView::AskForName() {
  Stats->SetupTutorialView("");
  ConfirmWithEnter(Stats->OnNameSubmitted(), *ContinueButton);
}

double GameplayWinnerView::StartAnim() {
  SoundsManager::SetState(GetWorld(), "Combat", "Win");
  return _backgroundView->StartAnim();
}

}  // namespace Skelder
