/*
 * Builds one shot with two tiny draws for each material and renders it into a small hidden
 * texture, using the stage's current detail, globals and keywords.
 */
#include "presentation/PrepareShaders.h"

#include <set>

#include "engine/view/Stage.h"

namespace Skelder {

void PrepareShaders(Stage& stage, const std::vector<std::string>& materials, int samples) {
  // Its three corners coincide, so it covers no pixels. The shot points to this and other locals,
  // which must live until Draw.
  Mesh speck;  // a triangle without size
  speck.Vertices.resize(3);
  speck.Indices = {0, 1, 2};
  const Matrix4 joint;
  std::set<std::string> keywords;
  for (const char* keyword : {"SHADOW", "LIGHTING"})
    if (stage.HasKeyword(keyword)) keywords.insert(keyword);
  const RenderTextureRef target = stage.MakeTexture({16, 16, true, samples});
  Shot shot;
  shot.Camera = "Preparation";
  shot.Target = target->Id;
  shot.Detail = stage.Quality.ShaderDetail;
  shot.Globals = &stage.Globals;
  shot.Keywords = &keywords;
  for (const std::string& name : materials) {
    const Material& material = *stage.Materials.Get(name);
    // Zero joints and one joint: five materials give ten items.
    for (size_t joints : {0, 1})  // models have a shader of their own
      shot.Items.push_back({"Speck", &speck, &material, nullptr, {}, {&joint, joints}});
  }
  stage.View().Picture().Draw(shot);
}

}  // namespace Skelder
