#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "engine/Bytes.h"

namespace Skelder::ProtobufExtensions {

// Returns the message of type T in `bytes`, or null if `bytes` is null. Empty bytes are an empty message.
// Throws WireError if the bytes aren't a valid message of this type.
template <class T>
std::unique_ptr<T> ToObject(std::optional<std::span<const uint8_t>> bytes) {
  if (!bytes) return nullptr;
  auto message = std::make_unique<T>();
  if (!std::in_range<int>(bytes->size()) ||
      !message->ParseFromArray(bytes->data(), static_cast<int>(bytes->size())))
    throw WireError("Can't read a " + message->GetTypeName() + " from " + std::to_string(bytes->size()) +
                    " bytes: they are cut short or no protobuf encoding");
  return message;
}

}  // namespace Skelder::ProtobufExtensions
