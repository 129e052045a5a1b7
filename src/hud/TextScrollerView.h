#pragma once

#include <vector>

#include "engine/Names.h"
#include "engine/Routine.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// "objects/ui/KillFeedLine.json": one line of news.
class TextScrollerLine final : public BoundComponent {
public:
  Ref<Skelder::Text> Text;

protected:
  void Bind(Elements& elements) override { elements.Find("Text", Text); }
};

// Shows the last few lines of news. New lines appear at the bottom, and the oldest disappears at the top. The
// more lines there are, the faster they disappear.
class TextScrollerView final : public Component {
public:
  // Lines about the local player have another colour.
  void AddTextToScroll(const std::string& line, bool isAboutPlayer = false);
  // The shortest time in seconds that a line is visible before it fades. The animations take shares of this
  // time.
  double WaitInterval() const;

private:
  Routine UpdateStringList();

  struct Line {
    Ref<SceneObject> Shown;
    double Since = 0;  // game time in seconds
  };
  TemplateOf<TextScrollerLine> _line;  // stands where the first line appears
  Color _aboutPlayer;
  std::vector<Line> _showing;
  bool _isUpdating = false;

public:
  static constexpr auto Fields = FieldList(Field("Line", &TextScrollerView::_line),
                                           Field("AboutPlayer", &TextScrollerView::_aboutPlayer));
};

}  // namespace Skelder
