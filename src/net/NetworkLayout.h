#pragma once

#include <string>
#include <vector>

#include "engine/Bytes.h"

namespace Skelder {

class World;

// Which networked components each template has, in which order. A client whose layout differs from the
// server's would misread what it gets, so both compare its Number when the client connects.
struct NetworkLayout {
  struct Kind {
    std::string Template;
    std::vector<uint16_t> Components;  // places in the layout's list of them
    static constexpr auto Fields =
        FieldList(Field("Template", &Kind::Template), Field("Components", &Kind::Components));
  };
  std::vector<std::string> Components;  // each class with a number made of its values and calls
  std::vector<Kind> Kinds;
  static constexpr auto Fields =
      FieldList(Field("Components", &NetworkLayout::Components), Field("Kinds", &NetworkLayout::Kinds));

  // Of the packaged templates, made of the components that the world's TemplateLibrary knows. Empty when the
  // world has none.
  static NetworkLayout Of(World& world);
  uint32_t Number() const;
};

// Where two layouts differ: "characters/cat: component 3 is HealthController here and MovementController on
// the other side". Throws WireError when `there`, which came from outside, can't be a layout.
std::string Difference(const NetworkLayout& here, const NetworkLayout& there);

}  // namespace Skelder
