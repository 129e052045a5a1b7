#pragma once

#include <string>
#include <vector>

namespace Skelder {

class Stage;

// Draws each material once where players don't see it, in a picture with as many samples for a pixel. The
// driver compiles a shader when it is first used. Without a graphics card, this takes up to 60 ms, and the
// game would stutter when the first arrow flies or the first bomb explodes.
void PrepareShaders(Stage& stage, const std::vector<std::string>& materials, int samples);

}  // namespace Skelder
