#include "Logins.h"

#include <algorithm>

#include "Offers.h"
#include "PlayerCaches.h"
#include "PlayerStore.h"
#include "engine/Numbers.h"
#include "engine/Uuid.h"
#include "metagame/PlayerName.h"
#include "metagame/Routes.h"
#include "protocol/authenticate_player_args.pb.h"
#include "protocol/config_game_info.pb.h"

namespace Skelder {

namespace {

constexpr size_t MatchChestSlots = 4;

// The most that a player can have after its first run: it has won two matches, and opened the tutorial's
// chest after each.
constexpr int32_t FirstRunTrophies = 2 * TutorialConstants::TrophiesReward;
constexpr int32_t FirstRunGold = TutorialConstants::InitialGold + 2 * (TutorialConstants::GoldReward + 314);
constexpr int32_t FirstRunGems = TutorialConstants::InitialGems + 2;

PlayerRecord NewPlayer(const protos::AuthenticatePlayerArgs& args, const MetagameConfigCollection& config,
                       const Clock& clock) {
  const auto& run = args.syncplayer();
  const auto atMost = [](auto value, int32_t most) {
    return ClampTo<int32_t>(std::clamp<int64_t>(value, 0, most));
  };
  PlayerCaches state(config, clock, {});
  state.Player.Name = IsPlayerName(run.name()) ? WithoutBlanks(run.name()) : DefaultPlayerName;
  state.Player.Locale = args.locale().size() <= 8 ? args.locale() : "XX";
  state.Player.UpdateTrophiesAndLeague(atMost(run.trophies(), FirstRunTrophies));
  state.Player.League = config.LeagueConfig.GetLeagueForScore(state.Player.Trophies);
  state.Player.Gold =
      args.has_syncplayer() ? atMost(run.gold(), FirstRunGold) : TutorialConstants::InitialGold;
  state.Player.Gems =
      args.has_syncplayer() ? atMost(run.gems(), FirstRunGems) : TutorialConstants::InitialGems;
  state.Player.CompleteTutorial();

  const auto& starting = TutorialConstants::InitialCharacters;
  const bool isStarting = std::find(starting.begin(), starting.end(), run.selectedcharid()) != starting.end();
  state.Inventory.SelectedCharId = isStarting ? run.selectedcharid() : starting[0];
  state.GrantCharacter(state.Inventory.SelectedCharId, 1);
  state.Inventory.MarkCharNotNew(state.Inventory.SelectedCharId);
  if (args.has_syncplayer()) {  // the single upgrade in the tutorial
    state.Inventory.UpgradeCharacter(state.Inventory.SelectedCharId);
    state.Inventory.UpdateCharacterTrophies(state.Player.Trophies);
  }
  state.Chests.MatchChests.resize(MatchChestSlots);
  // The device doesn't report the chest from the last match of the first run.
  if (args.has_syncplayer()) state.Chests.AddMatchChest(TutorialConstants::ChestReward, state.Player.League);

  protos::AuthenticatePlayerAnswer stored;
  state.Write(stored);
  PlayerRecord record{.Id = NewUuid()};
  stored.mutable_dataplayer()->set_id(record.Id);
  record.State = stored.SerializeAsString();
  return record;
}

void RepairChests(protos::DataPlayerChests& chests, const MetagameChestConfig& config, int64_t now) {
  for (auto* list : {chests.mutable_matchchests(), chests.mutable_shopchests()})
    for (auto& chest : *list) {
      if (chest.type().empty()) continue;
      // An earlier balance had this type. Without one, the chest would be empty.
      if (config.GetConfigForType(chest.type()).chestratio() == 0) chest.set_type("gold");
      // A chest takes longer than its time if it began to unlock while this machine's clock was ahead.
      const int64_t latest = now + config.GetTotalSecondsToOpen(chest.type());
      chest.set_unlocktimestamp(std::min(chest.unlocktimestamp(), static_cast<uint64_t>(latest)));
    }
}

// While a character is taken out of the balance, the trophy road gives something else in its place. Players
// who collect that, or a later reward, get the character here once it is back.
void GrantMissedCharacters(PlayerCaches& state) {
  for (const TrophyRoadItem& step : state.Config.TrophyRoadConfig.Items)
    for (const Reward& reward : RewardsOf(step.Rewards, RewardCategory::Character))
      if (step.Trophies <= state.Player.TrophyRoadClaimed &&
          state.Config.CharacterConfig.GetConfigForId(reward.Type) &&
          !state.Inventory.HasCharacter(reward.Type))
        state.GrantCharacter(reward.Type, reward.Amount);
}

}  // namespace

Login LogIn(const protos::AuthenticatePlayerArgs& args, const MetagameConfigCollection& config,
            const Clock& clock, PlayerStore& players, Random& draws) {
  Login login;
  std::string token;
  auto record = args.accesstoken().empty() ? std::nullopt : players.FindByToken(args.accesstoken());
  if (args.accesstoken().empty()) {
    record = NewPlayer(args, config, clock);
    token = players.Add(*record);
  }
  if (!record) {
    login.Answer.set_code(std::string(QuentaCodes::NOT_FOUND));
    return login;
  }
  login.PlayerId = record->Id;
  login.AwaitsResult = record->OpenMatches > 0;
  login.Answer = StateOf(*record);
  const int64_t now = clock.UtcMilliseconds() / 1000;
  PlayerCaches state(config, clock, login.Answer);
  GrantMissedCharacters(state);
  state.Write(login.Answer);
  Rank(players, record->Id, state);  // earlier versions had no ranking
  RenewOffers(*login.Answer.mutable_dataofferbundle(), state, now, draws);
  RepairChests(*login.Answer.mutable_dataplayerchests(), config.ChestConfig, now);
  record->State = login.Answer.SerializeAsString();
  record->LastSeen = now;
  players.Save(*record);
  login.Answer.set_code(std::string(token.empty() ? QuentaCodes::OK : QuentaCodes::CREATED));
  login.Answer.set_token(token);
  login.Answer.set_timestamputc(static_cast<uint64_t>(now));
  return login;
}

}  // namespace Skelder
