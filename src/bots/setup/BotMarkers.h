#pragma once

#include <optional>
#include <vector>

#include "core/GameBehaviour.h"

// Markers in an arena that only bots use.
namespace Skelder {

// A place where guards stand, or where bots may land.
class BotLandingPoint final : public Component {
public:
  float Radius() const { return _radius; }
  float Probability() const { return _probability; }
  int32_t Quantity() const { return _quantity; }

private:
  float _radius = 0, _probability = 0;
  int32_t _quantity = 1;

public:
  static constexpr auto Fields = FieldList(Field("Radius", &BotLandingPoint::_radius),
                                           Field("Probability", &BotLandingPoint::_probability),
                                           Field("Quantity", &BotLandingPoint::_quantity));
};

// The root of a set of landing points.
class BotLandingPointsController final : public Component {
public:
  std::vector<BotLandingPoint*> LandingPoints() const;
  int32_t LandingPointsQuantity() const;
  // Returns a random landing point inside the zone, by weight, or null if there is none.
  BotLandingPoint* GetRandomLandingPoint() const;
  std::optional<Vec3> GetRandomLandingPosition() const;
};

// A narrow place that others must pass, where bots put their traps.
class BotAreaPoint final : public Component {
public:
  float Radius() const { return _radius; }
  bool IsPointInside(Vec3 point) const {
    return (ToVector2(GetObject().Position()) - ToVector2(point)).SqrLength() < _radius * _radius;
  }

private:
  float _radius = 0;

public:
  static constexpr auto Fields = FieldList(Field("Radius", &BotAreaPoint::_radius));
};

}  // namespace Skelder
