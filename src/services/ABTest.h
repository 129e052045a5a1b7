#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Fields.h"
#include "engine/Preferences.h"
#include "engine/Signal.h"
#include "services/RemoteConfigModule.h"

namespace Skelder::Vorn {

class Analytics;

// Tests in which operators put players into groups. The game reports once in which group of a test the player
// is, and tells the services which tests it knows, so that the player stays in the same groups. Each world
// has one.
class ABTest {
public:
  struct Test {
    std::string name, group;
    int32_t version = 0;  // below 1 if the player takes no part
    std::string state;

    bool IsFinished() const { return state == "finished"; }
    bool IsTrackable() const { return state != "noanalytics" && !IsFinished() && version > 0; }
    std::string FormatedGroup() const { return group.empty() ? "(undef)" : group; }
    std::string ToText() const;
    void ReadFrom(const JsonValue& json) { ReadKnownMembers(json, *this); }

    static constexpr auto Fields = FieldList(Field("name", &Test::name), Field("group", &Test::group),
                                             Field("version", &Test::version), Field("state", &Test::state));
  };
  using Tests = std::vector<Test>;
  struct Config {
    std::optional<Tests> tests;
    static constexpr auto Fields = FieldList(Field("tests", &Config::tests));
  };

  // Keeps the tests that the player has seen.
  class ITestSerializer {
  public:
    virtual ~ITestSerializer() = default;
    virtual void Save(const Tests& tests) = 0;
    virtual Tests Load() = 0;
    virtual void Clear() = 0;
  };

  ABTest(RemoteConfig& config, Analytics& analytics, Preferences& preferences);
  // From now on, the services are told which tests the player has seen.
  void Initialize();

  // Keeps the player out of all future tests, also in later runs.
  void DisableNewTests();
  void ResetDisableNewTests();
  // Takes the player out of this test until the services change it.
  void DisableSpecificTest(const std::string& name);
  // A second place that keeps the tests, such as the player's account. If it contains other tests, the
  // services are told of them at once.
  void RegisterTestSaver(std::shared_ptr<ITestSerializer> serializer);

private:
  Tests Load();
  void Save(const Tests& tests);
  void Clear();
  void ConfigUpdated();
  void UpdateRemoteConfig(const Tests& tests, bool force);
  void UpdateAnalytics(const Tests& tests);

  RemoteConfig& _config;
  Analytics& _analytics;
  Preferences& _preferences;
  std::shared_ptr<ITestSerializer> _remoteTestSerializer;
  bool _updateAllowed = true;
  Connection _changed;
};

}  // namespace Skelder::Vorn
