#pragma once

#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/Tick.h"

// Reads JSON that people write by hand. Errors name the file, the path inside it and what was expected. A key
// that isn't a field is an error too.
namespace Skelder {

class ContentError : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};

class ComponentRegistry;
class IContent;
class SceneObject;

// Finds the objects to which a template refers.
class IReferenceSource {
public:
  virtual ~IReferenceSource() = default;
  // `path` leads from the template's root, such as "Body/Head"; "" is the root itself. Returns null if there
  // is no such object.
  virtual SceneObject* FindObject(std::string_view path) const = 0;
  virtual const ComponentRegistry& Registry() const = 0;
};

class JsonValue {
public:
  bool IsNull() const;
  bool IsObject() const;
  bool IsArray() const;
  bool IsString() const;
  bool IsNumber() const;
  bool IsBool() const;

  bool AsBool() const;
  int64_t AsInteger(int64_t lowest = std::numeric_limits<int64_t>::min(),
                    int64_t highest = std::numeric_limits<int64_t>::max()) const;
  double AsNumber() const;
  const std::string& AsString() const;

  // The number of items in an array.
  size_t Size() const;
  JsonValue At(size_t index) const;
  // The members of an object are in the order of the file.
  std::optional<JsonValue> Find(std::string_view key) const;
  JsonValue Need(std::string_view key) const;
  void ForEachMember(const std::function<void(const std::string&, JsonValue)>& call) const;

  // Throws ContentError, for example: "characters/fox.json: Health.Max: expected a whole number, found
  // "many"".
  [[noreturn]] void Fail(const std::string& expected) const;
  std::string Where() const;
  // Returns the value as compact JSON.
  std::string Dump() const;

  const IReferenceSource* References() const { return _references; }
  JsonValue WithReferences(const IReferenceSource* references) const;
  // The content that contains this text, to load other files that it names. Null if the text isn't from a
  // file.
  IContent* Content() const { return _content; }

private:
  friend class JsonDocument;
  JsonValue(const void* node, std::shared_ptr<const std::string> file, std::string path,
            const IReferenceSource* references, IContent* content)
      : _node(node),
        _file(std::move(file)),
        _path(std::move(path)),
        _references(references),
        _content(content) {}

  const void* _node;
  std::shared_ptr<const std::string> _file;
  std::string _path;
  const IReferenceSource* _references = nullptr;
  IContent* _content = nullptr;
};

// A parsed text. Its values must not be used after it is destroyed. Comments (// and /* */) are allowed.
class JsonDocument {
public:
  static JsonDocument Parse(std::string_view text, std::string file, IContent* content = nullptr);
  JsonValue Root() const;

private:
  std::shared_ptr<const void> _node;
  std::shared_ptr<const std::string> _file;
  IContent* _content = nullptr;
};

template <class T>
void ReadJson(const JsonValue& json, T& value);
template <class T>
T ReadJson(const JsonValue& json) {
  T value{};
  ReadJson(json, value);
  return value;
}
// Reads a record from a file's text. Missing fields keep their defaults.
template <class T>
T LoadJson(std::string_view text, std::string file) {
  return ReadJson<T>(JsonDocument::Parse(text, std::move(file)).Root());
}

namespace JsonDetail {
[[noreturn]] void FailUnknownKey(const JsonValue& json, const std::string& key, std::string known);
Color ReadColor(const JsonValue& json);

template <class T>
struct Kind {
  static constexpr bool Vector = false, Optional = false, Map = false;
};
template <class T>
struct Kind<std::vector<T>> {
  static constexpr bool Vector = true, Optional = false, Map = false;
};
template <class T>
struct Kind<std::optional<T>> {
  static constexpr bool Vector = false, Optional = true, Map = false;
};
template <class K, class T>
struct Kind<std::map<K, T>> {
  static constexpr bool Vector = false, Optional = false, Map = true;
};

template <class T>
constexpr bool IsReference = false;
template <class T>
constexpr bool IsReference<Ref<T>> = true;

template <NamedEnum E>
std::string KnownNames() {
  std::string names;
  for (const auto& entry : EnumTable(E{})) names += (names.empty() ? "" : ", ") + std::string(entry.Name);
  return names;
}

template <NamedEnum E>
E ReadEnum(const JsonValue& json, const std::string& name) {
  if (auto value = EnumByName<E>(name)) return *value;
  json.Fail("one of " + KnownNames<E>());
}

template <HasFields T>
bool ReadField(T& record, const std::string& key, const JsonValue& value) {
  bool found = false;
  ForEachField(record, [&](std::string_view name, auto& field) {
    if (name != key) return;
    found = true;
    ReadJson(value, field);
  });
  return found;
}
template <HasFields T>
std::string KnownKeys() {
  std::string keys;
  T::Fields(
      [&](const auto&... field) { ((keys += (keys.empty() ? "" : ", ") + std::string(field.Name)), ...); });
  return keys;
}
}  // namespace JsonDetail

// A type can read itself with a function ReadFrom(const JsonValue&).
template <class T>
concept HasOwnJsonForm = requires(T value, const JsonValue& json) {
  value.ReadFrom(json);
};

template <class T>
void ReadJson(const JsonValue& json, T& value) {
  using namespace JsonDetail;
  if constexpr (HasOwnJsonForm<T>) {
    value.ReadFrom(json);
  } else if constexpr (HasFields<T>) {
    if (!json.IsObject()) json.Fail("an object");
    json.ForEachMember([&](const std::string& key, const JsonValue& member) {
      if (!ReadField(value, key, member)) FailUnknownKey(json, key, KnownKeys<T>());
    });
  } else if constexpr (IsReference<T>) {
    ReadReference(json, value);  // declared in engine/Template.h
  } else if constexpr (std::is_same_v<T, bool>) {
    value = json.AsBool();
  } else if constexpr (NamedEnum<T>) {
    value = ReadEnum<T>(json, json.AsString());
  } else if constexpr (std::is_integral_v<T>) {
    value =
        static_cast<T>(json.AsInteger(static_cast<int64_t>(std::numeric_limits<T>::min()),
                                      sizeof(T) == 8 ? std::numeric_limits<int64_t>::max()
                                                     : static_cast<int64_t>(std::numeric_limits<T>::max())));
  } else if constexpr (std::is_floating_point_v<T>) {
    value = static_cast<T>(json.AsNumber());
  } else if constexpr (std::is_same_v<T, std::string>) {
    value = json.AsString();
  } else if constexpr (std::is_same_v<T, Ticks>) {
    value = Ticks(static_cast<int32_t>(json.AsInteger(-1000000, 1000000)));
  } else if constexpr (std::is_same_v<T, Vec2>) {
    if (!json.IsArray() || json.Size() != 2) json.Fail("[x, y]");
    value = {static_cast<float>(json.At(0).AsNumber()), static_cast<float>(json.At(1).AsNumber())};
  } else if constexpr (std::is_same_v<T, Vec3>) {
    if (!json.IsArray() || json.Size() != 3) json.Fail("[x, y, z]");
    value = {static_cast<float>(json.At(0).AsNumber()), static_cast<float>(json.At(1).AsNumber()),
             static_cast<float>(json.At(2).AsNumber())};
  } else if constexpr (std::is_same_v<T, Color>) {
    value = ReadColor(json);
  } else if constexpr (Kind<T>::Vector) {
    if (!json.IsArray()) json.Fail("a list");
    value.clear();
    for (size_t i = 0; i < json.Size(); i++) value.push_back(ReadJson<typename T::value_type>(json.At(i)));
  } else if constexpr (Kind<T>::Optional) {
    if (json.IsNull()) {
      value.reset();
    } else {
      value = ReadJson<typename T::value_type>(json);
    }
  } else {
    static_assert(Kind<T>::Map, "no JSON form for this type");
    if (!json.IsObject()) json.Fail("an object");
    value.clear();
    json.ForEachMember([&](const std::string& key, const JsonValue& member) {
      if constexpr (NamedEnum<typename T::key_type>) {
        ReadJson(member, value[ReadEnum<typename T::key_type>(json, key)]);
      } else {
        ReadJson(member, value[key]);
      }
    });
  }
}

}  // namespace Skelder
