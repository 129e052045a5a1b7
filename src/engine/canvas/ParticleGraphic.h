#pragma once

#include "engine/canvas/Graphics.h"

namespace Skelder {

class ParticleSystem;

// Paints the particles of the ParticleSystem beside it, which cameras would draw below the canvas. That system is
// IsLocal and has no material; its lengths are canvas units, and up is the canvas's.
class ParticleGraphic final : public Graphic {
public:
  ParticleGraphic() { TakesTouches = false; }

  std::vector<std::string> Sprites;  // each particle is one of these pictures
  float SpriteSize = 60;             // canvas units that they are drawn sharp at

  void Paint(Painter& painter, const Area& area) override;
  void PaintShape(Painter&, const Area&, Skelder::Color, float, float) override {}

  static constexpr auto Fields =
      FieldList(Field("Color", &ParticleGraphic::Color), Field("Sprites", &ParticleGraphic::Sprites),
                Field("SpriteSize", &ParticleGraphic::SpriteSize));
};

}  // namespace Skelder
