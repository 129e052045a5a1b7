#include "presentation/players/HealthBar.h"

#include <algorithm>
#include <cmath>

namespace Skelder {

HealthBarShape ShapeHealthBar(int level, int maxHealth, int ownLevel) {
  float own = std::clamp(std::pow(1.075f, static_cast<float>(ownLevel)), 1.f, 1.5f);
  float lead =
      level == -1 ? 1 : std::clamp(std::pow(1.15f, static_cast<float>(level - ownLevel)), 2 / 3.f, 1.5f);
  auto health = std::floor(own * lead * static_cast<float>(maxHealth));
  constexpr float shortest = 700, longest = 2000, part = 500;
  float share = std::clamp((health - shortest) / (longest - shortest), 0.f, 1.f);
  return {0.6f * share + 0.8f, health / part};
}

float FilledShare(float health, float maxHealth) {
  if (maxHealth <= 0) return 0.1f;
  return 0.9f * std::pow(std::clamp(health / maxHealth, 0.f, 1.f), 1.25f) + 0.1f;
}

float ShieldExcess(float shield, float health, float barWidth, float widthPerHealth) {
  float missing = std::max(0.f, barWidth - widthPerHealth * health);
  return std::max(0.f, widthPerHealth * shield - missing);
}

}  // namespace Skelder
