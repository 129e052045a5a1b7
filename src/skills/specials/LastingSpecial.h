#pragma once

#include <optional>
#include <vector>

#include "characters/Health.h"
#include "characters/Hold.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/inventory/InventoryObservers.h"
#include "skills/specials/Special.h"

namespace Skelder {

class SkillProfile;

// The life of a special that lasts, on a component of its player. Server and owner begin it on the same tick;
// everybody else sees it by a flag. It ends once, whatever ends it, and gives back all that it holds. An
// animal's own special adds only what it does.
class LastingSpecial : public GameNetworkBehaviour,
                       public IGameFixedUpdateObserver,
                       public IDynamicSpecial,
                       public HealthObserver {
public:
  struct Use {
    Skelder::Tick At;  // when server and owner carry it out
    Vec2 Direction;
  };

  virtual bool CanBegin() const { return !IsActive(); }
  void Begin(const Use& use);
  // Breaks it off: what it does at its end doesn't happen.
  void End() { End(false); }
  bool IsActive() const { return _use || _isActive; }
  bool IsInUse(SkillSubCategory) const override { return IsActive(); }

  void OnGround(SceneObject*) override { End(); }
  void OnDied(SceneObject*) override { End(); }

protected:
  // The rest of a special that lasts as long as it was used: `factor` times that, but at least `least`.
  static Ticks CooldownAfter(Ticks lasted, float factor, Ticks least);

  virtual SpecialProperties Shown(const SkillProfile& skill) const = 0;
  // Whether a clock over the player shows how long it still runs.
  virtual bool ShowsTime() const { return false; }
  virtual Ticks DurationOf(const SkillProfile& skill) const;
  virtual void OnBegin(const SkillProfile&) {}
  virtual void OnStep() {}
  virtual void OnCompleted(const SkillProfile&) {}  // its time is up
  // None for those whose cooldown began with their use.
  virtual std::optional<Ticks> Cooldown(const SkillProfile&, Ticks) const { return std::nullopt; }
  virtual void OnShow(bool, const SkillProfile&) {}  // on clients

  void Keep(Hold hold) { _holds.push_back(std::move(hold)); }
  bool HasBegun() const { return _use.has_value(); }  // on server and owner
  const Use& CurrentUse() const { return *_use; }
  Ticks Duration() const { return _duration; }

  void StartClientCallback() override;
  void DisableCallback() override { End(); }
  void FixedUpdateLoop() override;

private:
  const SkillProfile* Skill() const;
  void End(bool completed);
  void Show(bool active);
  void OnChangeIsActive(bool active);

  Synced<bool> _isActive{this, false, &LastingSpecial::OnChangeIsActive};
  std::optional<Use> _use;  // on server and owner, while it runs
  Ticks _duration;
  Skelder::Tick _endHeardAt;  // on clients, of the last use
  std::vector<Hold> _holds;
  bool _isShown = false;
};

}  // namespace Skelder
