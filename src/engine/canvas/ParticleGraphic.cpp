#include "engine/canvas/ParticleGraphic.h"

#include <algorithm>

#include "engine/canvas/Paint.h"
#include "engine/view/ParticleSystem.h"

namespace Skelder {

void ParticleGraphic::Paint(Painter& painter, const Area&) {
  const auto* system = Get<ParticleSystem>();
  if (!system || system->Particles.empty() || Sprites.empty()) return;
  const float pixels = SpriteSize * painter.ToPixels.Scale();
  if (pixels < 1) return;
  std::vector<AtlasPart> parts;
  for (const std::string& sprite : Sprites) {
    const Picture* picture = painter.Library().Find(sprite);
    if (!picture) return;
    AtlasPart part = painter.Library().DrawPicture(sprite, *picture, pixels, 0, false);
    part.Offset = part.Size * -0.5f;
    parts.push_back(part);
  }
  for (const Particle& particle : system->Particles) {
    const auto count = static_cast<float>(parts.size());
    const AtlasPart& part = parts[static_cast<size_t>(std::min(particle.Share * count, count - 1))];
    const Vec2 drawn = part.Size - part.Inset * 2;
    const float longer = std::max({drawn.x, drawn.y, 1.f});
    const float scale = system->SizeOf(particle) / longer;
    const float turn = particle.Turn * DegToRad;
    const Vec2 right = Vec2{std::cos(turn), std::sin(turn)} * scale;
    const Vec2 down{right.y, -right.x};
    const Affine& toPixels = painter.ToPixels;
    painter.Stamp(part, toPixels * Vec2{particle.Position.x, particle.Position.y},
                  toPixels.X * right.x + toPixels.Y * right.y, toPixels.X * down.x + toPixels.Y * down.y,
                  system->ColorOf(particle) * Color);
  }
}

}  // namespace Skelder
