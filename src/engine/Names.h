#pragma once

#include <string>

#include "engine/SceneObject.h"
#include "engine/Template.h"

// The type of a field says what its text names, so that the build can check each name where it is read:
//
//   PictureName Icon;              // a picture in pictures/
//   TemplateOf<TeamArrow> Arrow;   // a template in objects/ whose root has a TeamArrow
//
// A name is a std::string, and "" names nothing.
namespace Skelder {

template <NameKind Kind>
class Name : public std::string {
public:
  using std::string::string;
  Name() = default;
  Name(std::string name) : std::string(std::move(name)) {}

  void ReadFrom(const JsonValue& json) {
    assign(json.AsString());
    if (json.Content() && !empty()) json.Content()->OnName({Kind, json});
  }
};
using PictureName = Name<NameKind::Picture>;
using TextKey = Name<NameKind::Text>;
using FontName = Name<NameKind::Font>;
using ModelName = Name<NameKind::Model>;
using MaterialName = Name<NameKind::Material>;
using SoundName = Name<NameKind::Sound>;
using SoundBankName = Name<NameKind::SoundBank>;

// The name of a template whose root has the component.
template <class Root = SceneObject>
class TemplateOf : public std::string {
public:
  using std::string::string;
  TemplateOf() = default;
  TemplateOf(std::string name) : std::string(std::move(name)) {}

  void ReadFrom(const JsonValue& json) {
    assign(json.AsString());
    if (json.Content() && !empty())
      json.Content()->OnName({NameKind::Template, json, TypeName<Root>(), &HasRoot});
  }

private:
  static bool HasRoot(SceneObject& object) {
    if constexpr (std::is_same_v<Root, SceneObject>) {
      return true;
    } else {
      return object.Get<Root>() != nullptr;
    }
  }
};

}  // namespace Skelder
