#pragma once

#include "engine/Names.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

class ParticleSystem;

// Draws the particles of the ParticleSystem beside it on the canvas, because cameras would draw them below
// it. That system must be IsLocal and have no material. Its lengths are canvas units.
class ParticleGraphic final : public Graphic {
public:
  ParticleGraphic() { TakesTouches = false; }

  std::vector<PictureName> Sprites;  // each particle gets one of these
  float SpriteSize = 60;             // the size in canvas units for which they are drawn

  void Paint(Painter& painter, const Area& area) override;
  void PaintShape(Painter&, const Area&, Skelder::Color, float, float) override {}

  static constexpr auto Fields =
      FieldList(Field("Color", &ParticleGraphic::Color), Field("Sprites", &ParticleGraphic::Sprites),
                Field("SpriteSize", &ParticleGraphic::SpriteSize));
};

}  // namespace Skelder
