#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/GameCore.h"
#include "core/Layers.h"
#include "match/MatchRefereeHolder.h"
#include "match/MatchSpawner.h"
#include "net/GameNetworkClient.h"
#include "net/GameNetworkServer.h"

namespace Skelder {

// The backend as a match server sees it: knows players by their tokens, and answers when it is let.
class TestBackend final : public IClusterServerInterface {
public:
  // A second token is that of another device.
  void AddPlayer(const std::string& id, const std::string& character = "panda", std::string token = "");
  static std::string TokenOf(const std::string& id) { return "token of " + id; }
  bool Answers = true;  // calls wait until it is set again
  int Calls = 0;
  int MatchesCounted = 0;
  // Players' results by the id of their call, with the number of times that each was sent.
  std::map<uint64_t, std::pair<std::string, int>> Results;

  void AddServer(const std::string&) override {}
  void RemoveServer(const std::string&) override {}
  void SetReady(std::function<void()> ready) override { ready(); }
  Answer<ClusterReply> RPC(const Route& route, std::string request, uint64_t callId = 0) override;
  void AnswerWaiting();
  // The calls have arrived, but their answers get lost.
  void LoseAnswers();

private:
  ClusterReply Reply(const std::string& request);
  std::map<std::string, std::string> _profiles;  // encoded, by token
  struct Waiting {
    bool IsResult;
    std::string Request;
    Skelder::Answer<ClusterReply> Answer;
  };
  std::vector<Waiting> _waiting;
};

// A whole match in one process: a server and its clients on a simulated network, or one participant that is
// both, stepped by hand as fast as the processor allows.
//
//   TestMatch match;
//   match.Define("Torch", [](SceneObject& object) { object.Add<TorchController>(); });
//   auto& fox = match.Join("fox");                      // admitted, with a player object on both sides
//   SceneObject& torch = match.Spawn("Torch", {3, 0, 0});
//   match.Steps(10);
//   match.Copy<TorchController>(fox, torch)->...        // what the client has of it
class TestMatch {
public:
  enum class Kind { OnServer, InsideClient };

  // A participant's own machine has a clock of its own, whose start has nothing to do with the others'.
  struct OwnTime final : ITimeSource {
    OwnTime(ITimeSource& time, double ahead) : Time(time), Ahead(ahead) {}
    double MonotonicSeconds() override { return Time.MonotonicSeconds() + Ahead; }
    int64_t UtcMilliseconds() override { return Time.UtcMilliseconds(); }
    ITimeSource& Time;
    const double Ahead;
  };

  class Participant {
  public:
    OwnTime MachineTime;
    World TheWorld;
    std::shared_ptr<GameNetworkClient> Client;
    std::shared_ptr<GameNetworkServer> Server;
    std::shared_ptr<MatchRefereeHolder> RefereeHolder;
    std::vector<std::string> Errors;  // that the client reported
    int SetUps = 0;                   // objects that the client side has set up
    GameCore& Core() { return GameCore::Of(TheWorld); }
    Network& Net() { return Network::Of(TheWorld); }
    SceneObject* Player() {
      NetworkIdentity* player = Net().Client.LocalPlayer();
      return player ? &player->GetObject() : nullptr;
    }

  private:
    friend class TestMatch;
    // Nobody looks: templates leave out what is only shown.
    Participant(ITimeSource& time, double ahead)
        : MachineTime(time, ahead),
          TheWorld({.Layers = GameLayers(), .IsClient = false, .Time = &MachineTime}) {}
  };

  explicit TestMatch(Kind kind = Kind::OnServer);
  ~TestMatch();

  // How objects of a kind are made, the same way on every side. "Player" has a PlayerController and a
  // NetworkProximityController to which this adds.
  using Build = std::function<void(SceneObject&)>;
  void Define(const std::string& name, Build build);

  // A client that knocks; with a token of its own unless one is given.
  Participant& Connect(const std::string& id, std::string token = "");
  // The same, authorised and known to the backend, and let in.
  Participant& Join(const std::string& id, const std::string& team = "");
  void Leave(Participant& client);

  // An object as it is made on any side, not on the network.
  SceneObject& Make(World& world, const std::string& name, Vec3 position);
  SceneObject& Spawn(const std::string& name, Vec3 position = {});
  // The server's object of a client's player.
  SceneObject& PlayerOf(Participant& client);
  template <class T>
  T* Copy(Participant& client, SceneObject& object) {
    return client.Net().Find<T>(object.Get<NetworkIdentity>()->Id());
  }

  void Steps(int count);
  void Seconds(double seconds) { Steps(static_cast<int>(seconds * 60)); }

  ManualTimeSource Time;
  SimulatedNetwork Wire{Time};
  // Stands between a client and its line, for those who join from now on.
  std::function<std::unique_ptr<ILink>(std::unique_ptr<ILink>)> Between;
  std::shared_ptr<TestBackend> Backend = std::make_shared<TestBackend>();
  std::shared_ptr<QuentaRoomRemote> Room = std::make_shared<QuentaRoomRemote>();
  std::deque<std::unique_ptr<Participant>> Participants;  // the server first
  Participant& Server;
  MatchReferee& Referee() { return *Server.RefereeHolder->MatchReferee(); }
  // Where the next player appears.
  Vec3 NextPlayerAt;

private:
  class Spawner;
  std::unique_ptr<Participant> MakeParticipant(MatchType type);
  void PrepareClient(Participant& client);
  void StartMatch(Kind kind);

  std::map<std::string, Build> _kinds;
  std::unique_ptr<Spawner> _spawner;
  TokenSeal::Key _secretKey{7};
};

}  // namespace Skelder
