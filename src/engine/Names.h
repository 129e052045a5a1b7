#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "engine/SceneObject.h"
#include "engine/Template.h"

// The type of a field says what its text names, so that the build can check each name in the content:
//
//   PictureName Icon;              // a picture in pictures/
//   TemplateOf<TeamArrow> Arrow;   // a template in objects/ whose root has a TeamArrow
//
// A name is a std::string, and "" names nothing. apps/pack-content/NameCheck.h says what each kind can name.
namespace Skelder {

enum class NameKind { Picture, Text, Font, Template, Material, Sound, SoundBank, Character, Layer };

// A name that was read, with its place in the content.
struct NamedThing {
  NameKind Kind;
  const JsonValue& Json;
  // For a template: the component that its root must have, or "" if any template will do
  std::string_view Root = {};
  bool (*HasRoot)(SceneObject& object) = nullptr;
};

template <NameKind Kind>
class NameOfA : public std::string {
public:
  static constexpr NameKind Names = Kind;
  using std::string::string;
  NameOfA() = default;
  NameOfA(std::string name) : std::string(std::move(name)) {}

  void ReadFrom(const JsonValue& json) {
    assign(json.AsString());
    if (json.Content() && !empty()) json.Content()->OnName({Kind, json});
  }
};
using PictureName = NameOfA<NameKind::Picture>;  // or that of a PNG file in the content
using TextKey = NameOfA<NameKind::Text>;
using FontName = NameOfA<NameKind::Font>;
using MaterialName = NameOfA<NameKind::Material>;
using SoundName = NameOfA<NameKind::Sound>;
using SoundBankName = NameOfA<NameKind::SoundBank>;
using CharacterName = NameOfA<NameKind::Character>;
using LayerName = NameOfA<NameKind::Layer>;

// The name of a template. Its root must have the component, if one is given.
template <class Root = void>
class TemplateOf : public std::string {
public:
  static constexpr NameKind Names = NameKind::Template;
  using std::string::string;
  TemplateOf() = default;
  TemplateOf(std::string name) : std::string(std::move(name)) {}

  void ReadFrom(const JsonValue& json) {
    assign(json.AsString());
    if (!json.Content() || empty()) return;
    NamedThing named{NameKind::Template, json};
    if constexpr (!std::is_void_v<Root>) {
      named.Root = TypeName<Root>();
      named.HasRoot = [](SceneObject& object) { return object.Get<Root>() != nullptr; };
    }
    json.Content()->OnName(named);
  }
};

}  // namespace Skelder
