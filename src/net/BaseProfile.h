#pragma once

#include "engine/Bytes.h"
#include "engine/Fields.h"

namespace Skelder {

// A profile in the form in which it is synchronised. Empty means that there is no profile.
struct ProfileDataStruct {
  Bytes Data;

  bool IsEmpty() const { return Data.empty(); }
  bool operator==(const ProfileDataStruct&) const = default;
  static constexpr auto Fields = FieldList(Field("Data", &ProfileDataStruct::Data));
};

// Describes a player or a skill and is sent as bytes. Ticks are written relative to `now`; when read, they
// become the full ticks closest to `now`.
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
