#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

// Settings of matches in teams.
struct TeamData {
  int16_t TicksToRevive = 300;
  float AdditionalColliderPecentWhenOnGround = 0.3f;  // a downed player is easier to step on
  // A revived player gets the share of health that the rescuer has, within these.
  float MinReviveLifePercent = 0.2f;
  float MaxReviveLifePercent = 0.5f;
  static constexpr auto Fields = FieldList(
      Field("TicksToRevive", &TeamData::TicksToRevive),
      Field("AdditionalColliderPecentWhenOnGround", &TeamData::AdditionalColliderPecentWhenOnGround),
      Field("MinReviveLifePercent", &TeamData::MinReviveLifePercent),
      Field("MaxReviveLifePercent", &TeamData::MaxReviveLifePercent));
};

}  // namespace Skelder
