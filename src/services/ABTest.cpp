#include "services/ABTest.h"

#include <algorithm>

#include "engine/Base64.h"
#include "engine/Bytes.h"
#include "engine/StableHash.h"
#include "services/AnalyticsModule.h"

namespace Skelder::Vorn {

namespace {

constexpr const char* keyAbTestsDisableForUser = "Vorn.ABTests.DisableTestsForUser";
constexpr const char* KnownTestsKey = "ABTest.KnowTests";
constexpr const char* LastSavedHashKey = "Vorn.ABTests.DefaultSerializer.LastSavedHash";

int32_t HashOf(ABTest::Tests tests) {
  std::ranges::sort(tests, {}, &ABTest::Test::name);
  std::string text;
  for (const auto& test : tests) text += test.ToText();
  return static_cast<int32_t>(StableHash(text));
}

void Leave(ABTest::Test& test) {
  if (test.version >= 1) test.version = -test.version;
}

}  // namespace

std::string ABTest::Test::ToText() const {
  return name + ":" + std::to_string(version) + "=" + FormatedGroup();
}

ABTest::ABTest(RemoteConfig& config, Analytics& analytics, Preferences& preferences)
    : _config(config), _analytics(analytics), _preferences(preferences) {}

void ABTest::Initialize() {
  _updateAllowed = !_preferences.HasKey(keyAbTestsDisableForUser);
  _changed = _config.Changed.Connect([this] { ConfigUpdated(); });
  UpdateRemoteConfig(Load(), false);
}

void ABTest::ConfigUpdated() {
  const auto running = _config.Get<Config>("VornABTests").tests;
  if (!running) return;
  Tests known = Load();
  bool hasRefused = false;
  for (const Test& test : *running) {
    const auto found = std::ranges::find(known, test.name, &Test::name);
    if (found != known.end()) {
      *found = test;
      continue;
    }
    known.push_back(test);
    if (_updateAllowed) continue;
    Leave(known.back());
    hasRefused = true;
  }
  Save(known);
  UpdateAnalytics(known);
  UpdateRemoteConfig(known, hasRefused);
}

void ABTest::UpdateRemoteConfig(const Tests& tests, bool force) {
  RemoteConfig::Parameters parameters;
  for (const Test& test : tests)
    if (!test.IsFinished()) parameters.emplace_back("abt[" + test.name + "]", std::to_string(test.version));
  _config.AddCustomParameters("ABTest", std::move(parameters));
  if (force) _config.ForceUpdate();
}

// Reports each test, version and group only once per installation.
void ABTest::UpdateAnalytics(const Tests& tests) {
  for (const Test& test : tests) {
    if (!test.IsTrackable()) continue;
    const std::string marker =
        "ABTestLogEventABTestAttribution" + test.name + std::to_string(test.version) + test.FormatedGroup();
    if (_preferences.HasKey(marker)) continue;
    _preferences.SetInt(marker, 1);
    _preferences.Save();
    const EventParameters parameters{
        {"name", test.name}, {"version", int64_t{test.version}}, {"group", test.FormatedGroup()}};
    _analytics.LogEvent("ABTestAttribution", &parameters);
  }
}

void ABTest::DisableNewTests() {
  _preferences.SetInt(keyAbTestsDisableForUser, 1);
  _preferences.Save();
  _updateAllowed = false;
}

void ABTest::ResetDisableNewTests() {
  _preferences.DeleteKey(keyAbTestsDisableForUser);
  _preferences.Save();
  _updateAllowed = true;
}

void ABTest::DisableSpecificTest(const std::string& name) {
  Tests known = Load();
  auto found = std::ranges::find(known, name, &Test::name);
  if (found == known.end()) found = known.insert(known.end(), Test{.name = name, .version = 1});
  Leave(*found);
  Save(known);
}

void ABTest::RegisterTestSaver(std::shared_ptr<ITestSerializer> serializer) {
  _remoteTestSerializer = std::move(serializer);
  const Tests tests = _remoteTestSerializer->Load();
  if (HashOf(tests) != _preferences.GetInt(LastSavedHashKey)) UpdateRemoteConfig(tests, true);
}

void ABTest::Save(const Tests& tests) {
  ByteWriter writer;
  Write(writer, tests);
  _preferences.SetString(KnownTestsKey, ToBase64({writer.Data().begin(), writer.Data().end()}));
  if (_remoteTestSerializer) _remoteTestSerializer->Save(tests);
  _preferences.SetInt(LastSavedHashKey, HashOf(tests));
  _preferences.Save();
}

ABTest::Tests ABTest::Load() {
  const std::string bytes = FromBase64(_preferences.GetString(KnownTestsKey));
  if (bytes.empty()) return {};
  try {
    ByteReader reader(std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
    return Read<Tests>(reader);
  } catch (const WireError& error) {
    LogWarning("The tests that this player knows can't be read and are forgotten: " +
               std::string(error.what()));
    Clear();
    return {};
  }
}

void ABTest::Clear() {
  _preferences.DeleteKey(KnownTestsKey);
  if (_remoteTestSerializer) _remoteTestSerializer->Clear();
}

}  // namespace Skelder::Vorn
