#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "skills/SkillTypes.h"

// Specials and passives tell the other components of their player through these.
namespace Skelder {

// Describes a special to pictures and sounds: its name and the numbers that they need. -1 is none or
// open-ended.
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
  float Age = 0;               // seconds that have passed of it: owners hear late that theirs has begun
  bool IsLocalPlayer = false;  // set by whoever draws it
  float Radius, Angle, Range;
};

class ISpecial {
public:
  virtual ~ISpecial() = default;
  virtual void StartSpecial(const SpecialProperties& special) = 0;
  virtual void StopSpecial(const SpecialProperties& special) = 0;
};

// On the server: the player has used its special.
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
