#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Tick.h"

// Who can see whom: hiding places, special sights, and the rule that decides for any two objects.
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

// How a hiding place affects the objects inside it.
struct VisibilityConfig {
  int32_t Id = 0;  // the id of the hiding place
  VisibilityType Type = VisibilityType::None;
  bool CanSeeInside = false;  // others in the same hiding place can see the object
  // The object becomes visible for a second when it attacks or does something else that reveals it.
  bool SetVisibleAfterAction = false;
  bool IsVisibleByRadius = false;  // others in the same hiding place can see the object from nearby
  static constexpr auto Fields = FieldList(
      Field("Type", &VisibilityConfig::Type), Field("CanSeeInside", &VisibilityConfig::CanSeeInside),
      Field("SetVisibleAfterAction", &VisibilityConfig::SetVisibleAfterAction),
      Field("IsVisibleByRadius", &VisibilityConfig::IsVisibleByRadius));
};

// Lets a character see more than others.
struct SpecialVisibilityConfig {
  std::vector<VisibilityType> TypesThatCanSee;  // the types of hiding places that it can see into
  SpecialVisibilitySource Source = SpecialVisibilitySource::None;
  float EnemyHealth = 0;  // the shark sees players with at most this much health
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

// The hiding places in which an object is. A place that was entered twice must be left twice.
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
  std::vector<int32_t> _configCounter;  // for each entry of _configs, how often it was entered
  std::array<int32_t, VisibilityTypeCount> _typeCounter{};
};

// What the rule needs to know about an object, as observer or as target.
struct VisibilitySubject {
  Vec3 Position;
  const HidingPlaces* Places = nullptr;
  // As a target
  Tick LastAction;
  bool ForceVisibility = false;
  std::optional<int32_t> Health;
  uint32_t IgnoredTypes = 0;  // a bit for each type; hiding places of these types don't hide it
  // How far it sees, or can be seen, inside each type of hiding place
  std::array<float, VisibilityTypeCount> Radius{};
  // As an observer
  const SpecialVisibilityConfig* Special = nullptr;
  bool IsPlayer = false;
  bool IsAGiraffe = false;
  uint8_t AdditionalRange = 0;
};

struct VisibilityAnswer {
  VisibilityStatus Status = VisibilityStatus::Visible;
  // The special sight that made the target visible
  SpecialVisibilitySource SeenBy = SpecialVisibilitySource::None;

  bool operator==(const VisibilityAnswer&) const = default;
};

enum class VisibilityRelation { Stranger, Teammate, Itself };

VisibilityAnswer IsVisible(const VisibilitySubject& target, const VisibilitySubject& observer,
                           VisibilityRelation relation, Tick now);

}  // namespace Skelder
