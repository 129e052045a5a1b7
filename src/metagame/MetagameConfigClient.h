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

// The last downloaded configuration, in two files of a folder that may be emptied at any time.
class MetagameConfigLoader {
public:
  explicit MetagameConfigLoader(std::string folder);
  // Empty when there is none.
  const std::string& GetHash() const { return _hash; }
  // None when it is missing or can't be read.
  std::unique_ptr<protos::ConfigGameInfo> LoadLocalConfig() const;
  // Keeps a new one.
  void LoadConfig(const std::string& hash, const std::string& bytes);

private:
  const std::string _folder;
  std::string _hash;
};

// Downloads the configuration that a hash names, once.
class MetagameConfigClient final : public IMetagameConfigClient {
public:
  // The address ends in a slash.
  MetagameConfigClient(HttpClient& http, std::string baseUrl, std::string cacheFolder)
      : _http(http), _baseUrl(std::move(baseUrl)), _cacheFolder(std::move(cacheFolder)) {}

  // The failure's code is the HTTP status, 0 when no answer came or none that can be read.
  void GetMetagameConfig(const std::string& hash, Success success, CodeCallback failure) override;

private:
  HttpClient& _http;
  const std::string _baseUrl;
  const std::string _cacheFolder;
  Lifetime _lifetime;
};

// The balance of the first run, packaged with the game. Answers at once.
class LocalMetagameConfigClient final : public IMetagameConfigClient {
public:
  LocalMetagameConfigClient();
  void GetMetagameConfig(const std::string& hash, Success success, CodeCallback failure) override;

private:
  std::string _config;
};

}  // namespace Skelder
