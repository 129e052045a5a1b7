#include "metagame/MetagamePlayerClient.h"

#include "metagame/Calls.h"
#include "metagame/PlayerName.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_args.pb.h"
#include "protocol/exchange_gems_args.pb.h"
#include "protocol/purchase_answer.pb.h"

namespace Skelder {

void MetagamePlayerClient::ChangePlayerName(const std::string& typed, Done success, CodeCallback failure) {
  const std::string name(WithoutBlanks(typed));
  _player->SetName(name);
  Ask(_queue, Routes::ChangeName, Parameter(name), Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagamePlayerClient::ChangePlayerChar(const std::string& newCharId, Done success,
                                            CodeCallback failure) {
  const std::string before = _inventory->SelectedCharId;
  _inventory->SetCharacter(newCharId);
  Ask(_queue, Routes::ChangeChar, Parameter(newCharId), Then(std::move(success)),
      WithCode(
          [inventory = _inventory, before, newCharId, failure = std::move(failure)](const std::string& code) {
            if (inventory->SelectedCharId == newCharId) inventory->SetCharacter(before);
            if (failure) failure(code);
          }));
}

void MetagamePlayerClient::ExchangeCurrency(int32_t gemsCost, int32_t missingGold, Done success,
                                            CodeCallback failure) {
  _player->SpendGems(gemsCost);
  _player->EarnGold(missingGold);
  protos::ExchangeGemsArgs args;
  args.set_missinggold(missingGold);
  args.set_gemscost(gemsCost);
  Ask(_queue, Routes::ExchangeGems, args, Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagamePlayerClient::CompleteTutorialStep(Done success, CodeCallback failure) {
  _player->CompleteTutorialStep();
  Ask(_queue, Routes::CompleteTutorialStep, Parameter(), Then(std::move(success)),
      WithCode(std::move(failure)));
}

void MetagamePlayerClient::CompleteTutorial(Done success, CodeCallback failure) {
  _player->CompleteTutorial();
  Ask(_queue, Routes::CompleteTutorial, Parameter(), Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagameTrophyRoadClient::CollectReward(const std::string& charId,
                                             std::function<void(const Rewards&)> success,
                                             CodeCallback failure) {
  Ask(
      _queue, Routes::ClaimReward, Parameter(charId),
      [success = std::move(success)](const protos::PurchaseAnswer& answer) {
        if (success) success(ToRewards(answer.rewards()));
      },
      WithCode(std::move(failure)));
}

void MetagameInventoryClient::MarkCharNotNew(const std::string& charId) {
  _inventory->MarkCharNotNew(charId);
  Ask(_queue, Routes::MarkCharNotNew, Parameter(charId));
}

void MetagameInventoryClient::UpgradeCharacterLevel(const std::string& charId, int32_t goldCost, Done success,
                                                    CodeCallback failure) {
  _player->SpendGold(goldCost);
  _inventory->UpgradeCharacter(charId);
  Ask(_queue, Routes::UpgradeCharacterLevel, Parameter(charId), Then(std::move(success)),
      WithCode(std::move(failure)));
}

void MetagameInventoryClient::UnlockAllCharacters(Done success, Done failure) {
  const auto owned = _inventory->Characters;
  for (const MetagameCharacter& character : owned) _inventory->UpgradeCharacter(character.Id);
  Ask(_queue, Routes::UnlockAllCharacters, Parameter(), Then(std::move(success)),
      [failure = std::move(failure)](const QuentaError&) {
        if (failure) failure();
      });
}

}  // namespace Skelder
