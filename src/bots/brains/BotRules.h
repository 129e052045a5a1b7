#pragma once

#include "bots/BotConfigObject.h"
#include "engine/Math.h"
#include "engine/Random.h"

// The decisions of bots, as functions without state: whom to fight, whether to shoot, how badly to aim, and
// where others pull or push them.
namespace Skelder::BotRules {

// The lower, the rather is it attacked.
double TargetScore(float distance, bool isGuard, const BotProfileConfig& profile, Random& random);

// How the two sides of a fight count. Somebody without a brain is a person.
enum class Fighter { Person, Bot, Guard };

// How likely an attack follows each time that it is possible.
float AttackChance(Fighter attacker, Fighter target, float distance, const BotProfileConfig& profile);

// By how many degrees a shot goes astray, to either side. `lostHealth` is the target's lost fraction: people
// who are nearly beaten get away more often.
float AimError(Fighter target, float lostHealth, const BotProfileConfig& profile, Random& random);

// Averages everything that attracts a bot or drives it away.
class Field {
public:
  struct Pull {
    float Score = 0;  // below 0 is danger
    Vec3 Point;       // where to go
  };
  // `offset` is the way there.
  void Add(Vec3 offset, float points);
  Pull From(Vec3 origin) const;

private:
  Vec3 _force;
  float _total = 0;
  int _count = 0;
};

struct Rival {
  float Distance = 0;
  int32_t Health = 0, MaxHealth = 1;
};
// Above 0 draws to the rival: it is far or weak, or the bot is well armed.
float RivalPoints(const Rival& rival, int32_t ownHealth, int ownWeapons, const BotProfileConfig& profile);

}  // namespace Skelder::BotRules
