#pragma once

#include "bots/BotConfigObject.h"
#include "engine/Math.h"
#include "engine/Random.h"

// The decisions of bots, as functions without state: whom to attack, when to shoot, how badly to aim, and
// which way other players push or pull them.
namespace Skelder::BotRules {

// Bots attack the target with the lowest score.
double TargetScore(float distance, bool isGuard, const BotProfileConfig& profile, Random& random);

// The kinds of fighters, for which bots have different settings. A player without a bot's brain is a person.
enum class Fighter { Person, Bot, Guard };

// The probability that a bot attacks when it could.
float AttackChance(Fighter attacker, Fighter target, float distance, const BotProfileConfig& profile);

// Returns by how many degrees a shot misses, to either side. `lostHealth` is the share of health that the
// target has lost: people who are nearly beaten are hit less often.
float AimError(Fighter target, float lostHealth, const BotProfileConfig& profile, Random& random);

// Averages all that attracts a bot or drives it away.
class Field {
public:
  struct Pull {
    float Score = 0;  // below 0 means danger
    Vec3 Point;       // where the bot should go
  };
  // `offset` leads from the bot to the thing that attracts it (points above 0) or drives it away (below 0).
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
// Returns how strongly a rival attracts the bot. It is above 0 if the rival is far away or weak, or if the
// bot is well armed.
float RivalPoints(const Rival& rival, int32_t ownHealth, int ownWeapons, const BotProfileConfig& profile);

}  // namespace Skelder::BotRules
