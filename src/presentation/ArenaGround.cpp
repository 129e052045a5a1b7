#include "presentation/ArenaGround.h"

#include "core/AssetBundleLibrary.h"
#include "engine/Bytes.h"
#include "engine/view/Stage.h"

namespace Skelder {

// The file: how many pixels a side, how many units they cover around the middle, then red, green, blue and
// land (0 for water) of each, rows from the north.
void ArenaGround::Start() {
  auto text = AssetBundleLibrary::GetInstance(GetWorld()).BundleGameplay()->Content().Read(File);
  if (!text) throw ContentError(File + ": expected the colours of this arena's ground");
  ByteReader reader({reinterpret_cast<const uint8_t*>(text->data()), text->size()});
  int side = reader.UInt16();
  float width = reader.Float();
  auto pixels = reader.Take(static_cast<size_t>(side * side) * 4);

  Stage& stage = GetWorld().Service<Stage>();
  _colors = stage.View().Canvas().MakeTexture(side, side, pixels.data());
  auto& renderer = GetObject().Add<MeshRenderer>();
  renderer.Content = MakeGroundPlane(width, width);
  renderer.SetMaterial(stage.Materials.Get("ArenaGround"));
  renderer.CastsShadow = false;
  renderer.Own.SetTexture("_Colors", _colors);
  renderer.Own.Set("_Width", width);
}

void ArenaGround::OnDestroy() {
  Stage* stage = GetWorld().FindService<Stage>();
  if (_colors && stage) stage->View().Canvas().DropTexture(_colors);
}

}  // namespace Skelder
