/*
 * Creates an object whose class is named in the JSON. The name is compared with each class in
 * Kinds, and the one that matches is created and filled from the other members. An unknown type or
 * member fails with a list of the known ones.
 */
#pragma once

#include <memory>
#include <string>

#include "engine/Json.h"

namespace Skelder {

// Reads an object of one of several classes. Its "Type" names the class.
template <class Base, class... Kinds>
std::unique_ptr<Base> ReadOneOf(const JsonValue& json) {
  const JsonValue type = json.Need("Type");
  std::unique_ptr<Base> made;
  // Called once for each class. std::type_identity passes the class as an argument without
  // creating an object of it.
  const auto read = [&]<class Kind>(std::type_identity<Kind>) {
    if (type.AsString() != TypeName<Kind>()) return;
    auto record = std::make_unique<Kind>();
    json.ForEachMember([&](const std::string& key, const JsonValue& value) {
      // "Type" is skipped because it chooses the class and needn't be a field of it.
      if (key != "Type" && !JsonDetail::ReadField(*record, key, value))
        JsonDetail::FailUnknownKey(json, key, "Type, " + JsonDetail::KnownKeys<Kind>());
    });
    made = std::move(record);
  };
  (read(std::type_identity<Kinds>()), ...);
  if (made) return made;
  std::string known;
  ((known += (known.empty() ? "" : ", ") + std::string(TypeName<Kinds>())), ...);
  type.Fail("one of " + known);
}

}  // namespace Skelder
