#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/Lifetime.h"
#include "engine/http/HttpClient.h"
#include "metagame/MetagameLoginClient.h"

namespace protos {
class ConfigGameInfo;
}

namespace Skelder {

class IMetagameConfigClient {
public:
  using Success = std::function<void(std::unique_ptr<protos::ConfigGameInfo>)>;
  virtual ~IMetagameConfigClient() = default;
  virtual void GetMetagameConfig(const std::string& hash, Success success, CodeCallback failure) = 0;
};

// The last downloaded configuration. It is stored in two files, which may be deleted at any time.
class MetagameConfigLoader {
public:
  explicit MetagameConfigLoader(std::string folder);
  // Empty if nothing is stored.
  const std::string& GetHash() const { return _hash; }
  // Null if it is missing or can't be read.
  std::unique_ptr<protos::ConfigGameInfo> LoadLocalConfig() const;
  // Replaces the stored configuration.
  void LoadConfig(const std::string& hash, const std::string& bytes);

private:
  const std::string _folder;
  std::string _hash;
};

// Downloads the configuration with a certain hash, unless it is stored already.
class MetagameConfigClient final : public IMetagameConfigClient {
public:
  // `baseUrl` ends in a slash.
  MetagameConfigClient(HttpClient& http, std::string baseUrl, std::string cacheFolder)
      : _http(http), _baseUrl(std::move(baseUrl)), _cacheFolder(std::move(cacheFolder)) {}

  // The failure's code is the HTTP status. It is 0 if there was no answer, or none that can be read.
  void GetMetagameConfig(const std::string& hash, Success success, CodeCallback failure) override;

private:
  HttpClient& _http;
  const std::string _baseUrl;
  const std::string _cacheFolder;
  Lifetime _lifetime;
};

// The balance of the first run, which is packaged with the game. Calls `success` at once.
class LocalMetagameConfigClient final : public IMetagameConfigClient {
public:
  static constexpr const char* File = "game-config/first-run.pb";

  LocalMetagameConfigClient();
  void GetMetagameConfig(const std::string& hash, Success success, CodeCallback failure) override;

private:
  std::string _config;
};

}  // namespace Skelder
