#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>
#include <string>

#include "protocol/ProtobufExtensions.h"
#include "protocol/config_game_info.pb.h"
#include "protocol/data_chest.pb.h"
#include "protocol/data_loadout.pb.h"
#include "protocol/data_player.pb.h"
#include "protocol/friend_profile.pb.h"
#include "protocol/get_player_profile_answer.pb.h"
#include "protocol/player_exit_args.pb.h"
#include "protocol/player_position_in_ranking.pb.h"
#include "protocol/sync_player_args.pb.h"

namespace Skelder {
namespace {

using namespace std::string_literals;

template <class T>
std::string Encode(const std::string& text) {
  T message;
  EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, &message)) << text;
  return message.SerializeAsString();
}

template <class T>
std::string Reencode(const std::string& bytes) {
  T message;
  EXPECT_TRUE(message.ParseFromString(bytes));
  return message.SerializeAsString();
}

// All versions of the game and the backend must use the same bytes.
TEST(Messages, HaveTheirBytesOnTheWire) {
  const std::string minusOne = std::string(9, '\xff') + '\x01';
  struct Case {
    std::string Encoded, Expected;
  };
  const Case cases[] = {
      {Encode<protos::DataPlayer>(""), ""},
      {Encode<protos::DataPlayer>("gems: -1"), "\x38\x01"},
      {Encode<protos::DataPlayer>("gems: 1"), "\x38\x02"},
      {Encode<protos::DataPlayer>("tutorial: 255"), "\x40\xff\x01"},
      {Encode<protos::DataPlayer>("trophyRoadClaimed: 300"), "\x50\xac\x02"},
      {Encode<protos::DataChest>("type: 'silver' unlockTimestamp: 1000"), "\x0a\x06silver\x18\xe8\x07"},
      {Encode<protos::DataLoadout>("itemKeys: ['a', 'b']"), "\x1a\x01\x61\x1a\x01\x62"},
      {Encode<protos::SyncPlayerArgs>("gold: 100 gems: -1"), "\x30\x64\x38\x01"},
      {Encode<protos::PlayerPositionInRanking>("code: 'QZR-200'"), "\x1a\x07QZR-200"},
      {Encode<protos::GetPlayerProfileAnswer>("chestUnitsToWinReward: -1"), "\x40" + minusOne},
      {Encode<protos::GetPlayerProfileAnswer>("goldTimeFactor: 0.1"), "\x55\xcd\xcc\xcc\x3d"},
      {Encode<protos::GetPlayerProfileAnswer>("items {}"), "\x62\x00"s},
      {Encode<protos::PlayerExitArgs>("scoreDelta: -1"), "\x30" + minusOne},
      {Encode<protos::ConfigPlayer>("currencyExchangeMin: 1"), "\x20\x01"},
      {Encode<protos::ConfigItems>("LoadoutSize: 4 MaxLevel: 7"), "\x18\x04\x20\x07"},
  };
  for (const Case& c : cases) EXPECT_EQ(c.Encoded, c.Expected);
}

// Fields that only another version knows must not get lost here.
TEST(Messages, KeepWhatTheyDontDeclare) {
  EXPECT_EQ(Reencode<protos::ConfigChest>("\x08\x05"), "\x08\x05");
  EXPECT_EQ(Reencode<protos::ConfigPlayer>("\x08\x01\x10\x02\x18\x03"), "\x08\x01\x10\x02\x18\x03");
  EXPECT_EQ(Reencode<protos::ConfigGameplay>("\x12\x02hi"), "\x12\x02hi");
  EXPECT_EQ(Reencode<protos::SyncPlayerArgs>("\x28\x07"), "\x28\x07");
  EXPECT_EQ(Reencode<protos::FriendProfile>("\x3a\x01x"), "\x3a\x01x");
}

TEST(ProtobufExtensions, ToObjectReadsAWholeArray) {
  protos::PlayerProfileItems items;
  auto* item = items.add_items();
  item->set_key("bonus_life");
  item->set_level(3);
  std::string text = items.SerializeAsString();
  Bytes bytes(text.begin(), text.end());
  auto toItems = [](auto given) { return ProtobufExtensions::ToObject<protos::PlayerProfileItems>(given); };

  EXPECT_EQ(toItems(std::nullopt), nullptr);
  EXPECT_EQ(toItems(Bytes{})->ByteSizeLong(), 0u);
  EXPECT_EQ(toItems(bytes)->SerializeAsString(), text);
  bytes.pop_back();
  EXPECT_THROW(toItems(bytes), WireError);
}

}  // namespace
}  // namespace Skelder
