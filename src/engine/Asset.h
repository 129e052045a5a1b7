#pragma once

#include <memory>
#include <string>

#include "engine/Template.h"

namespace Skelder {

// A record in its own file, which other records use by name. If CharacterObject::Folder is "characters",
// "cat" means characters/cat.json. The file is only read once. The record can also be written directly in
// place of the name.
//
// If a record has a function AfterLoad(name), it receives the name of its file, or "" if it was written in
// place.
template <class T>
class Asset {
public:
  Asset() = default;
  explicit Asset(T value) : _value(std::make_shared<const T>(std::move(value))) {}

  const T* Get() const { return _value.get(); }
  const T* operator->() const { return _value.get(); }
  const T& operator*() const { return *_value; }
  explicit operator bool() const { return _value != nullptr; }

  void ReadFrom(const JsonValue& json) {
    if (!json.IsString()) {
      _value = Finish(json, "");
      return;
    }
    _value = json.Content() ? Load(*json.Content(), json.AsString()) : nullptr;
    if (!_value) json.Fail("the name of a file in " + std::string(T::Folder) + "/");
  }

  // Throws ContentError if there is no such file.
  static Asset Of(IContent& content, const std::string& name) {
    Asset asset;
    asset._value = Load(content, name);
    if (!asset._value) throw ContentError(PathOf(name) + ": there is no such file in the content");
    return asset;
  }

private:
  static std::string PathOf(const std::string& name) { return std::string(T::Folder) + "/" + name + ".json"; }

  // Returns null if there is no such file.
  static std::shared_ptr<const T> Load(IContent& content, const std::string& name) {
    std::string path = PathOf(name);
    std::pair<TypeKey, std::string> key(&TypeKeyOf<T>, path);
    if (auto found = content.Assets.find(key); found != content.Assets.end()) {
      if (!found->second) throw ContentError(path + ": names itself, by way of what it names");
      return std::static_pointer_cast<const T>(found->second);
    }
    auto text = content.Read(path);
    if (!text) return nullptr;
    content.Assets[key] = nullptr;
    try {
      auto record = Finish(JsonDocument::Parse(*text, path, &content).Root(), name);
      content.Assets[key] = record;
      return record;
    } catch (...) {
      content.Assets.erase(key);
      throw;
    }
  }

  static std::shared_ptr<const T> Finish(const JsonValue& json, const std::string& name) {
    auto record = std::make_shared<T>(ReadJson<T>(json));
    if constexpr (requires { record->AfterLoad(name); }) record->AfterLoad(name);
    return record;
  }

  std::shared_ptr<const T> _value;
};

// Must be the first call in a record's ReadFrom. With {"Like": "guard"}, the record starts with the values of
// that file in the same folder.
template <class T>
void ReadLike(const JsonValue& json, T& record) {
  auto like = json.Find("Like");
  if (!like) return;
  std::string path = std::string(T::Folder) + "/" + like->AsString() + ".json";
  auto text = json.Content() ? json.Content()->Read(path) : std::nullopt;
  if (!text) like->Fail("the name of a file in " + std::string(T::Folder) + "/");
  auto& reading = json.Content()->Assets;
  std::pair<TypeKey, std::string> mark(&TypeKeyOf<void (*)(T)>, path);
  if (!reading.emplace(mark, nullptr).second) like->Fail("a file that does not start from itself in the end");
  try {
    record.ReadFrom(JsonDocument::Parse(*text, path, json.Content()).Root());
  } catch (...) {
    reading.erase(mark);
    throw;
  }
  reading.erase(mark);
}

}  // namespace Skelder
