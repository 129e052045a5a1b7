#pragma once

#include <vector>

#include "engine/Routine.h"
#include "engine/Template.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// The last few lines of news. New ones come in at the bottom, and the oldest leaves at the top; the more
// there are, the faster they go.
class TextScrollerView final : public Component {
public:
  void AddTextToScroll(const std::string& line);
  // Seconds that a line stays before it fades; every movement takes a part of it.
  double WaitInterval() const;

private:
  Routine UpdateStringList();

  std::string _line;  // the template of one, with a Text
  std::vector<Ref<Text>> _showing;
  bool _isUpdating = false;

public:
  static constexpr auto Fields = FieldList(Field("Line", &TextScrollerView::_line));
};

}  // namespace Skelder
