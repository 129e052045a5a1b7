#include "skills/inventory/GameInventoryHolder.h"

#include "net/GameNetworkClient.h"
#include "services/IAnalytics.h"

namespace Skelder {

void GameInventoryHolder::OnBehaviourSet() {
  _collecting = {};
  if (!IsLocal()) return;
  _collecting = Behaviour()->OnAddSkill.Connect(
      [this](const SkillProfile* skill, const SkillProfile*) { OnAddSkill(skill); });
}

void GameInventoryHolder::OnAddSkill(const SkillProfile* skill) {
  if (!_analytics || !skill || skill->Category() == SkillCategory::Special) return;
  const auto& client = Behaviour()->Core().Match.Client;
  _analytics->CollectWeapon({.MatchId = client ? client->MatchId() : "",
                             .Weapon = NameOf(skill->Category()),
                             .Rarity = NameOf(skill->Rarity()),
                             .Position = ToVector2(Behaviour()->GetObject().Position()),
                             .At = Tick(),
                             .IsSuccess = true});
}

}  // namespace Skelder
