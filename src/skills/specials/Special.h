#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "engine/Math.h"
#include "skills/SkillTypes.h"

// The interfaces between specials or passive abilities and the other components of their player.
namespace Skelder {

// What renderers and sounds need to know about a special. -1 means none, or without end.
struct SpecialProperties {
  explicit SpecialProperties(std::string name, float duration = -1, int32_t damage = -1, float radius = 0,
                             float angle = 0, float range = 0)
      : Name(std::move(name)),
        Damage(damage),
        Duration(duration),
        Radius(radius),
        Angle(angle),
        Range(range) {}

  std::string Name;
  int32_t Damage;
  float Duration;              // in seconds
  float Age = 0;               // how many seconds ago it has begun, because clients can hear of it late
  Vec2 Direction;              // in which the player uses it
  bool IsLocalPlayer = false;  // set by the code that draws it
  float Radius, Angle, Range;
};

class ISpecial {
public:
  virtual ~ISpecial() = default;
  virtual void StartSpecial(const SpecialProperties& special) = 0;
  virtual void StopSpecial(const SpecialProperties& special) = 0;
};

// Informed on the server when the player has used its special.
class ISpecialServer {
public:
  virtual ~ISpecialServer() = default;
  virtual void OnSpecialUsed(SkillSubCategory special) = 0;
};

class IPassiveSkill {
public:
  virtual ~IPassiveSkill() = default;
  virtual void OnStartPassiveSkillEffect() = 0;
  virtual void OnStopPassiveSkillEffect() = 0;
};

}  // namespace Skelder
