#include <algorithm>

#include "RoutesOfAreas.h"
#include "protocol/get_top_char.pb.h"
#include "protocol/get_top_global_answer.pb.h"
#include "protocol/get_top_global_args.pb.h"
#include "protocol/player_position_in_ranking.pb.h"

namespace Skelder {

namespace {

protos::GetTopGlobalAnswer PageOf(PlayerRequest& request, const std::string& character, int32_t page,
                                  int32_t pageSize) {
  constexpr int32_t LargestPage = 100;
  auto answer = With<protos::GetTopGlobalAnswer>(QuentaCodes::OK);
  const int64_t count = std::clamp(pageSize, 1, LargestPage);
  const int64_t from = std::max(0, page) * count;
  for (const RankedPlayer& ranked : request.Store.Ranking(character, from, count)) {
    protos::AuthenticatePlayerAnswer state;
    if (const auto record = request.Store.FindById(ranked.Id)) state.ParseFromString(record->State);
    auto& player = *answer.add_ranking();
    player.set_id(ranked.Id);
    player.set_name(state.dataplayer().name());
    player.set_locale(state.dataplayer().locale());
    player.set_score(ranked.Trophies);
    player.set_rank(static_cast<int32_t>(from) + answer.ranking_size());
  }
  return answer;
}

}  // namespace

void AddRankingRoutes(Routed& routes) {
  routes.On(Routes::GetTopGlobal, [](PlayerRequest& request, const protos::GetTopGlobalArgs& args) {
    return PageOf(request, "", args.page(), args.pagesize());
  });
  routes.On(Routes::GetTopChar, [](PlayerRequest& request, const protos::GetTopCharArgs& args) {
    return PageOf(request, args.char_(), args.page(), args.pagesize());
  });
  routes.On(Routes::GetPositionInCharRanking, [](PlayerRequest& request, const protos::DefaultArgs& args) {
    auto answer = With<protos::PlayerPositionInRanking>(QuentaCodes::OK);
    const auto [trophies, rank] = request.Store.TrophiesAndRank(args.parameter(), request.Record.Id);
    answer.set_score(trophies);
    answer.set_rank(rank);
    return answer;
  });
}

}  // namespace Skelder
