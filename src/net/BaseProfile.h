#pragma once

#include "engine/Bytes.h"
#include "engine/Fields.h"

namespace Skelder {

// A profile's bytes as they are synchronised; empty for no profile.
struct ProfileDataStruct {
  Bytes Data;

  bool IsEmpty() const { return Data.empty(); }
  bool operator==(const ProfileDataStruct&) const = default;
  static constexpr auto Fields = FieldList(Field("Data", &ProfileDataStruct::Data));
};

// Describes a player or a skill, and travels as bytes of its own. Ticks in them are written against
// `now` and widened to those nearest to it.
class BaseProfile {
public:
  virtual ~BaseProfile() = default;

  virtual void Serialize(ByteWriter& writer) const = 0;
  virtual void Deserialize(ByteReader& reader) = 0;

  ProfileDataStruct GetProfileData(Tick now = {}) const {
    ByteWriter writer(now);
    Serialize(writer);
    return {writer.Take()};
  }
  void SetProfileData(const ProfileDataStruct& data, Tick now = {}) {
    ByteReader reader(data.Data, now);
    Deserialize(reader);
  }
};

}  // namespace Skelder
