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
  // Lines about the player are told apart by their colour.
  void AddTextToScroll(const std::string& line, bool isAboutPlayer = false);
  // Seconds that a line stays at least before it fades; every movement takes a part of it.
  double WaitInterval() const;

private:
  Routine UpdateStringList();

  struct Line {
    Ref<Text> Shown;
    double Since = 0;  // game time
  };
  std::string _line;  // the template of one, with a Text
  Color _aboutPlayer;
  std::vector<Line> _showing;
  bool _isUpdating = false;

public:
  static constexpr auto Fields = FieldList(Field("Line", &TextScrollerView::_line),
                                           Field("AboutPlayer", &TextScrollerView::_aboutPlayer));
};

}  // namespace Skelder
