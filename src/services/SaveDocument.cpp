/*
 * Turns a SaveDocument into bytes and back. WriteBinary and ReadBinary handle the version, then
 * hand the root to a DocumentWriter or DocumentReader, which walks the tree recursively. An object
 * is a count followed by names and values, an array a count followed by values, and a value a type
 * byte followed by its content. Both sides number the names as they go, so one reader has to read
 * a document from its start.
 */
#include "services/SaveDocument.h"

#include <charconv>
#include <set>

namespace Skelder::Vorn {

namespace {

// The root is the first level, so 99 more fit below it. Writer and reader share the limit, so the
// reader never refuses the depth of a written document.
constexpr int MostNesting = 100;

// The index in "$12", which refers to a name. Returns nothing if the text is a name itself.
std::optional<int32_t> ReferredName(const std::string& text) {
  int32_t index = 0;
  const char* end = text.data() + text.size();
  // Has to come first: for an empty text, the parsing below would start beyond its end.
  if (!text.starts_with('$')) return std::nullopt;
  const auto read = std::from_chars(text.data() + 1, end, index);
  // The number has to fill the whole rest: "$12" gives 12, but "$", "$12a" and a number too large
  // for int32_t are plain names. So is "$-1", while "$-2" gives -2, which WriteName and ReadName
  // both refuse.
  return read.ec == std::errc() && read.ptr == end && index != -1 ? std::optional(index) : std::nullopt;
}

void WriteText(ByteWriter& writer, const std::string& text) {
  size_t length = text.size();
  // Seven bits per byte, the lowest first. The high bit says that more follow: 300 becomes 0xAC
  // 0x02.
  for (; length >= 0x80; length >>= 7) writer.Byte(static_cast<uint8_t>(length | 0x80));
  writer.Byte(static_cast<uint8_t>(length));
  writer.Raw({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

std::string ReadText(ByteReader& reader) {
  size_t length = 0;
  for (int shift = 0;; shift += 7) {
    // Shifts run from 0 to 28, so a length has at most five bytes.
    if (shift > 28) throw WireError("a text's length out of range");
    const uint8_t part = reader.Byte();
    length |= size_t{part & 0x7Fu} << shift;
    if (!(part & 0x80)) break;
  }
  const auto text = reader.Take(length);
  return {text.begin(), text.end()};
}

// Writer and reader number the names in the order in which they first appear.
class DocumentWriter {
public:
  explicit DocumentWriter(ByteWriter& writer) : _writer(writer) {}

  void Write(const SaveObject& object) {
    Enter(object.size());
    for (const auto& [name, value] : object) {
      WriteName(name);
      WriteValue(value);
    }
    _depth--;
  }

private:
  void Enter(size_t count) {
    // The callers lower _depth after their last entry, so only nested values add up, not
    // neighbours.
    if (++_depth > MostNesting) throw std::invalid_argument("A save document is nested too deep");
    _writer.Int32(static_cast<int32_t>(count));
  }
  void WriteName(const std::string& name) {
    if (ReferredName(name))
      throw std::invalid_argument("A save document can't have the name " + name +
                                  ": it would read as another");
    // The size is taken before the name is inserted, so numbers start at 0. The names "hp", "pos",
    // "hp" are written as "hp", "pos", "$0".
    const auto [known, isNew] = _keys.emplace(name, _keys.size());
    WriteText(_writer, isNew ? name : "$" + std::to_string(known->second));
  }
  void WriteValue(const SaveValue& value) {
    _writer.Byte(static_cast<uint8_t>(value.GetSaveValueType()));
    std::visit([this](const auto& content) { Write(content); }, value);
  }
  void Write(const SaveArray& array) {
    Enter(array.size());
    for (const SaveValue& value : array) WriteValue(value);
    _depth--;
  }
  void Write(const std::string& text) { WriteText(_writer, text); }
  void Write(double number) { _writer.Double(number); }
  void Write(bool flag) { _writer.Bool(flag); }

  ByteWriter& _writer;
  std::map<std::string, size_t> _keys;
  int _depth = 0;
};

class DocumentReader {
public:
  explicit DocumentReader(ByteReader& reader) : _reader(reader) {}

  void Read(SaveObject& object) {
    // An entry takes at least two bytes: the length of its name and the type of its value.
    for (size_t left = Enter(2); left > 0; left--) {
      const std::string name = ReadName();
      // The name is already numbered here, even if its value is dropped, so later references still
      // fit. Of entries with the same name, the last one wins.
      if (auto value = ReadValue()) object.insert_or_assign(name, std::move(*value));
    }
    _depth--;
  }

private:
  // Reads the number of entries. Throws if there are fewer bytes left than the entries need at least.
  size_t Enter(size_t entryBytes) {
    if (++_depth > MostNesting) throw WireError("a save document is nested too deep");
    const int32_t count = _reader.Int32();
    // Checked before the loops start, so a wrong count can't make them run on. With 9 bytes left
    // and 2 per entry, at most 4 entries fit and a count of 5 is refused.
    if (count < 0 || static_cast<size_t>(count) > _reader.Left() / entryBytes)
      throw WireError(std::to_string(count) + " entries in " + std::to_string(_reader.Left()) + " bytes");
    return static_cast<size_t>(count);
  }
  std::string ReadName() {
    const std::string text = ReadText(_reader);
    if (const auto index = ReferredName(text)) {
      if (*index < 0 || static_cast<size_t>(*index) >= _keys.size())
        throw WireError("a save document has no name " + text);
      return _keys[static_cast<size_t>(*index)];
    }
    // A name that is spelled out twice keeps its first number, as it does in the writer's map.
    if (_known.insert(text).second) _keys.push_back(text);
    return text;
  }
  // Returns nothing for an unknown type: the entry then has no value.
  std::optional<SaveValue> ReadValue() {
    auto value = SaveValue::Instantiate(static_cast<SaveValueType>(_reader.Byte()));
    if (value) std::visit([this](auto& content) { Read(content); }, *value);
    return value;
  }
  void Read(SaveArray& array) {
    // Values of unknown type are skipped, so the ones after them move up.
    for (size_t left = Enter(1); left > 0; left--)
      if (auto value = ReadValue()) array.push_back(std::move(*value));
    _depth--;
  }
  void Read(std::string& text) { text = ReadText(_reader); }
  // Copied byte by byte, because the number may lie at an address that isn't aligned for a double.
  void Read(double& number) { std::memcpy(&number, _reader.Take(sizeof number).data(), sizeof number); }
  void Read(bool& flag) { flag = _reader.Bool(); }

  ByteReader& _reader;
  std::vector<std::string> _keys;
  std::set<std::string> _known;
  int _depth = 0;
};

}  // namespace

// The cases must match the order of the variant's alternatives, since GetSaveValueType derives the
// written byte from the index.
std::optional<SaveValue> SaveValue::Instantiate(SaveValueType type) {
  switch (type) {
    case SaveValueType::Object:
      return SaveObject();
    case SaveValueType::Array:
      return SaveArray();
    case SaveValueType::String:
      return std::string();
    case SaveValueType::Number:
      return 0.;
    case SaveValueType::Bool:
      return false;
    default:
      return std::nullopt;
  }
}

void SaveDocument::WriteBinary(ByteWriter& writer) const {
  writer.Int32(Version);
  DocumentWriter(writer).Write(Root);
}

// If reading throws, the version and the root entries read so far stay in the document.
void SaveDocument::ReadBinary(ByteReader& reader) {
  Version = reader.Int32();
  DocumentReader(reader).Read(Root);
}

Bytes SaveDocument::ToRawBytes() const {
  ByteWriter writer;
  WriteBinary(writer);
  return writer.Take();
}

SaveDocument SaveDocument::FromRawBytes(std::span<const uint8_t> bytes) {
  SaveDocument document;
  if (bytes.empty()) return document;
  ByteReader reader(bytes);
  document.ReadBinary(reader);
  return document;
}

}  // namespace Skelder::Vorn
