#include "ui/GenericPopup.h"

#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void GenericPopupView::Bind(Elements& elements) {
  elements.Find("HeadingText", _headingText);
  elements.Find("DescriptionTitleText", _descriptionTitleText);
  elements.Find("DescriptionText", _descriptionText);
  elements.Find("CloseButtonContainer", _closeButtonContainer);
  elements.Find("CloseButton", _closeButton);
  elements.Find("ButtonsContainer", _buttonsContainer);
  elements.Find("LeftButton", _leftButton);
  elements.Find("RightButton", _rightButton);
  elements.Find("SingleButton", _singleButton);
}

void GenericPopupView::ShowTexts(const std::string& heading, const std::string& descriptionTitle,
                                 const std::string& description) {
  _headingText->Show(heading);
  _descriptionTitleText->Show(descriptionTitle);
  _descriptionTitleText->GetObject().SetActive(!descriptionTitle.empty());
  _descriptionText->Show(description);
}

void GenericPopupView::ShowButton(GlobalButton& button, const std::string& text, GlobalButtonType type,
                                  Callback callback) {
  button.GetObject().SetActive(true);
  button.SetText(text);
  button.SetType(type);
  button.OnClick().Clear();
  button.OnClick().ConnectForever([this, callback = std::move(callback)] {
    SoundsManager::Play(SoundType::ButtonCommon, GetObject());
    if (callback) callback();
  });
}

void GenericPopupView::ShowClose(Callback callback) {
  _closeButtonContainer->SetActive(callback != nullptr);
  _closeButton->OnClick.Clear();
  if (!callback) return;
  _closeButton->OnClick.ConnectForever(std::move(callback));
}

void GenericPopupView::SetupTwoButtons(const std::string& heading, const std::string& descriptionTitle,
                                       const std::string& description, const std::string& leftButtonText,
                                       const std::string& rightButtonText, GlobalButtonType leftButtonType,
                                       GlobalButtonType rightButtonType, Callback leftButtonClickCallback,
                                       Callback rightButtonClickCallback, Callback closeButtonClickCallback) {
  ShowTexts(heading, descriptionTitle, description);
  _buttonsContainer->SetActive(true);
  _singleButton->GetObject().SetActive(false);
  const bool canClose = closeButtonClickCallback != nullptr;
  ShowClose(std::move(closeButtonClickCallback));
  // Without a close button, the back key does what the left button does.
  if (!canClose && leftButtonClickCallback) _closeButton->OnClick.ConnectForever(leftButtonClickCallback);
  ShowButton(*_leftButton, leftButtonText, leftButtonType, std::move(leftButtonClickCallback));
  ShowButton(*_rightButton, rightButtonText, rightButtonType, std::move(rightButtonClickCallback));
}

void GenericPopupView::SetupSingleButton(const std::string& heading, const std::string& descriptionTitle,
                                         const std::string& description, const std::string& singleButtonText,
                                         GlobalButtonType singleButtonType,
                                         Callback singleButtonClickCallback,
                                         Callback closeButtonClickCallback) {
  ShowTexts(heading, descriptionTitle, description);
  _buttonsContainer->SetActive(true);
  _leftButton->GetObject().SetActive(false);
  _rightButton->GetObject().SetActive(false);
  ShowButton(*_singleButton, singleButtonText, singleButtonType, std::move(singleButtonClickCallback));
  ShowClose(std::move(closeButtonClickCallback));
}

void GenericPopupView::SetupNoButton(const std::string& heading, const std::string& descriptionTitle,
                                     const std::string& description, Callback closeButtonClickCallback) {
  ShowTexts(heading, descriptionTitle, description);
  _buttonsContainer->SetActive(false);
  ShowClose(std::move(closeButtonClickCallback));
}

// Short message

void ShortMessageView::Bound() {
  _group = &_messageObj->GetOrAdd<AlphaGroup>();
  _rectTransform = &_messageObj->GetOrAdd<RectTransform>();
  _text = _messageObj->GetInChildren<Text>();
  if (!_text) throw ContentError(GetObject().Name + ": expected a Text on or below \"Message\"");
  _messageObj->SetActive(false);
}

void ShortMessageView::SetPosition(float height) {
  _rectTransform->SetAnchoredPosition({_rectTransform->AnchoredPosition().x, height});
}

void ShortMessageView::Setup(const std::string& message) {
  // All messages appear at the same place, so only the latest can be read.
  for (ShortMessageView* other : GetWorld().FindAll<ShortMessageView>())
    if (other != this) GetWorld().Destroy(&other->GetObject());
  _text->Value = Localized(GetWorld(), message);
  _messageObj->SetActive(true);
  SetPosition(_offsetPosition);
  SetOpacity(0);

  auto fade = [this](float from, float to, float seconds, Ease ease) {
    return TweenValue<float>(GetObject(), from, to, seconds, [this](float alpha) { SetOpacity(alpha); })
        .SetEase(ease);
  };
  _showAnimation.Kill();
  auto show = NewSequence(GetObject());
  show.Append(fade(0, 1, _fadeInDuration, Ease::InCubic))
      .AppendInterval(_visibleDuration)
      .Append(fade(1, 0, _fadeOutDuration, Ease::OutCubic));
  _showAnimation = show;

  _moveAnimation.Kill();
  _moveAnimation =
      TweenValue<float>(GetObject(), _offsetPosition, _offsetPosition + _movementDistance,
                        _fadeOutDuration + _visibleDuration, [this](float height) { SetPosition(height); })
          .SetEase(Ease::InOutQuad);

  GetWorld().After(
      _fadeInDuration + _fadeOutDuration + _visibleDuration, [this] { GetWorld().Destroy(&GetObject()); },
      this);
}

}  // namespace Skelder
