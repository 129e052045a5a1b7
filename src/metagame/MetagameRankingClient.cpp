#include "metagame/MetagameRankingClient.h"

#include "metagame/Calls.h"
#include "protocol/get_top_char.pb.h"
#include "protocol/get_top_global_answer.pb.h"
#include "protocol/get_top_global_args.pb.h"
#include "protocol/player_position_in_ranking.pb.h"

namespace Skelder {

namespace {

auto WithPage(MetagameRankingClient::PageCallback success) {
  return [success = std::move(success)](const protos::GetTopGlobalAnswer& answer) {
    if (success) success({answer.ranking().begin(), answer.ranking().end()});
  };
}

}  // namespace

void MetagameRankingClient::GetRankingPlayers(int32_t page, PageCallback success,
                                              CodeCallback failure) const {
  protos::GetTopGlobalArgs args;
  args.set_page(page);
  args.set_pagesize(PageSize);
  Ask(_queue, Routes::GetTopGlobal, args, WithPage(std::move(success)), WithCode(std::move(failure)));
}

void MetagameRankingClient::GetCharRanking(int32_t page, const std::string& character, PageCallback success,
                                           CodeCallback failure) const {
  protos::GetTopCharArgs args;
  args.set_page(page);
  args.set_pagesize(PageSize);
  args.set_char_(character);
  Ask(_queue, Routes::GetTopChar, args, WithPage(std::move(success)), WithCode(std::move(failure)));
}

void MetagameRankingClient::GetPositionInCharRanking(const std::string& character, PositionCallback success,
                                                     CodeCallback failure) const {
  Ask(_queue, Routes::GetPositionInCharRanking, Parameter(character), std::move(success),
      WithCode(std::move(failure)));
}

}  // namespace Skelder
