#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Tick.h"

// Who sees whom: hiding places, special sights, and the one rule that answers for any two objects.
namespace Skelder {

enum class VisibilityType : uint8_t { None = 0, Grass = 1, House = 2, InvisibilitySpecial = 3, Barrel = 4 };
constexpr auto EnumTable(VisibilityType) {
  return EnumNames<VisibilityType>({{"None", VisibilityType::None},
                                    {"Grass", VisibilityType::Grass},
                                    {"House", VisibilityType::House},
                                    {"InvisibilitySpecial", VisibilityType::InvisibilitySpecial},
                                    {"Barrel", VisibilityType::Barrel}});
}
constexpr size_t VisibilityTypeCount = 5;

enum class VisibilityStatus : uint8_t { Visible = 0, PartiallyVisible = 1, Invisibile = 2 };

enum class SpecialVisibilitySource : uint8_t { None = 0, Shark = 1, Giraffe = 2 };
constexpr auto EnumTable(SpecialVisibilitySource) {
  return EnumNames<SpecialVisibilitySource>({{"None", SpecialVisibilitySource::None},
                                             {"Shark", SpecialVisibilitySource::Shark},
                                             {"Giraffe", SpecialVisibilitySource::Giraffe}});
}

// How one hiding place hides what is inside.
struct VisibilityConfig {
  int32_t Id = 0;  // of the place
  VisibilityType Type = VisibilityType::None;
  bool CanSeeInside = false;           // who is in the same place sees it
  bool SetVisibleAfterAction = false;  // a revealing action shows it for a second
  bool IsVisibleByRadius = false;      // who is in the same place sees it within its own sight radius
  static constexpr auto Fields = FieldList(
      Field("Type", &VisibilityConfig::Type), Field("CanSeeInside", &VisibilityConfig::CanSeeInside),
      Field("SetVisibleAfterAction", &VisibilityConfig::SetVisibleAfterAction),
      Field("IsVisibleByRadius", &VisibilityConfig::IsVisibleByRadius));
};

// A character's sight beyond that of others.
struct SpecialVisibilityConfig {
  std::vector<VisibilityType> TypesThatCanSee;  // the hiding types it works through
  SpecialVisibilitySource Source = SpecialVisibilitySource::None;
  float EnemyHealth = 0;  // the shark sees who has at most this
  static constexpr auto Fields =
      FieldList(Field("TypesThatCanSee", &SpecialVisibilityConfig::TypesThatCanSee),
                Field("Source", &SpecialVisibilityConfig::Source),
                Field("EnemyHealth", &SpecialVisibilityConfig::EnemyHealth));
};

struct VisibilityRadius {
  VisibilityType Type = VisibilityType::None;
  float Radius = 0;
  static constexpr auto Fields =
      FieldList(Field("Type", &VisibilityRadius::Type), Field("Radius", &VisibilityRadius::Radius));
};

// The hiding places that an object is inside. One that was entered twice has to be left twice.
class HidingPlaces {
public:
  void Inject(const VisibilityConfig& config, bool refused);
  void Remove(int32_t id);
  void Clear();

  const std::vector<VisibilityConfig>& Configs() const { return _configs; }
  bool HasConfig(int32_t id) const { return Find(id) < _configs.size(); }
  bool HasType(VisibilityType type) const { return _typeCounter[static_cast<size_t>(type)] > 0; }
  bool HasAnyType() const;
  int32_t QuantityOfConfigurations(VisibilityType type) const;

private:
  size_t Find(int32_t id) const;

  std::vector<VisibilityConfig> _configs;
  std::vector<int32_t> _configCounter;  // beside _configs
  std::array<int32_t, VisibilityTypeCount> _typeCounter{};
};

// Describes an object to the rule, as the one that looks or the one that is looked at.
struct VisibilitySubject {
  Vec3 Position;
  const HidingPlaces* Places = nullptr;
  // As a target
  Tick LastAction;
  bool ForceVisibility = false;
  std::optional<int32_t> Health;
  uint32_t IgnoredTypes = 0;  // one bit a type; places of these don't hide it
  // How far it sees, or is seen, inside each type of place
  std::array<float, VisibilityTypeCount> Radius{};
  // As an observer
  const SpecialVisibilityConfig* Special = nullptr;
  bool IsPlayer = false;
  bool IsAGiraffe = false;
  uint8_t AdditionalRange = 0;
};

struct VisibilityAnswer {
  VisibilityStatus Status = VisibilityStatus::Visible;
  SpecialVisibilitySource SeenBy = SpecialVisibilitySource::None;  // the special sight that gave the answer

  bool operator==(const VisibilityAnswer&) const = default;
};

enum class VisibilityRelation { Stranger, Teammate, Itself };

VisibilityAnswer IsVisible(const VisibilitySubject& target, const VisibilitySubject& observer,
                           VisibilityRelation relation, Tick now);

}  // namespace Skelder
