#pragma once

#include <vector>

#include "engine/Routine.h"
#include "engine/World.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"
#include "metagame/MetagameClientFactory.h"

// Marks on buttons that tell where something new waits.
namespace Skelder {

enum class BadgeType : int32_t { None = 0, StoreFreeItem = 1, NewChar = 2, CharUpgrade = 3, StoreNewOffer = 4 };
constexpr auto EnumTable(BadgeType) {
  using enum BadgeType;
  return EnumNames<BadgeType>({{"None", None},
                               {"StoreFreeItem", StoreFreeItem},
                               {"NewChar", NewChar},
                               {"CharUpgrade", CharUpgrade},
                               {"StoreNewOffer", StoreNewOffer}});
}

// "objects/ui/Badge.json": "!" for one, the number of more, hidden for none.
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

// Counts what waits and keeps the badges up to date. A service of the world, filled once the player's data is
// there.
class BadgeSystem {
public:
  BadgeSystem() = default;
  BadgeSystem(const BadgeSystem&) = delete;

  static void Initialize(World& world, const MetagameCacheCollection& caches);

  void Register(BadgeView& badge);
  int32_t GetBadgeNumber(BadgeType type) const;

private:
  void UpdateBadges();
  // New offers and free chests come with the time, of which no cache tells.
  Routine Poll();

  MetagameCacheCollection _caches;
  std::vector<Ref<BadgeView>> _registeredBadges;
  Connection _inventoryChanged, _shopChanged;
  RoutineHandle _polling;
};

}  // namespace Skelder
