#pragma once

#include <string>

#include "engine/view/Mesh.h"

namespace Skelder {

struct ModelShapes {
  MeshRef Shape;
  MeshRef FarShape;  // of fewer and larger triangles, for shadows and for where nobody could tell
};

// Sculpting a model takes up to half a second. The build does it once for each, and stores the shapes as
// "models/<name>.shapes" beside the model's text.
std::string PackShapes(const ModelShapes& shapes, const std::string& text);
// Returns no shapes when they were made from another text: somebody has edited the model since.
ModelShapes UnpackShapes(const std::string& packed, const std::string& text, const std::string& model);

}  // namespace Skelder
