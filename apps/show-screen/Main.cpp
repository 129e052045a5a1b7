// show-screen TEMPLATE [WIDTHxHEIGHT [PICTURE.png]]: shows a screen's template as the game would, without the
// game behind it. With a picture it writes that and ends.
#include <cstdio>
#include <iostream>

#include "core/AssetBundleLibrary.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/Register.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/View.h"

int main(int count, char** arguments) {
  using namespace Skelder;
  int width = 1920, height = 1080;
  if (count < 2 || (count > 2 && std::sscanf(arguments[2], "%dx%d", &width, &height) != 2)) {
    std::cerr
        << "show-screen: expected a template (\"ui/StylePage\"), and then a size (1920x1080) and a picture\n";
    return 2;
  }
  try {
    auto view = OpenView({.Title = arguments[1], .Width = width, .Height = height});
    World world;
    auto bundle = AssetBundleLibrary::OpenLocalBundle();
    StyledContent content(*bundle);
    ComponentRegistry registry;
    AddCanvasComponents(registry);
    auto& canvas = world.AddService<CanvasSystem>(world, content, view->Canvas(), view->Window());
    TemplateLibrary templates(world, content, registry);
    templates.Create(arguments[1]);
    double last = world.Time.RealSeconds();
    for (int frame = 0; !view->Window().Input().QuitAsked; frame++) {
      view->Window().PollInput();
      double now = world.Time.RealSeconds();
      world.Advance(count > 3 ? 1.0 / 30 : now - last);
      last = now;
      canvas.Draw();
      view->Render();
      if (count > 3 && frame == 30) {
        view->SavePicture(arguments[3]);
        return 0;
      }
    }
  } catch (const std::exception& error) {
    std::cerr << "show-screen: " << error.what() << "\n";
    return 1;
  }
}
