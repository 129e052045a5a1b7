/*
 * Creates the short message from its template. An object without the expected view is destroyed
 * before the failure is reported.
 */
#include "ui/BasicViewControllerFactory.h"

namespace Skelder {

IShortMessageView& BasicViewControllerFactory::CreateShortMessage() {
  SceneObject& made = _shortMessage.Templates->Create(_shortMessage.Name);
  if (auto* message = made.Get<IShortMessageView>()) return *message;
  made.GetWorld().Destroy(&made);
  ViewDetail::FailWithout(_shortMessage, "IShortMessageView");
}

}  // namespace Skelder
