#pragma once

#include "engine/Tween.h"
#include "ui/Buttons.h"
#include "ui/LocalizedText.h"
#include "ui/ViewController.h"

namespace Skelder {

// The dialog for errors, confirmations and notices. Its texts are keys; a key that no language has is shown
// as it is. The callbacks must close the dialog with DismissAndDestroy. Without a callback, a button only
// plays its sound.
class IGenericPopupViewController : public virtual IViewController {
public:
  using Callback = std::function<void()>;

  virtual void SetupTwoButtons(const std::string& heading, const std::string& descriptionTitle,
                               const std::string& description, const std::string& leftButtonText,
                               const std::string& rightButtonText, GlobalButtonType leftButtonType,
                               GlobalButtonType rightButtonType, Callback leftButtonClickCallback,
                               Callback rightButtonClickCallback, Callback closeButtonClickCallback) = 0;
  virtual void SetupSingleButton(const std::string& heading, const std::string& descriptionTitle,
                                 const std::string& description, const std::string& singleButtonText,
                                 GlobalButtonType singleButtonType, Callback singleButtonClickCallback,
                                 Callback closeButtonClickCallback) = 0;
  virtual void SetupNoButton(const std::string& heading, const std::string& descriptionTitle,
                             const std::string& description, Callback closeButtonClickCallback) = 0;
};

// "objects/ui/GenericPopupView.json"
class GenericPopupView final : public CanvasView {
public:
  using Callback = IGenericPopupViewController::Callback;

  // Each of these replaces the previous texts and callbacks. The close button only appears if it has a
  // callback.
  void SetupTwoButtons(const std::string& heading, const std::string& descriptionTitle,
                       const std::string& description, const std::string& leftButtonText,
                       const std::string& rightButtonText, GlobalButtonType leftButtonType,
                       GlobalButtonType rightButtonType, Callback leftButtonClickCallback,
                       Callback rightButtonClickCallback, Callback closeButtonClickCallback);
  void SetupSingleButton(const std::string& heading, const std::string& descriptionTitle,
                         const std::string& description, const std::string& singleButtonText,
                         GlobalButtonType singleButtonType, Callback singleButtonClickCallback,
                         Callback closeButtonClickCallback);
  void SetupNoButton(const std::string& heading, const std::string& descriptionTitle,
                     const std::string& description, Callback closeButtonClickCallback);
  // Does what the close button does, if there is one.
  void Close() { _closeButton->OnClick(); }

protected:
  void Bind(Elements& elements) override;

private:
  void ShowTexts(const std::string& heading, const std::string& descriptionTitle,
                 const std::string& description);
  void ShowButton(GlobalButton& button, const std::string& text, GlobalButtonType type, Callback callback);
  void ShowClose(Callback callback);

  Ref<LocalizedText> _headingText, _descriptionTitleText, _descriptionText;
  Ref<SceneObject> _closeButtonContainer;
  Ref<Button> _closeButton;
  Ref<SceneObject> _buttonsContainer;
  Ref<GlobalButton> _leftButton, _rightButton, _singleButton;
};

class GenericPopupViewController final : public ViewControllerImplementation<GenericPopupView>,
                                         public IGenericPopupViewController {
public:
  explicit GenericPopupViewController(TemplateLibrary& templates)
      : ViewControllerOf(ViewTemplate<"ui/GenericPopupView">{templates}) {}

  void SetupTwoButtons(const std::string& heading, const std::string& descriptionTitle,
                       const std::string& description, const std::string& leftButtonText,
                       const std::string& rightButtonText, GlobalButtonType leftButtonType,
                       GlobalButtonType rightButtonType, Callback leftButtonClickCallback,
                       Callback rightButtonClickCallback, Callback closeButtonClickCallback) override {
    _view->SetupTwoButtons(heading, descriptionTitle, description, leftButtonText, rightButtonText,
                           leftButtonType, rightButtonType, std::move(leftButtonClickCallback),
                           std::move(rightButtonClickCallback), std::move(closeButtonClickCallback));
  }
  void SetupSingleButton(const std::string& heading, const std::string& descriptionTitle,
                         const std::string& description, const std::string& singleButtonText,
                         GlobalButtonType singleButtonType, Callback singleButtonClickCallback,
                         Callback closeButtonClickCallback) override {
    _view->SetupSingleButton(heading, descriptionTitle, description, singleButtonText, singleButtonType,
                             std::move(singleButtonClickCallback), std::move(closeButtonClickCallback));
  }
  void SetupNoButton(const std::string& heading, const std::string& descriptionTitle,
                     const std::string& description, Callback closeButtonClickCallback) override {
    _view->SetupNoButton(heading, descriptionTitle, description, std::move(closeButtonClickCallback));
  }

protected:
  void Present() override {}
  void Dismiss() override {}
  void OnBackPressed() override { _view->Close(); }
};

// A short message that appears, moves up, fades and destroys itself.
class IShortMessageView {
public:
  virtual ~IShortMessageView() = default;
  virtual void Setup(const std::string& message) = 0;
};

// "objects/ui/ShortMessageView.json"
class ShortMessageView final : public RegularView, public IShortMessageView {
public:
  void Setup(const std::string& message) override;
  void SetOpacity(float opacity) { _group->Alpha = opacity; }
  void SetPosition(float height);

protected:
  void Bind(Elements& elements) override { elements.Find("Message", _messageObj); }
  void Bound() override;

private:
  Ref<SceneObject> _messageObj;
  Ref<Text> _text;
  Ref<AlphaGroup> _group;
  Ref<RectTransform> _rectTransform;
  Tween _showAnimation, _moveAnimation;
  // In seconds and canvas units.
  float _fadeInDuration = 0.15f, _fadeOutDuration = 0.3f, _visibleDuration = 1.5f;
  float _movementDistance = 30, _offsetPosition = 454;

public:
  static constexpr auto Fields = FieldList(Field("FadeInDuration", &ShortMessageView::_fadeInDuration),
                                           Field("FadeOutDuration", &ShortMessageView::_fadeOutDuration),
                                           Field("VisibleDuration", &ShortMessageView::_visibleDuration),
                                           Field("MovementDistance", &ShortMessageView::_movementDistance),
                                           Field("OffsetPosition", &ShortMessageView::_offsetPosition));
};

}  // namespace Skelder
