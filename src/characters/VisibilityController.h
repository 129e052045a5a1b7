#pragma once

#include "characters/Health.h"
#include "characters/Visibility.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class Collider;
class HealthController;
class PlayerController;

// How its object looks to any other, alike on the server and on every client. Hiding areas put their
// configuration in when the object enters and take it out when it leaves. See docs/players.md.
class VisibilityController final : public GameNetworkBehaviour,
                                   public IHealth,
                                   public IGameFixedUpdateObserver {
public:
  // Asked many times a frame. `position` stands for where this object was in the past.
  VisibilityStatus IsVisibleBy(const VisibilityController* observer) const;
  VisibilityStatus IsVisibleBy(const VisibilityController* observer, Vec3 position) const;
  // The special sight through which the last answer was "visible", if it was one.
  bool IsBeingSeenByShark() const { return _seenBy == SpecialVisibilitySource::Shark; }
  bool IsBeingSeenByGiraffe() const { return _seenBy == SpecialVisibilitySource::Giraffe; }
  // Whether anyone near sees it so. Looked up once a second at most.
  bool IsBeingSeenByAnyShark();
  bool IsBeingSeenByAnyGiraffe();

  // Hiding places
  const HidingPlaces& Places() const { return _places; }
  void InjectConfiguration(const VisibilityConfig& config);
  void RemoveConfiguration(int32_t id) { _places.Remove(id); }
  void ClearAllConfigs() { _places.Clear(); }
  bool HasConfig(int32_t id) const { return _places.HasConfig(id); }
  bool HasType(VisibilityType type) const { return _places.HasType(type); }
  bool HasSameConfigurationType(const VisibilityController& other, VisibilityType type) const;

  // How far it sees inside a type of hiding place: as set, and as it is now, eased
  float GetRawVisibilityRadius(VisibilityType type) const;
  float GetCurrentVisibilityRadius(VisibilityType type) const;
  float GetGrassRadiusWithAddition(float radius) const;

  // Server: what reveals the object for a moment, or for as long as it is set
  void RefreshAction();
  void ForceVisibility(bool force);
  // Server: what widens its own sight
  void IncrementGrassVisibilityPercentage(float fraction);
  void SetAdditionalRangeVisibility(uint8_t range) { _additionalRangeVisibility = range; }
  uint8_t AdditionalRangeVisibility() const { return _additionalRangeVisibility; }
  const SpecialVisibilityConfig* SpecialVisibility() const { return _special ? &*_special : nullptr; }
  bool IsAGiraffe() const;

  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override { RefreshAction(); }
  void OnAddedShield() override { RefreshAction(); }
  void OnHealed(ChangeHealthOrigin origin) override;
  void OnRevive() override { RefreshAction(); }
  void OnGround(SceneObject*) override { RefreshAction(); }
  void OnDied(SceneObject*) override { RefreshAction(); }

protected:
  void AwakeCallback() override;
  void FixedUpdateLoop() override;

private:
  VisibilitySubject Subject(Vec3 position) const;
  bool IsTeammate(const VisibilityController& other) const;
  void LookForSpecialSights();

  Synced<Skelder::Tick> _lastActionTick{this};
  Synced<uint8_t> _additionalGrassVisibilityPercentage{this};  // in 255ths
  Synced<uint8_t> _additionalRangeVisibility{this};
  Synced<bool> _forceVisibility{this};

  // Set by the template
  std::vector<VisibilityRadius> _visibilityRadius;
  std::vector<VisibilityType> _ignoreTypes;            // whose places never take it in
  std::vector<VisibilityType> _visibilityIgnoreTypes;  // whose places don't hide it
  std::optional<SpecialVisibilityConfig> _special;

  HidingPlaces _places;
  std::array<float, VisibilityTypeCount> _visibilityCurrentRadius{};
  mutable SpecialVisibilitySource _seenBy = SpecialVisibilitySource::None;
  bool _isBeingSeenBySharkCache = false, _isBeingSeenByGiraffeCache = false;
  Skelder::Tick _nextSpecialLook;
  HealthController* _healthController = nullptr;
  PlayerController* _playerController = nullptr;

public:
  static constexpr auto Fields =
      FieldList(Field("VisibilityRadius", &VisibilityController::_visibilityRadius),
                Field("IgnoreTypes", &VisibilityController::_ignoreTypes),
                Field("VisibilityIgnoreTypes", &VisibilityController::_visibilityIgnoreTypes),
                Field("SpecialVisibility", &VisibilityController::_special));
};

}  // namespace Skelder
