#pragma once

#include <vector>

#include "engine/Routine.h"
#include "engine/World.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"
#include "screens/ViewControllerFactory.h"

// Badges on buttons show that there is something new.
namespace Skelder {

enum class BadgeType : int32_t {
  None = 0,
  StoreFreeItem = 1,
  NewChar = 2,
  CharUpgrade = 3,
  StoreNewOffer = 4
};
constexpr auto EnumTable(BadgeType) {
  using enum BadgeType;
  return EnumNames<BadgeType>({{"None", None},
                               {"StoreFreeItem", StoreFreeItem},
                               {"NewChar", NewChar},
                               {"CharUpgrade", CharUpgrade},
                               {"StoreNewOffer", StoreNewOffer}});
}

// "objects/ui/Badge.json": shows "!" for 1 and the number for more. It is hidden for 0.
class BadgeView final : public BoundComponent {
public:
  BadgeType Type = BadgeType::None;
  void SetAmount(int32_t amount);
  static constexpr auto Fields = FieldList(Field("Counts", &BadgeView::Type));

protected:
  void Bind(Elements& elements) override;
  void Start() override;

private:
  Ref<SceneObject> _badge;
  Ref<Text> _label;
};

// Counts new things and updates the badges. A service of the world, for one run of the game.
class BadgeSystem {
public:
  explicit BadgeSystem(const SharedObjects& shared);
  BadgeSystem(const BadgeSystem&) = delete;
  ~BadgeSystem();

  void Register(BadgeView& badge);
  int32_t GetBadgeNumber(BadgeType type) const;

private:
  void UpdateBadges();
  // No cache reports new offers and free chests, which depend on the time.
  Routine Poll();

  const SharedObjects& _shared;
  std::vector<Ref<BadgeView>> _registeredBadges;
  Connection _inventoryChanged, _shopChanged;
  RoutineHandle _polling;
};

}  // namespace Skelder
