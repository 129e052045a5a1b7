#pragma once

#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// "objects/ui/DialogView.json" for the lesson and "objects/ui/TutorialContextualTipView.json" for tips: a
// sentence above the match. It doesn't block touches.
class DialogView final : public BoundComponent {
public:
  // The dialog appears anew with each text. "" hides it.
  void SetDialogText(const std::string& text) {
    GetObject().SetActive(false);
    _dialogText->Value = text;
    GetObject().SetActive(!text.empty());
  }
  const std::string& DialogText() const { return _dialogText->Value; }

protected:
  void Bind(Elements& elements) override { elements.Find("DialogText", _dialogText); }
  void Bound() override { GetObject().SetActive(false); }

private:
  Ref<Text> _dialogText;
};

}  // namespace Skelder
