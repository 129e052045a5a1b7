#include "core/Layers.h"

namespace Skelder {

LayerTable GameLayers() {
  LayerTable table;
  table.Name(Layer::Default, "Default");
  table.Name(Layer::Player, "Player");
  table.Name(Layer::Obstacle, "Obstacle");
  table.Name(Layer::ObstacleBombPass, "ObstacleBombPass");
  table.Name(Layer::Droppable, "Droppable");
  table.Name(Layer::Projectile, "Projectile");
  table.Name(Layer::Ground, "Ground");
  table.Name(Layer::LakeBorder, "LakeBorder");
  table.Name(Layer::LakeInside, "LakeInside");
  table.Name(Layer::Trigger, "Trigger");
  table.Name(Layer::Roof, "Roof");
  table.Name(11, "Light");  // invisible, except for the light that it casts on the ground

  // The ground collides with nothing. Players can only point at it.
  for (int layer = 0; layer < 32; layer++) table.Ignore(Layer::Ground, layer);
  table.Ignore(Layer::Droppable, Layer::Droppable);
  table.Ignore(Layer::Projectile, Layer::Projectile);
  table.Ignore(Layer::Projectile, Layer::Droppable);
  table.Ignore(Layer::Trigger, Layer::Trigger);
  table.Ignore(Layer::Roof, Layer::Droppable);
  table.Ignore(Layer::Roof, Layer::Projectile);
  return table;
}

}  // namespace Skelder
