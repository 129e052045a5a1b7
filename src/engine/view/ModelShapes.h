#pragma once

#include <string>

#include "engine/view/Mesh.h"

namespace Skelder {

struct ModelShapes {
  MeshRef Shape;
  MeshRef FarShape;  // has fewer triangles, for shadows and distant objects
};

// Sculpting a model takes up to half a second. The build does it once for each, and stores the shapes as
// "models/<name>.shapes" beside the model's text.
std::string PackShapes(const ModelShapes& shapes, const std::string& text);
// Returns no shapes if the model's text was edited after they were made.
ModelShapes UnpackShapes(const std::string& packed, const std::string& text, const std::string& model);

}  // namespace Skelder
