#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "characters/CharacterComponents.h"
#include "characters/MainPlayerHolder.h"
#include "characters/PlayerController.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "core/Layers.h"
#include "engine/WholeFile.h"
#include "engine/physics/Collider.h"
#include "engine/rpc/QuentaServer.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"
#include "match/BiomeController.h"
#include "match/LandingPositionPlayerController.h"
#include "match/MatchRefereeHolder.h"
#include "match/client/MatchSpawnerClient.h"
#include "net/GameNetworkClient.h"
#include "protocol/default_args.pb.h"
#include "protocol/get_player_profile_answer.pb.h"

namespace Skelder {
namespace {

std::string Certificate(const std::string& name) {
  return ReadWholeFile(SKELDER_BUILD_DIR "/certificates/" + name).value();
}

// Knows every player by a token that is the id backwards.
struct Backend final : IQuentaService {
  Result Answer(Peer, const std::string&, const std::string&) override { return ""; }
  void OnDisconnected(Peer) override {}
  Result AnswerCluster(const std::string&, const std::string& payload) override {
    protos::DefaultArgs args;
    args.ParseFromString(payload);
    protos::GetPlayerProfileAnswer profile;
    profile.set_id(std::string(args.parameter().rbegin(), args.parameter().rend()));
    profile.set_char_("panda");
    return profile.SerializeAsString();
  }
  QuentaServer Server{
      *this,
      {.Address = "127.0.0.1", .Certificate = Certificate("server.crt"), .Key = Certificate("server.key")}};
};

// The match server as a process of its own, with three places to play at for an arena.
class ServerProcess {
public:
  ServerProcess(int backendPort, std::vector<std::string> arguments) {
    std::filesystem::create_directories(_content + "/objects");
    std::ofstream(_content + "/objects/PlaygroundPoints.json")
        << R"({"Children": [{"Position": [0, 0, 0]}, {"Position": [5, 0, 0]}, {"Position": [0, 0, 5]}]})";
    Port = static_cast<uint16_t>(20000 + getpid() % 40000);
    arguments.insert(arguments.begin(), {Program, "--backend", "127.0.0.1:" + std::to_string(backendPort)});
    std::vector<std::string> settings = {"SERVER_PORT=" + std::to_string(Port), "SKELDER_CONTENT=" + _content,
                                         "MATCH_KEY_FILE=" SKELDER_BUILD_DIR
                                         "/certificates/match-server.key"};
    auto pointers = [](std::vector<std::string>& texts) {
      std::vector<char*> all;
      for (std::string& text : texts) all.push_back(text.data());
      all.push_back(nullptr);
      return all;
    };
    if (posix_spawn(&_process, Program.c_str(), nullptr, nullptr, pointers(arguments).data(),
                    pointers(settings).data()) != 0)
      throw std::runtime_error(Program + " can't be run");
  }
  ~ServerProcess() {
    Stop(SIGTERM);
    std::filesystem::remove_all(_content);
  }
  int Stop(int signal) {
    int status = 0;
    if (_process == 0) return 0;
    kill(_process, signal);
    waitpid(_process, &status, 0);
    _process = 0;
    return status;
  }
  uint16_t Port;

private:
  const std::string Program = SKELDER_BUILD_DIR "/apps/skelder-server/skelder-server";
  const std::string _content =
      std::filesystem::temp_directory_path() / ("skelder-arena-" + std::to_string(getpid()));
  pid_t _process = 0;
};

// A player's side, as the game sets it up.
struct Client {
  Client(uint16_t port, const std::string& id)
      : Network(std::make_shared<GameNetworkClientRemote>(
            TheWorld, "127.0.0.1", port, "match", PlayerCredentials{std::string(id.rbegin(), id.rend()), id},
            TokenSeal::ReadKey(Certificate("match-server.pub")))) {
    RegisterCharacterComponents(Components);
    Components.Add<Collider>();
    Components.Add<Body>();
    Components.Add<BiomeController>();
    TheWorld.AddService<TemplateLibrary>(TheWorld, *Content, Components);
    Network->OnErrorHandler.ConnectForever([this](const std::string& text) { Error = text; });
    GameCore::Of(TheWorld).Setup({.RefereeHolder = Holder, .Client = Network});
    Spawner.RegisterSpawnablePrefabs(Config.CharactersConfig);
    Net().Client.RegisterSpawnHandler(AssetId("MatchNetworkReferee"),
                                      {[this](Vec3) {
                                         SceneObject& object = TheWorld.Create("MatchNetworkReferee");
                                         object.Add<NetworkIdentity>();
                                         Holder->SetMatchReferee(&object.Add<MatchReferee>());
                                         return &object;
                                       },
                                       {}});
    Network->Connect();
    Network->Start();
  }
  Skelder::Network& Net() { return Skelder::Network::Of(TheWorld); }
  size_t PlayersInSight() { return TheWorld.FindAll<PlayerController>().size(); }

  std::shared_ptr<IContent> Content = AssetBundleLibrary::OpenLocalBundle();
  AssetBundleWrapper Bundle{Content};
  GameConfig Config{Bundle};
  ComponentRegistry Components;
  std::shared_ptr<MatchRefereeHolder> Holder =
      std::make_shared<MatchRefereeHolder>(MatchType::MultiplayerSolo);
  World TheWorld{{.Layers = GameLayers()}};
  MainPlayerHolder MainPlayer{TheWorld};
  MatchSpawnerClient Spawner{TheWorld, MainPlayer};
  std::shared_ptr<GameNetworkClient> Network;
  std::string Error;
};

bool Until(std::vector<Client*> clients, const std::function<bool()>& condition) {
  for (int i = 0; i < 1200 && !condition(); i++) {
    for (Client* client : clients) client->TheWorld.Advance(Clock::FixedStepSeconds);
    usleep(16000);
  }
  return condition();
}

TEST(ServerProcess, LetsTheAuthorisedInAndNobodyElse) {
  Backend backend;
  ServerProcess server(backend.Server.ClusterPort(), {"--authorize", "red=fox,owl"});
  Client fox(server.Port, "fox"), owl(server.Port, "owl"), stranger(server.Port, "stranger");
  EXPECT_TRUE(Until({&fox, &owl, &stranger}, [&] {
    return !stranger.Error.empty() && fox.PlayersInSight() == 2 && owl.PlayersInSight() == 2 &&
           fox.Holder->IsStarted;
  }));
  EXPECT_EQ(stranger.Error, "the match server refuses this player");
  EXPECT_EQ(fox.MainPlayer.Behaviour()->PlayerProfile().PlayerId, "fox");
  EXPECT_EQ(fox.MainPlayer.Behaviour()->PlayerProfile().TeamId, "red");
  EXPECT_EQ(fox.Holder->MatchReferee()->State(), MatchState::Lobby);
  EXPECT_TRUE(Until({&fox, &owl}, [&] { return fox.MainPlayer.Behaviour()->Tick() > Tick(30); }));
  EXPECT_NEAR(fox.MainPlayer.Behaviour()->Tick().Value, owl.MainPlayer.Behaviour()->Tick().Value, 5);

  EXPECT_EQ(server.Stop(SIGTERM), 0);
  EXPECT_TRUE(Until({&fox, &owl}, [&] { return !fox.Error.empty(); }));
  EXPECT_EQ(fox.Error, "DisconnectedGameplay");
}

struct Face final : Component, ISticker {
  void ShowSticker(StickerType type) override { Shown = type; }
  StickerType Shown = StickerType::None;
};

TEST(ServerProcess, CarriesWhatAPlayerDoesToTheOthers) {
  Backend backend;
  ServerProcess server(backend.Server.ClusterPort(), {"--authorize", "red=fox,owl"});
  Client fox(server.Port, "fox"), owl(server.Port, "owl");
  ASSERT_TRUE(Until({&fox, &owl}, [&] { return fox.PlayersInSight() == 2 && owl.PlayersInSight() == 2; }));
  ASSERT_TRUE(Until({&fox, &owl}, [&] { return fox.MainPlayer.Behaviour()->Tick() > Tick(30); }));
  SceneObject& own = fox.MainPlayer.Behaviour()->GetObject();
  SceneObject& seen = *owl.Net().FindObject(fox.MainPlayer.Behaviour()->NetId());
  auto& inputs = *own.Get<GameInputController>();
  Face& face = seen.Add<Face>();

  Vec3 start = seen.Position();
  inputs.AddInputInBuffer(StickerGameInput(StickerType::Laugh));
  EXPECT_TRUE(Until({&fox, &owl}, [&] {
    // Another way each second, since something may stand in it
    auto angle = static_cast<float>(inputs.Tick().Value / 60);
    inputs.AddInputInBuffer(MoveGameInput({std::cos(angle), std::sin(angle)}, inputs.Tick()));
    return Distance(seen.Position(), start) > 2;
  }));
  EXPECT_EQ(face.Shown, StickerType::Laugh);

  std::vector<Vec2> path;
  Connection updates = own.Get<LandingPositionPlayerController>()->OnUpdatePath.Connect(
      [&](const std::vector<Vec2>& points) { path = points; });
  EXPECT_TRUE(inputs.AddInput(LandingPositionInput(ToVector2(own.Position()) + Vec2{0, 15}), true));
  auto hasLanded = [&](const SceneObject& player) {
    return !path.empty() && Distance(player.Position(), ToVector3(path.back())) < 0.5f;
  };
  EXPECT_TRUE(Until({&fox, &owl}, [&] { return hasLanded(own) && hasLanded(seen); }));
}

}  // namespace
}  // namespace Skelder
