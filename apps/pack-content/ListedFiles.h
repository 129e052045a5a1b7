#pragma once

#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <set>

#include "engine/Bundle.h"
#include "engine/Names.h"
#include "engine/WholeFile.h"

namespace Skelder {

// A name in the content. It is checked when everything has been read.
struct ReadName {
  NameKind Kind;
  std::string Text;
  std::string_view Root;
  bool (*HasRoot)(SceneObject& object);
};

// The files of the list, as the game will see them.
class ListedFiles final : public IContent {
public:
  explicit ListedFiles(const std::string& list) {
    std::ifstream lines(list);
    for (std::string path, file; std::getline(lines, path, '\t') && std::getline(lines, file);) {
      auto text = ReadWholeFile(file);
      if (!text) throw ContentError(file + ": can't be read");
      Files[path] = std::move(*text);
    }
    if (Files.empty()) throw ContentError(list + ": expected lines of a path, a tab and a file");
  }
  std::optional<std::string> Read(const std::string& path) override {
    auto found = Files.find(path);
    if (found == Files.end()) return std::nullopt;
    Used.insert(path);
    return found->second;
  }
  std::vector<std::string> List(const std::string& folder) override {
    std::vector<std::string> names;
    for (const auto& [path, text] : Files)
      if (std::filesystem::path(path).parent_path() == folder)
        names.push_back(std::filesystem::path(path).filename());
    return names;
  }
  void OnName(const NamedThing& name) override {
    Names.insert_or_assign(name.Json.Where(),
                           ReadName{name.Kind, name.Json.AsString(), name.Root, name.HasRoot});
  }
  std::map<std::string, std::string> Files;
  std::set<std::string> Used;
  std::map<std::string, ReadName> Names;  // by file and place
};

// Collects errors, so that one run reports all of them.
class Mistakes {
public:
  void Add(const std::string& mistake) {
    if (_told.insert(mistake).second) std::cerr << "content/" << mistake << "\n";
  }
  bool Attempt(const std::function<void()>& check) {
    try {
      check();
      return true;
    } catch (const std::exception& error) {
      Add(error.what());
      return false;
    }
  }
  size_t Count() const { return _told.size(); }

private:
  std::set<std::string> _told;
};

// Calls `call(component, key, value)` for all values in a template or scene, at any depth. `component` is the
// component's name in the short form, or its Type in the long form.
template <class Call>
void ForEachSetting(const JsonValue& json, const Call& call, std::string component = "") {
  if (json.IsArray())
    for (size_t i = 0; i < json.Size(); i++) ForEachSetting(json.At(i), call);
  if (!json.IsObject()) return;
  if (auto type = json.Find("Type"); type && type->IsString()) component = type->AsString();
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "Type") return;
    call(component, key, value);
    ForEachSetting(value, call, key);
  });
}

inline constexpr const char* SkillsConfigFile = "config/SkillsConfigData.json";

// Returns the names of all skills.
inline std::vector<std::string> SkillFiles(ListedFiles& content) {
  const auto document = JsonDocument::Parse(content.Need(SkillsConfigFile), SkillsConfigFile);
  return ReadJson<std::vector<std::string>>(document.Root().Need("SkillObjects"));
}

}  // namespace Skelder
