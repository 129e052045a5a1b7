#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

// Settings for matches in teams.
struct TeamData {
  int16_t TicksToRevive = 300;
  // A knocked-down player's collider is bigger by this share, so that it is easier to reach
  float AdditionalColliderPecentWhenOnGround = 0.3f;
  // A revived player gets the same share of health that its rescuer has, within these limits.
  float MinReviveLifePercent = 0.2f;
  float MaxReviveLifePercent = 0.5f;
  static constexpr auto Fields = FieldList(
      Field("TicksToRevive", &TeamData::TicksToRevive),
      Field("AdditionalColliderPecentWhenOnGround", &TeamData::AdditionalColliderPecentWhenOnGround),
      Field("MinReviveLifePercent", &TeamData::MinReviveLifePercent),
      Field("MaxReviveLifePercent", &TeamData::MaxReviveLifePercent));
};

}  // namespace Skelder
