// make-shapes CONTENT-FOLDER MODEL: sculpts content/models/MODEL.json for the bundle, and writes its shapes
// to models/MODEL.shapes in this folder.
#include <iostream>

#include "engine/Bundle.h"
#include "engine/WholeFile.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/Model.h"

int main(int count, char** arguments) {
  using namespace Skelder;
  if (count != 3) {
    std::cerr << "make-shapes: expected the content's folder and the name of a model\n";
    return 2;
  }
  try {
    Bundle folder({arguments[1]});
    StyledContent content(folder);
    const std::string name = arguments[2], path = "models/" + name, text = content.Need(path + ".json");
    WriteWholeFile(path + ".shapes",
                   PackShapes(*MakeModel(LoadJson<ModelFile>(text, path + ".json"), name), text));
  } catch (const std::exception& error) {
    std::cerr << "content/" << error.what() << "\n";
    return 1;
  }
}
