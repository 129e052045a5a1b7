#include "match/DebugInputController.h"

#include "characters/HealthController.h"
#include "match/MatchRefereeHolder.h"

namespace Skelder {

void DebugInputController::OnCmdKillBots() {
  if (!Core().Match.CheatsEnabled) return;
  if (MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee()) referee->KillAllBots();
}

void DebugInputController::OnCmdKillTeam() {
  MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  if (!Core().Match.CheatsEnabled || !referee || !referee->TeamManager.HasTeam(NetId())) return;
  for (SceneObject* mate : referee->TeamManager.GetTeamObjects(NetId(), false))
    if (auto* health = mate->Get<HealthController>(); health && mate != &GetObject())
      health->Defeat(&GetObject(), ChangeHealthOrigin::Unknown);
}

void DebugInputController::OnCmdTakeDamage() {
  auto* health = Get<HealthController>();
  if (Core().Match.CheatsEnabled && health) health->TakeDamage(100, nullptr, ChangeHealthOrigin::Unknown);
}

void DebugInputController::OnCmdHeal() {
  auto* health = Get<HealthController>();
  if (Core().Match.CheatsEnabled && health) health->Heal(100, ChangeHealthOrigin::Unknown);
}

}  // namespace Skelder
