// make-arena: creates an arena from its description, or draws it for people who edit it. See --help.
#include <filesystem>
#include <iostream>

#include "arena/ArenaMaker.h"
#include "engine/Bundle.h"
#include "engine/CommandLine.h"
#include "engine/WholeFile.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(make-arena CONTENT-FOLDER NAME [options]
Creates the files that the game loads from content/arena/NAME.json. The build uses it. With a picture, draws the
arena from above with its markers instead, north at the top, and prints its numbers.
  --picture OUT.png
  --at X Y WIDTH   what the picture shows
  --mesh           shows where bots can walk
  --biomes         shows the kinds of ground
  --plain          without markers
)";

void Write(const std::string& path, const std::string& text) {
  if (auto folder = std::filesystem::path(path).parent_path(); !folder.empty())
    std::filesystem::create_directories(folder);
  WriteWholeFile(path, text);
}

void Run(CommandLine& options) {
  std::string picture;
  ArenaMaker::View view;
  options.Read("--picture", picture);
  options.Read("--at", view.Middle.x, view.Middle.y, view.Width);
  view.Mesh = options.Has("--mesh");
  view.Biomes = options.Has("--biomes");
  view.Markers = !options.Has("--plain");
  Bundle content({options.Word("the content's folder")});
  const std::string name = options.Word("the name of an arena");
  options.End();

  ArenaMaker maker(content, name);
  if (!picture.empty()) {
    std::cout << maker.Report();
    Write(picture, maker.Picture(view));
  }
  if (const std::string faults = maker.Faults(); !faults.empty()) throw std::runtime_error("\n" + faults);
  if (picture.empty())
    for (const auto& [path, text] : maker.Files()) Write(path, text);
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, Skelder::Help, Skelder::Run);
}
