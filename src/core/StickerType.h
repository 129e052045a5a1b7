#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

enum class StickerType : uint8_t { None, Angry, Laugh, Friends };
constexpr auto EnumTable(StickerType) {
  using enum StickerType;
  return EnumNames<StickerType>({{"None", None}, {"Angry", Angry}, {"Laugh", Laugh}, {"Friends", Friends}});
}

// Shows the stickers that its player sends, and plays their sounds.
class ISticker {
public:
  virtual ~ISticker() = default;
  virtual void ShowSticker(StickerType type) = 0;
};

}  // namespace Skelder
