#include "debug/DebugPanel.h"

#include <algorithm>
#include <array>
#include <imgui.h>

namespace Skelder {

namespace {

// The keys that edit text.
constexpr std::pair<ImGuiKey_, Key> EditingKeys[] = {{ImGuiKey_LeftArrow, Key::Left},
                                                     {ImGuiKey_RightArrow, Key::Right},
                                                     {ImGuiKey_Home, Key::Home},
                                                     {ImGuiKey_End, Key::End},
                                                     {ImGuiKey_Backspace, Key::Backspace},
                                                     {ImGuiKey_Delete, Key::Delete},
                                                     {ImGuiKey_Enter, Key::Enter},
                                                     {ImGuiKey_Escape, Key::Escape},
                                                     {ImGuiKey_Tab, Key::Tab},
                                                     {ImGuiKey_A, Key::A}};

template <class... Case>
struct Overloaded : Case... {
  using Case::operator()...;
};

}  // namespace

void DebugPanel::End::operator()(ImGuiContext* context) const {
  ImGui::DestroyContext(context);
}

DebugPanel::DebugPanel(World& world, const IWindow& window, ICanvasBackend& canvas)
    : _world(world),
      _window(window),
      _canvas(canvas),
      _options(DebugOptionsTable(world, window)),
      _context(ImGui::CreateContext()),
      _updatedAt(world.Time.RealSeconds()) {
  ImGui::SetCurrentContext(_context.get());
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  io.BackendFlags |= ImGuiBackendFlags_RendererHasVtxOffset;
  for (const auto& [key, ours] : EditingKeys) io.KeyMap[key] = static_cast<int>(ours);
}

DebugPanel::~DebugPanel() {
  if (_font) _canvas.DropTexture(_font);
}

void DebugPanel::LoadFont(int screenHeight) {
  if (std::exchange(_fontForHeight, screenHeight) == screenHeight) return;
  if (_font) _canvas.DropTexture(_font);
  constexpr float letters = 13, forHeight = 720;
  const float scale = std::max(1.f, static_cast<float>(screenHeight) / forHeight);
  ImGui::GetStyle() = ImGuiStyle();
  ImGui::StyleColorsDark();
  ImGui::GetStyle().ScaleAllSizes(scale);
  ImFontConfig font;
  font.SizePixels = letters * scale;
  ImFontAtlas& atlas = *ImGui::GetIO().Fonts;
  atlas.Clear();
  atlas.AddFontDefault(&font);
  uint8_t* pixels = nullptr;
  int width = 0, height = 0;
  atlas.GetTexDataAsRGBA32(&pixels, &width, &height);
  _font = _canvas.MakeTexture(width, height, pixels);
  atlas.SetTexID(ToImTexture(_font));
}

void DebugPanel::ReadInput() {
  const WindowInput& input = _window.Input();
  const ScreenInfo& screen = _window.Screen();
  ImGuiIO& io = ImGui::GetIO();
  io.DisplaySize = {static_cast<float>(screen.Width), static_cast<float>(screen.Height)};
  const double now = _world.Time.RealSeconds();
  constexpr double shortest = 0.001;
  io.DeltaTime = static_cast<float>(std::max(shortest, now - std::exchange(_updatedAt, now)));

  // One finger is as good as the mouse. A tap within one frame is held for that frame.
  Vec2 pointer = input.MousePosition;
  io.MouseDown[0] = std::ranges::any_of(input.Touches, [](const Touch& touch) {
    return touch.Phase != TouchPhase::Ended && touch.Phase != TouchPhase::Cancelled;
  });
  if (!input.Touches.empty()) pointer = input.Touches.front().Position;
  io.MousePos = {pointer.x, static_cast<float>(screen.Height) - pointer.y};
  io.MouseWheel = input.Wheel;

  std::ranges::fill(io.KeysDown, false);
  for (Key key : input.HeldKeys) io.KeysDown[static_cast<int>(key)] = true;
  for (const KeyEvent& key : input.Keys) io.KeysDown[static_cast<int>(key.Which)] |= key.Down;
  io.KeyCtrl = input.IsHeld(Key::Control);
  io.KeyShift = input.IsHeld(Key::Shift);
  io.AddInputCharactersUTF8(input.Text.c_str());
}

void DebugPanel::Update() {
  ImGui::SetCurrentContext(_context.get());
  LoadFont(_window.Screen().Height);
  ReadInput();
  ImGui::NewFrame();
  Show();
  ImGui::Render();
}

void DebugPanel::Show() {
  const ImVec2 screen = ImGui::GetIO().DisplaySize;
  constexpr float width = 0.42f, margin = 0.02f;  // shares of the screen
  ImGui::SetNextWindowPos({screen.x * margin, screen.y * margin}, ImGuiCond_Once);
  ImGui::SetNextWindowSizeConstraints({screen.x * width, 0}, {screen.x * width, screen.y * (1 - 2 * margin)});
  ImGui::Begin("Debug options (F1)", nullptr,
               ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoCollapse);
  std::string category;
  for (const DebugOption& option : _options) {
    if (std::exchange(category, option.Category) != option.Category) {
      ImGui::Spacing();
      ImGui::TextDisabled("%s", category.c_str());
      ImGui::Separator();
    }
    Show(option);
  }
  ImGui::End();
}

// Beside the one before, if there is room in its line.
void DebugPanel::PlaceInLine(float width) {
  const ImGuiStyle& style = ImGui::GetStyle();
  const float end = ImGui::GetWindowPos().x + ImGui::GetWindowContentRegionMax().x;
  if (ImGui::GetItemRectMax().x + style.ItemSpacing.x + width <= end) ImGui::SameLine();
}

void DebugPanel::Show(const DebugOption& option) {
  const ImGuiStyle& style = ImGui::GetStyle();
  const char* name = option.Name.c_str();
  const float label = ImGui::CalcTextSize(name).x;
  std::visit(
      Overloaded{[&](const DebugOption::Shown& text) { ImGui::TextWrapped("%s: %s", name, text().c_str()); },
                 [&](DebugOption::Switch value) {
                   PlaceInLine(ImGui::GetFrameHeight() + style.ItemInnerSpacing.x + label);
                   ImGui::Checkbox(name, value);
                 },
                 [&](const DebugOption::Number& number) {
                   const float field = ImGui::GetFontSize() * 7;
                   PlaceInLine(field + style.ItemInnerSpacing.x + label);
                   int32_t value = number.Get();
                   ImGui::SetNextItemWidth(field);
                   if (ImGui::InputInt(name, &value)) number.Set(value);
                 },
                 [&](const DebugOption::Button& press) {
                   PlaceInLine(label + 2 * style.FramePadding.x);
                   if (ImGui::Button(name)) press();
                 }},
      option.Kind);
}

bool DebugPanel::TakesTouches() const {
  ImGui::SetCurrentContext(_context.get());
  return ImGui::GetIO().WantCaptureMouse;
}

bool DebugPanel::TakesKeys() const {
  ImGui::SetCurrentContext(_context.get());
  return ImGui::GetIO().WantTextInput;
}

const ImDrawData& DebugPanel::Drawn() const {
  ImGui::SetCurrentContext(_context.get());
  return *ImGui::GetDrawData();
}

}  // namespace Skelder
