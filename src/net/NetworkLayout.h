#pragma once

#include <string>
#include <vector>

#include "engine/Bytes.h"

namespace Skelder {

class World;

// Everything in which client and match server have to agree. Otherwise, they misunderstand each other's
// messages, or calculate different things: where rocks stand, for example, or where the zone is. So they
// compare the layout's Number when the client connects.
struct NetworkLayout {
  struct Kind {
    std::string Template;              // or "match", for what belongs to no template
    std::vector<uint16_t> Components;  // indices into the layout's Components
    static constexpr auto Fields =
        FieldList(Field("Template", &Kind::Template), Field("Components", &Kind::Components));
  };
  std::vector<std::string> Components;  // each with a number made from all that it consists of
  std::vector<Kind> Kinds;
  static constexpr auto Fields =
      FieldList(Field("Components", &NetworkLayout::Components), Field("Kinds", &NetworkLayout::Kinds));

  // Makes the layout of the packaged content, with the components that the world's TemplateLibrary knows.
  // Returns an empty one if the world has no library.
  static NetworkLayout Of(World& world);
  uint32_t Number() const;
};

// Describes the first difference: "characters/cat: component 3 is HealthController here and
// MovementController on the other side". Throws WireError if `there`, which was received, isn't a valid
// layout.
std::string Difference(const NetworkLayout& here, const NetworkLayout& there);

}  // namespace Skelder
