#include "screens/friends/EnterCodePopup.h"

#include "ui/ConfirmWithEnter.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void EnterCodePopup::Bind(Elements& elements) {
  elements.Find("Title", _title);
  elements.Find("CodeLabel", _codeLabel);
  elements.Find("Code", _code);
  elements.Find("InputLabel", _inputLabel);
  elements.Find("InputField", _inputField);
  elements.Find("OkButton", _okButton);
  elements.Find("CloseButton", _closeButton);
}

void EnterCodePopup::Bound() {
  _title->Value = Localized(GetWorld(), _titleKey);
  _codeLabel->Value = Localized(GetWorld(), _codeLabelKey);
  _inputLabel->Value = Localized(GetWorld(), _inputLabelKey);
  _okButton->SetText(_okKey);
  _okButton->OnClick().ConnectForever([this] { OkAction(_inputField->Text()); });
  ConfirmWithEnter(_inputField->OnSubmitted, *_okButton);
  _closeButton->OnClick.ConnectForever([this] { CloseAction(); });
}

}  // namespace Skelder
