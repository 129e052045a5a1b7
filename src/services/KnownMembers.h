#pragma once

#include "engine/Json.h"

namespace Skelder {

// Reads a record that another program has written. Members that this version of the game doesn't know are
// ignored.
template <class T>
void ReadKnownMembers(const JsonValue& json, T& record) {
  json.ForEachMember(
      [&](const std::string& key, const JsonValue& member) { JsonDetail::ReadField(record, key, member); });
}

}  // namespace Skelder
