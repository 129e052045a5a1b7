#pragma once

#include <functional>
#include <optional>
#include <string>
#include <thread>

#include "core/AssetBundleLibrary.h"
#include "core/PlayerPreferences.h"
#include "engine/World.h"
#include "metagame/MetagameClient.h"
#include "metagame/MetagameClientFactory.h"
#include "metagame/MetagameLoaderClient.h"
#include "metagame/TeamController.h"
#include "services/RemoteConfig.h"

namespace Skelder {

struct Ports {
  int Players = 0, Http = 0;
  int Services = 0;  // 0 for none: the settings stay as they are
};

// The part of the game that talks to the backend: connects, loads the player's state, and loads it again
// after a reconnection. Another device with the same folder uses the same files.
class Device {
public:
  Device(const std::string& folder, Ports ports)
      : Device(folder + "/preferences.json", folder + "/cache", ports) {}
  Device(const std::string& preferences, const std::string& cacheFolder, Ports ports,
         const std::string& host = "localhost")
      : Stored(Game.AddService<Preferences>(preferences)),
        Account(Stored, host),
        Client(host, ports.Players,
               std::make_unique<QuentaClient>(Game.Dispatcher,
                                              AssetBundleLibrary::OpenLocalBundle()->Read("ca.crt").value())),
        Loader(Game, Account, Remembered, std::make_unique<MetagameLoginClient>(Client, Account, Info),
               nullptr,
               std::make_unique<MetagameConfigClient>(
                   Http, "http://" + host + ":" + std::to_string(ports.Http) + "/", cacheFolder),
               Analytics) {
    Game.AddService<PlayerPreferencesVolatile>();
    AddDeviceServices(Game, Stored);
    if (ports.Services != 0) {
      Game.AddService<Vorn::SecureNetworking>(Game, *AssetBundleLibrary::OpenLocalBundle(),
                                              "https://" + host + ":" + std::to_string(ports.Services));
      Game.Service<Vorn::RemoteConfig>().Start();
    }
    Client.ConnectedCallback = Client.ReconnectedCallback = [this](IMetagameClient&) { OnConnected(); };
    Client.DisconnectedCallback = [this](IMetagameClient&) { Events += "disconnected "; };
    Client.KickedCallback = [this](IMetagameClient&) { Events += "kicked "; };
    const auto shutOut = [this](const char* event, const char* reason) {
      return [=, this](IMetagameClient&) {
        Events += event;
        Refusal = reason;
      };
    };
    Client.FailureCallback = shutOut("unreachable ", "the backend can't be reached");
    Client.UpdateCallback = shutOut("update ", "the backend demands an update of the game");
    Client.MaintenanceCallback = shutOut("maintenance ", "the backend is under maintenance");
  }

  // Runs frames until `done` returns true. Returns false if that takes too long.
  bool Until(const std::function<bool()>& done, double seconds = 20) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    while (!done()) {
      if (std::chrono::steady_clock::now() > end) return false;
      Game.Frame(0.001);
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    return true;
  }
  bool Heard(const std::string& event) {
    return Until([&] { return Events.find(event) != std::string::npos; });
  }
  bool Start() {
    Client.Connect();
    Until([&] { return Factory.has_value() || !Failure.empty() || !Refusal.empty(); });
    return Factory.has_value();
  }

  MetagamePlayerCache& Profile() { return *Factory->Caches.PlayerCache; }
  MetagameInventoryCache& Inventory() { return *Factory->Caches.InventoryCache; }

  World Game;
  Preferences& Stored;
  PlayerPreferences& Remembered = Game.AddService<PlayerPreferences>(Stored);
  DeviceInfoRetriever& Info = Game.AddService<DeviceInfoRetriever>();
  IAnalytics Analytics;
  HttpClient& Http = Game.AddService<HttpClient>(Game.Dispatcher);
  Player Account;
  MetagameClient Client;
  MetagameClientQueue Queue{Client};
  MetagameLoaderClient Loader;
  TeamServerApi TeamApi{Game, Client, Queue};
  // Set when the state is loaded:
  std::optional<MetagameClientFactory> Factory;
  std::optional<TeamController> Team;
  std::string Events;
  std::string Failure;  // the code with which the backend refused the login, or "0" if it didn't answer
  std::string Refusal;  // why the backend answers no requests at all

private:
  void OnConnected() {
    const auto failed = [this](const std::string& code) { Failure = code; };
    if (!Factory) {
      Loader.Load(
          [this](const LoadedMetagame& loaded) {
            Factory.emplace(Game, Client, Queue, loaded.Caches, loaded.Config);
            Team.emplace(loaded.Caches.PlayerCache, TeamApi);
          },
          failed);
    } else {
      Loader.Reload(
          [this](const LoadedMetagame&) {
            Events += "reloaded ";
            Queue.ResumeRequests();
          },
          failed);
    }
  }
};

}  // namespace Skelder
