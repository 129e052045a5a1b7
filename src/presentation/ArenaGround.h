#pragma once

#include <string>

#include "engine/Fields.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Shows the ground of an arena: land, roads, shores and the sea around it, coloured as its map is.
class ArenaGround final : public Component {
public:
  std::string File;  // in the content; written with the arena
  static constexpr auto Fields = FieldList(Field("File", &ArenaGround::File));

protected:
  void Start() override;
  void OnDestroy() override;

private:
  uint32_t _colors = 0;  // a texture
};

}  // namespace Skelder
