#include "debug/DebugView.h"

#include <algorithm>
#include <imgui.h>
#include <vector>

namespace Skelder {

namespace {
constexpr Key PanelKey = Key::F1;
}

void DebugView::PollInput() {
  _window.PollInput();
  for (const KeyEvent& key : _window.Input().Keys) {
    if (key.Which != PanelKey || !key.Down || key.IsRepeat) continue;
    _panel = _panel ? nullptr : std::make_unique<DebugPanel>(_world, _window, _canvas);
  }
  _hasTaken = _panel || !_fingers.empty() || !_keys.empty();
  if (_panel) _panel->Update();
  if (_hasTaken) TakeFromGame();
  ShareTextInput();
}

void DebugView::TakeFromGame() {
  const auto covers = [&](Vec2 place) { return _panel && _panel->Covers(place); };
  const bool takesKeys = _panel && _panel->TakesKeys();
  const auto takes = [](auto& taken, auto which, bool begins, bool ends, bool isPanels) {
    if (begins) isPanels ? (void)taken.insert(which) : (void)taken.erase(which);
    return ends ? taken.erase(which) > 0 : taken.contains(which);
  };
  _left = _window.Input();
  std::erase_if(_left.Touches, [&](const Touch& touch) {
    const bool ends = touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled;
    return takes(_fingers, touch.Finger, touch.Phase == TouchPhase::Began, ends, covers(touch.Position));
  });
  std::erase_if(_left.Keys, [&](const KeyEvent& key) {
    return takes(_keys, key.Which, key.Down && !key.IsRepeat, !key.Down, takesKeys);
  });
  // Keys that were held before are let go for as long as the tester types.
  std::erase_if(_left.HeldKeys, [&](Key key) { return takesKeys || _keys.contains(key); });
  if (takesKeys) _left.Text.clear();
  if (covers(_left.MousePosition)) _left.Wheel = 0;
}

void DebugView::StartTextInput() {
  _gameWantsText = true;
  _window.StartTextInput();
}

void DebugView::StopTextInput() {
  _gameWantsText = false;
  if (!_panelWantsText) _window.StopTextInput();
}

void DebugView::ShareTextInput() {
  const bool wants = _panel && _panel->TakesKeys();
  if (std::exchange(_panelWantsText, wants) == wants || _gameWantsText) return;
  wants ? _window.StartTextInput() : _window.StopTextInput();
}

// The backend shows only its last call, so the panel goes out with the game's own canvas.
void DebugView::Draw(std::span<ImDrawList* const> lists, Vec2 size) {
  std::vector<ImDrawList*> all(lists.begin(), lists.end());
  if (_panel) {
    const ImDrawData& panel = _panel->Drawn();
    for (int i = 0; i < panel.CmdListsCount; i++) all.push_back(panel.CmdLists[i]);
  }
  _canvas.Draw(all, size);
}

}  // namespace Skelder
