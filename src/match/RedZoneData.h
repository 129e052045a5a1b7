#pragma once

#include <cstdint>
#include <string_view>

#include "engine/Fields.h"
#include "engine/Tick.h"

namespace Skelder {

// How the zone shrinks; each is a file in content/zones/. The circle keeps its first size until the end of
// phase 1. It then shrinks in two phases, each of which begins fast and slows down.
struct RedZoneData {
  static constexpr std::string_view Folder = "zones";

  // Seconds since the zone's start.
  float TotalDurationSeconds = 330;
  float Phase1DurationSeconds = 30;
  float Phase2DurationSeconds = 200;
  int32_t StartDamage = 5, EndDamage = 30;  // of each hit
  float SecondsToGiveDamage = 0.2f;
  int32_t InitialRadius = 396, Phase2Radius = 40, FinalRadius = 0;
  float Phase2SpeedInterpolationRate = 2.2f, Phase3SpeedInterpolationRate = 2.2f;
  // The share of the shrinking after which the centre begins to move
  float PercentToStartChangingPosition = 0.25f;
  float NewPositionRangeRadius = 0.5f;  // the next centre is at most this share of the radius away

  Ticks TotalDurationTicks() const { return Ticks::RoundedUpFromSeconds(TotalDurationSeconds); }
  Ticks Phase1DurationTicks() const { return Ticks::RoundedUpFromSeconds(Phase1DurationSeconds); }
  Ticks Phase2DurationTicks() const { return Ticks::RoundedUpFromSeconds(Phase2DurationSeconds); }
  Ticks TicksToGiveDamage() const { return Ticks::RoundedUpFromSeconds(SecondsToGiveDamage); }

  static constexpr auto Fields = FieldList(
      Field("TotalDurationSeconds", &RedZoneData::TotalDurationSeconds),
      Field("Phase1DurationSeconds", &RedZoneData::Phase1DurationSeconds),
      Field("Phase2DurationSeconds", &RedZoneData::Phase2DurationSeconds),
      Field("StartDamage", &RedZoneData::StartDamage), Field("EndDamage", &RedZoneData::EndDamage),
      Field("SecondsToGiveDamage", &RedZoneData::SecondsToGiveDamage),
      Field("InitialRadius", &RedZoneData::InitialRadius), Field("Phase2Radius", &RedZoneData::Phase2Radius),
      Field("FinalRadius", &RedZoneData::FinalRadius),
      Field("Phase2SpeedInterpolationRate", &RedZoneData::Phase2SpeedInterpolationRate),
      Field("Phase3SpeedInterpolationRate", &RedZoneData::Phase3SpeedInterpolationRate),
      Field("PercentToStartChangingPosition", &RedZoneData::PercentToStartChangingPosition),
      Field("NewPositionRangeRadius", &RedZoneData::NewPositionRangeRadius));
};

}  // namespace Skelder
