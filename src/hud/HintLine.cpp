#include "hud/HintLine.h"

namespace Skelder {

void HintLine::Say(const std::string& text) {
  GetObject().SetActive(!text.empty());
  if (!text.empty()) _text->Value = text;
}

void HintLine::Show(const std::string& text) {
  constexpr double toRead = 2;
  _passing.Kill();
  Say(text);
  _passing = DelayedCall(GetObject(), toRead, [this] { Say(_lasting); });
}

void HintLine::SetLasting(const std::string& text) {
  _lasting = text;
  if (!_passing.IsAlive()) Say(text);
}

}  // namespace Skelder
