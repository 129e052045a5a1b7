#pragma once

#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/Bytes.h"

// A small tree of values with a compact binary form. Each name is written once, and later only referred to.
namespace Skelder::Vorn {

enum class SaveValueType : uint8_t { Invalid = 0, Object = 1, Array = 2, String = 3, Number = 4, Bool = 5 };

struct SaveValue;
using SaveObject = std::map<std::string, SaveValue>;
using SaveArray = std::vector<SaveValue>;

struct SaveValue : std::variant<SaveObject, SaveArray, std::string, double, bool> {
  using variant::variant;
  SaveValueType GetSaveValueType() const { return static_cast<SaveValueType>(index() + 1); }
  // An empty value of this type, or nothing for an unknown type
  static std::optional<SaveValue> Instantiate(SaveValueType type);
};

// Writing throws std::invalid_argument for a document that wouldn't read as the same: if a name is "$" and a
// number, which is how names are referred to, or if values are nested more than 100 deep. Reading throws
// WireError if the bytes are not a document.
struct SaveDocument {
  SaveObject Root;
  int32_t Version = 0;

  void WriteBinary(ByteWriter& writer) const;
  // Adds the entries to those that the root already has.
  void ReadBinary(ByteReader& reader);

  Bytes ToRawBytes() const;
  // Returns an empty document if there are no bytes.
  static SaveDocument FromRawBytes(std::span<const uint8_t> bytes);
};

// A document that belongs to the stored configuration.
class SaveDocumentAsset {
public:
  SaveDocument Document() const { return SaveDocument::FromRawBytes(_data); }
  void SetDocument(const SaveDocument& document) { _data = document.ToRawBytes(); }

private:
  Bytes _data;

public:
  static constexpr auto Fields = FieldList(Field("_data", &SaveDocumentAsset::_data));
};

}  // namespace Skelder::Vorn
