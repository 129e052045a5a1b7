#pragma once

#include <string>

#include "engine/Names.h"
#include "ui/Buttons.h"
#include "ui/View.h"

namespace Skelder {

// "objects/ui/InviteView.json": a request that the player accepts or rejects. If the player can also leave it
// open, the template adds a "CloseButton".
class InviteView final : public CanvasView {
public:
  Ref<Text> InviteText;
  Ref<GlobalButton> AcceptButton, RejectButton;
  Ref<Button> CloseButton;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<Text> _title;

  // Set by the template.
  TextKey _titleKey;

public:
  static constexpr auto Fields = FieldList(Field("Title", &InviteView::_titleKey));
};

}  // namespace Skelder
