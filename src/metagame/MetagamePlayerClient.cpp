#include "metagame/MetagamePlayerClient.h"

#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_args.pb.h"
#include "protocol/exchange_gems_args.pb.h"
#include "protocol/purchase_answer.pb.h"

namespace Skelder {

namespace {

protos::DefaultArgs Args(const std::string& parameter = "") {
  protos::DefaultArgs args;
  args.set_parameter(parameter);
  return args;
}

// For a success that has nothing to read in the answer.
auto Then(Done success) {
  return [success = std::move(success)](const auto&) {
    if (success) success();
  };
}
auto WithCode(CodeCallback failure) {
  return [failure = std::move(failure)](const QuentaError& error) {
    if (failure) failure(error.Code);
  };
}

}  // namespace

void MetagamePlayerClient::ChangePlayerName(const std::string& name, Done success, CodeCallback failure) {
  _player->SetName(name);
  Ask(_queue, Routes::ChangeName, Args(name), Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagamePlayerClient::ChangePlayerChar(const std::string& newCharId, Done success,
                                            CodeCallback failure) {
  _inventory->SetCharacter(newCharId);
  Ask(_queue, Routes::ChangeChar, Args(newCharId), Then(std::move(success)), WithCode(std::move(failure)));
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
  Ask(_queue, Routes::CompleteTutorialStep, Args(), Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagamePlayerClient::CompleteTutorial(Done success, CodeCallback failure) {
  _player->CompleteTutorial();
  Ask(_queue, Routes::CompleteTutorial, Args(), Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagameTrophyRoadClient::CollectReward(const std::string& charId,
                                             std::function<void(const Rewards&)> success,
                                             CodeCallback failure) {
  Ask(
      _queue, Routes::ClaimReward, Args(charId),
      [success = std::move(success)](const protos::PurchaseAnswer& answer) {
        if (success) success(ToRewards(answer.rewards()));
      },
      WithCode(std::move(failure)));
}

void MetagameInventoryClient::MarkCharNotNew(const std::string& charId) {
  _inventory->MarkCharNotNew(charId);
  Ask(_queue, Routes::MarkCharNotNew, Args(charId));
}

void MetagameInventoryClient::UpgradeCharacterLevel(const std::string& charId, int32_t goldCost, Done success,
                                                    CodeCallback failure) {
  _player->SpendGold(goldCost);
  _inventory->UpgradeCharacter(charId);
  Ask(_queue, Routes::UpgradeCharacterLevel, Args(charId), Then(std::move(success)),
      WithCode(std::move(failure)));
}

void MetagameInventoryClient::UnlockAllCharacters(Done success, Done failure) {
  const auto owned = _inventory->Characters;
  for (const MetagameCharacter& character : owned) _inventory->UpgradeCharacter(character.Id);
  Ask(_queue, Routes::UnlockAllCharacters, Args(), Then(std::move(success)),
      [failure = std::move(failure)](const QuentaError&) {
        if (failure) failure();
      });
}

}  // namespace Skelder
