#include <array>
#include <gtest/gtest.h>
#include <imgui.h>

#include "engine/view/View.h"
#include "support/NewFolder.h"
#include "view/Display.h"
#include "view/Png.h"

namespace Skelder {
namespace {

// Checks plain colours, the direction of textures, clipping and additive blending in the window.
TEST(CanvasTest, ShowsDrawLists) {
  ASSERT_TRUE(NeedDisplay());
  auto view = OpenView({.Width = 200, .Height = 100});
  const uint8_t redOverBlue[] = {255, 0, 0, 255, 0, 0, 255, 255};
  TextureId texture = view->Canvas().MakeTexture(1, 2, redOverBlue);

  ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  io.DisplaySize = {200, 100};
  unsigned char* pixels;
  int width, height;
  io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
  io.Fonts->SetTexID(ToImTexture(view->Canvas().MakeTexture(width, height, pixels)));
  ImGui::NewFrame();
  ImDrawList& list = *ImGui::GetForegroundDrawList();
  list.AddRectFilled({0, 0}, {200, 100}, IM_COL32(0, 100, 0, 255));
  list.AddImage(ToImTexture(texture), {10, 10}, {50, 90});
  list.PushClipRect({60, 0}, {80, 100});
  list.AddRectFilled({60, 20}, {120, 80}, IM_COL32(255, 255, 0, 255));
  list.PopClipRect();
  list.AddCallback(CanvasBlend::Additive, nullptr);
  list.AddRectFilled({130, 20}, {180, 80}, IM_COL32(200, 50, 0, 255));
  ImGui::Render();
  ImDrawList* lists[] = {&list};
  view->Canvas().Draw(lists, {200, 100});
  const std::string path = NewFolder("canvas") + "/canvas.png";
  view->SavePicture(path);
  view->Render();
  ImGui::DestroyContext();

  Png shown = Png::Load(path);
  EXPECT_EQ(shown.At(5, 5), (std::array{0, 100, 0}));
  EXPECT_EQ(shown.At(30, 15), (std::array{255, 0, 0}));
  EXPECT_EQ(shown.At(30, 85), (std::array{0, 0, 255}));
  EXPECT_EQ(shown.At(70, 50), (std::array{255, 255, 0}));
  EXPECT_EQ(shown.At(100, 50), (std::array{0, 100, 0}));
  EXPECT_EQ(shown.At(150, 50), (std::array{200, 150, 0}));
}

}  // namespace
}  // namespace Skelder
