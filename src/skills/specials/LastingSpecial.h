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

// A special that lasts for some time. The server and the player's own client start it on the same tick. The
// server tells the other clients of this tick in advance, and they show the special from then on. However it
// ends, it ends once and releases everything that it holds. Derived classes only add what the particular
// special does.
class LastingSpecial : public GameNetworkBehaviour,
                       public IGameFixedUpdateObserver,
                       public IDynamicSpecial,
                       public HealthObserver {
public:
  struct Use {
    Skelder::Tick At;  // the tick on which server and client start it
    Vec2 Direction;
    static constexpr auto Fields = FieldList(Field("At", &Use::At), Field("Direction", &Use::Direction));
  };

  // What the server tells of the present use, from when it is planned until it ends.
  struct Announcement {
    bool IsOn = false;
    LastingSpecial::Use Use;
    static constexpr auto Fields =
        FieldList(Field("IsOn", &Announcement::IsOn), Field("Use", &Announcement::Use));
  };

  virtual bool CanBegin() const { return !IsActive(); }
  // The server calls this as soon as it has chosen the tick, so that all clients know it in time.
  void Prepare(const Use& use);
  void Begin(const Use& use);
  // Ends the special early: OnCompleted isn't called.
  void End() { End(false); }
  bool IsActive() const { return _use || (_announced->IsOn && _announced->Use.At <= Tick()); }
  bool IsInUse(SkillSubCategory) const override { return IsActive(); }

  void OnGround(SceneObject*) override { End(); }
  void OnDied(SceneObject*) override { End(); }

protected:
  // Returns the cooldown that is left for a special that has lasted for `lasted`: `factor` times that, but at
  // least `least`.
  static Ticks CooldownAfter(Ticks lasted, float factor, Ticks least);

  virtual SpecialProperties Shown(const SkillProfile& skill) const = 0;
  // True if a clock above the player shows the time that is left.
  virtual bool ShowsTime() const { return false; }
  virtual Ticks DurationOf(const SkillProfile& skill) const;
  // True if the derived class always ends it, on the player's own client too. Its duration is only shown.
  virtual bool EndsItself() const { return false; }
  virtual void OnPrepare(const SkillProfile&) {}  // the player can still move before the special begins
  virtual void OnBegin(const SkillProfile&) {}
  virtual void OnStep() {}
  virtual void OnCompleted(const SkillProfile&) {}  // called when its time is over
  // Returns nothing if the cooldown has already begun with the use.
  virtual std::optional<Ticks> Cooldown(const SkillProfile&, Ticks) const { return std::nullopt; }
  virtual void OnShow(bool, const SkillProfile&) {}  // clients only

  void Keep(Hold hold) { _holds.push_back(std::move(hold)); }
  bool HasBegun() const { return _use.has_value(); }  // on the server and on the player's own client
  const Use& CurrentUse() const { return _use ? *_use : _announced->Use; }
  Ticks Duration() const { return _duration; }

  void StartClientCallback() override;
  void DisableCallback() override { End(); }
  void FixedUpdateLoop() override;

private:
  const SkillProfile* Skill() const;
  void End(bool completed);
  // Shows that this use has begun, or without one, that the special has ended.
  void Show(const Use* use);
  void OnAnnounced(const Announcement& news);
  void OnEnded(Skelder::Tick at);

  Synced<Announcement> _announced{this, &LastingSpecial::OnAnnounced};
  // Tells the player's own client. _announced doesn't, if a special ends on the same step on which it has
  // begun: a shot that was waiting for its weapon ends a shield at once.
  TargetRpc<Skelder::Tick> TargetEnded{this, "TargetEnded", &LastingSpecial::OnEnded};
  std::optional<Use> _use;  // while it runs, on the server and on the player's own client
  Ticks _duration;
  Skelder::Tick _endedAt{-1};  // the player's own client only: when the server has ended the last use
  std::vector<Hold> _holds;
  std::optional<Skelder::Tick> _shownSince;  // the beginning of the use that this client shows
  bool _canShow = false;                     // all components that show it have been added
};

}  // namespace Skelder
