// make-shapes: calculates the triangles of a model for the bundle. See --help.
#include "engine/Bundle.h"
#include "engine/CommandLine.h"
#include "engine/WholeFile.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/Model.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(make-shapes CONTENT-FOLDER MODEL
Reads models/MODEL.json in the content's folder, and writes models/MODEL.shapes in this one.
)";

void Run(CommandLine& options) {
  Bundle folder({options.Word("the content's folder")});
  const std::string name = options.Word("the name of a model"), path = "models/" + name;
  options.End();
  StyledContent content(folder);
  const std::string text = content.Need(path + ".json");
  WriteWholeFile(path + ".shapes",
                 PackShapes(*MakeModel(LoadJson<ModelFile>(text, path + ".json"), name), text));
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, Skelder::Help, Skelder::Run);
}
