#pragma once

#include <memory>
#include <vector>

#include "debug/DebugOptionsTable.h"
#include "engine/canvas/RectTransform.h"
#include "engine/view/CanvasBackend.h"

struct ImDrawData;
struct ImGuiContext;

namespace Skelder {

// Shows the table of debug options as long as this object exists.
class DebugPanel {
public:
  DebugPanel(World& world, const IWindow& window, ICanvasBackend& canvas);
  ~DebugPanel();
  DebugPanel(const DebugPanel&) = delete;

  // Called once per frame. Takes the window's input and carries out what the tester changes and presses.
  void Update();

  // Whether the panel covers this place on the screen
  bool Covers(Vec2 place) const { return _area.Contains(place); }
  // Whether the tester has typed into one of its fields in this frame
  bool TakesKeys() const;

  const ImDrawData& Drawn() const;

private:
  struct End {
    void operator()(ImGuiContext* context) const;
  };
  void LoadFont(int screenHeight);
  void Point(Vec2 place);
  void ReadKeys();
  void Step();
  void Show();
  void Show(const DebugOption& option);
  void PlaceInLine(float width);

  World& _world;
  const IWindow& _window;
  ICanvasBackend& _canvas;
  const std::vector<DebugOption> _options;
  const std::unique_ptr<ImGuiContext, End> _context;
  TextureId _font = 0;
  int _fontForHeight = 0;
  double _steppedAt;
  Area _area;
};

}  // namespace Skelder
