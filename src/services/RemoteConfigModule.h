#pragma once

#include <any>
#include <map>
#include <string>

#include "engine/Preferences.h"
#include "engine/Signal.h"
#include "services/KnownMembers.h"
#include "services/Monitor.h"
#include "services/SecureNetworking.h"

namespace Skelder::Vorn {

// A JSON document that operators change for all players, without a new version of the game. Each part of the
// game reads its own section of it. It is fetched at each start; until it is there, and when none comes, the
// last one holds. One in each world.
//
// To download, it needs the world's SecureNetworking, DeviceInfoRetriever, GDPRHelper and Vorn::Analytics.
class RemoteConfig {
public:
  using Parameters = SecureNetworking::QueryParameters;
  using Completion = std::function<void(bool isSuccess, const std::string& body)>;
  // Performs the request. Tests put their own in its place.
  using HTTPClientGet =
      std::function<void(const std::string& url, const std::string& path, const std::string& login,
                         const std::string& password, Completion completion, const Parameters& parameters)>;

  RemoteConfig(World& world, PlatformLibraries& libraries, Preferences& preferences);

  // After each download that brought a document, and before it one of the two others.
  Signal<> DownloadFinished, Changed, ConfigUnchanged;

  // At the start of the app. Asks the game's services unless there is another client.
  void Start(HTTPClientGet client = {});
  // One at a time.
  void Download();
  // Forgets the document and downloads it anew, for parameters that have changed.
  void ForceUpdate();
  void OnApplicationPause(bool paused);

  // Sent along with each request from now on, in place of those that the same owner has added before.
  void AddCustomParameters(const std::string& owner, Parameters parameters);

  // The section of that name laid over `missing`, which is the answer when there is none or it can't be read.
  template <class T>
  T Get(const std::string& root, const T& missing = {}) {
    const auto known = _objectCache.find(root);
    if (known != _objectCache.end())
      if (const T* value = std::any_cast<T>(&known->second)) return *value;
    if (Document().empty()) return missing;
    T value = missing;
    if (!ReadSection(root, [&](const JsonValue& section) { ReadKnownMembers(section, value); }))
      value = missing;
    _objectCache[root] = value;
    return value;
  }

private:
  const std::string& Document();
  void Store(const std::string& document);
  bool ReadSection(const std::string& root, const std::function<void(const JsonValue&)>& read);
  void OnDownloaded(bool isSuccess, const std::string& body);
  void UpdateLocalConfig(const std::string& document);
  Parameters DescribeDevice() const;

  World& _world;
  PlatformLibraries& _libraries;
  Preferences& _preferences;
  const Monitor _monitor;
  HTTPClientGet _httpClientGet;
  std::map<std::string, Parameters> _customParameters;
  std::string _dataCached;
  std::map<std::string, std::any> _objectCache;
  bool _downloading = false, _downloadAgain = false;
  double _downloadTime = 0;  // real seconds, at the last request
  Lifetime _lifetime;
};

}  // namespace Skelder::Vorn
