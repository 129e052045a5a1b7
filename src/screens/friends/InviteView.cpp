#include "screens/friends/InviteView.h"

#include "ui/LocalizedText.h"

namespace Skelder {

void InviteView::Bind(Elements& elements) {
  elements.Find("Title", _title);
  elements.Find("InviteText", InviteText);
  elements.Find("AcceptButton", AcceptButton);
  elements.Find("RejectButton", RejectButton);
  elements.FindIfAny("CloseButton", CloseButton);
}

void InviteView::Bound() {
  _title->Value = Localized(GetWorld(), _titleKey);
}

}  // namespace Skelder
