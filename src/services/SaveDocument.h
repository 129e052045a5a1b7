#pragma once

#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/Bytes.h"

// A small tree of values with a compact byte form, in which each name is written once and then referred to.
namespace Skelder::Vorn {

enum class SaveValueType : uint8_t { Invalid = 0, Object = 1, Array = 2, String = 3, Number = 4, Bool = 5 };

struct SaveValue;
using SaveObject = std::map<std::string, SaveValue>;
using SaveArray = std::vector<SaveValue>;

struct SaveValue : std::variant<SaveObject, SaveArray, std::string, double, bool> {
  using variant::variant;
  SaveValueType GetSaveValueType() const { return static_cast<SaveValueType>(index() + 1); }
  // An empty value; none for an unknown type.
  static std::optional<SaveValue> Instantiate(SaveValueType type);
};

// Throws std::invalid_argument when it can't be written so that it reads as the same: for a name of "$" and a
// number, which is how names are referred to, and for values nested more than 100 deep. Reading throws
// WireError for bytes that are no document.
struct SaveDocument {
  SaveObject Root;
  int32_t Version = 0;

  void WriteBinary(ByteWriter& writer) const;
  // Adds to what the root has already.
  void ReadBinary(ByteReader& reader);

  Bytes ToRawBytes() const;
  // No bytes are an empty document.
  static SaveDocument FromRawBytes(std::span<const uint8_t> bytes);
};

// A document in the stored configuration.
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
