#include "engine/Json.h"

#include <cmath>
#include <nlohmann/json.hpp>

namespace Skelder {

using Json = nlohmann::ordered_json;

namespace {
const Json& Node(const void* node) {
  return *static_cast<const Json*>(node);
}
}  // namespace

JsonDocument JsonDocument::Parse(std::string_view text, std::string file, IContent* content) {
  JsonDocument document;
  try {
    document._node = std::make_shared<const Json>(Json::parse(text, nullptr, true, true));
  } catch (const Json::parse_error& error) {
    size_t line = 1;
    for (size_t i = 0; i < std::min(error.byte, text.size()); i++) line += text[i] == '\n';
    throw ContentError(file + ": line " + std::to_string(line) + ": not valid JSON (" + error.what() + ")");
  }
  document._file = std::make_shared<const std::string>(std::move(file));
  document._content = content;
  return document;
}

JsonValue JsonDocument::Root() const {
  return JsonValue(_node.get(), _file, "", nullptr, _content);
}

JsonValue JsonValue::WithReferences(const IReferenceSource* references) const {
  return JsonValue(_node, _file, _path, references, _content);
}

bool JsonValue::IsNull() const {
  return Node(_node).is_null();
}
bool JsonValue::IsObject() const {
  return Node(_node).is_object();
}
bool JsonValue::IsArray() const {
  return Node(_node).is_array();
}
bool JsonValue::IsString() const {
  return Node(_node).is_string();
}
bool JsonValue::IsNumber() const {
  return Node(_node).is_number();
}
bool JsonValue::IsBool() const {
  return Node(_node).is_boolean();
}

std::string JsonValue::Where() const {
  return _path.empty() ? *_file : *_file + ": " + _path;
}
std::string JsonValue::Dump() const {
  return Node(_node).dump();
}

void JsonValue::Fail(const std::string& expected) const {
  std::string found = Dump();
  if (found.size() > 60) found = found.substr(0, 57) + "...";
  throw ContentError(Where() + ": expected " + expected + ", found " + found);
}

bool JsonValue::AsBool() const {
  if (!IsBool()) Fail("true or false");
  return Node(_node).get<bool>();
}

int64_t JsonValue::AsInteger(int64_t lowest, int64_t highest) const {
  const Json& node = Node(_node);
  bool fits = node.is_number_integer() &&
              !(node.is_number_unsigned() && node.get<uint64_t>() > std::numeric_limits<int64_t>::max());
  if (!fits || node.get<int64_t>() < lowest || node.get<int64_t>() > highest) {
    bool bounded = lowest != std::numeric_limits<int64_t>::min();
    Fail(bounded ? "a whole number from " + std::to_string(lowest) + " to " + std::to_string(highest)
                 : "a whole number");
  }
  return node.get<int64_t>();
}

double JsonValue::AsNumber() const {
  if (!IsNumber()) Fail("a number");
  return Node(_node).get<double>();
}

const std::string& JsonValue::AsString() const {
  if (!IsString()) Fail("a text");
  return Node(_node).get_ref<const std::string&>();
}

size_t JsonValue::Size() const {
  return Node(_node).size();
}

JsonValue JsonValue::At(size_t index) const {
  return JsonValue(&Node(_node).at(index), _file, _path + "[" + std::to_string(index) + "]", _references,
                   _content);
}

std::optional<JsonValue> JsonValue::Find(std::string_view key) const {
  if (!IsObject()) Fail("an object");
  auto found = Node(_node).find(std::string(key));
  if (found == Node(_node).end()) return std::nullopt;
  return JsonValue(&*found, _file, (_path.empty() ? "" : _path + ".") + std::string(key), _references,
                   _content);
}

JsonValue JsonValue::Need(std::string_view key) const {
  if (auto found = Find(key)) return *found;
  Fail("\"" + std::string(key) + "\" in it");
}

void JsonValue::ForEachMember(const std::function<void(const std::string&, JsonValue)>& call) const {
  if (!IsObject()) Fail("an object");
  for (const auto& [key, member] : Node(_node).items())
    call(key, JsonValue(&member, _file, (_path.empty() ? "" : _path + ".") + key, _references, _content));
}

void JsonDetail::FailUnknownKey(const JsonValue& json, const std::string& key, std::string known) {
  throw ContentError(json.Where() + ": unknown key \"" + key + "\"; known here: " + known);
}

Color JsonDetail::ReadColor(const JsonValue& json) {
  if (json.IsString()) {
    const std::string& text = json.AsString();
    bool hex = (text.size() == 7 || text.size() == 9) && text[0] == '#' &&
               text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
    if (!hex) json.Fail("a colour as #rrggbb or #rrggbbaa");
    auto part = [&](size_t at) {
      return static_cast<float>(std::stoi(text.substr(at, 2), nullptr, 16)) / 255;
    };
    return {part(1), part(3), part(5), text.size() == 9 ? part(7) : 1};
  }
  if (!json.IsArray() || json.Size() < 3 || json.Size() > 4)
    json.Fail("a colour as \"#rrggbb\" or [r, g, b, a]");
  auto part = [&](size_t at) { return static_cast<float>(json.At(at).AsNumber()); };
  return {part(0), part(1), part(2), json.Size() == 4 ? part(3) : 1};
}

}  // namespace Skelder
