#include "presentation/drops/DroppablePresentation.h"

#include "characters/MainPlayerHolder.h"
#include "core/Layers.h"
#include "engine/CodeNeeds.h"
#include "match/CollisionTriggerController.h"
#include "match/PlayerObservers.h"
#include "presentation/MatchPresentation.h"
#include "presentation/drops/DroppableRenderer.h"
#include "presentation/sound/SoundsManager.h"
#include "skills/drops/DroppableController.h"
#include "skills/drops/Drops.h"
#include "skills/drops/ItemChoice.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

const Needs<DroppableController, VisibilityController> needs;

// Decides how an item looks to the main player: whether it is worth taking, and how far the player has picked
// it up.
class DroppableRendererController final : public BaseRendererController<DroppableRenderer>,
                                          public IDroppable,
                                          public IBuilding,
                                          public IGameUpdateObserver {
public:
  void Setup(const MatchOnScreen& screen) {
    _mainPlayer = &screen.MainPlayer;
    Get<DroppableController>()->AddStartHandler(Initialize());
  }

  void OnChangeSkillProfile() override {
    if (Renderer()) Renderer()->Setup(*Item());
  }
  void OnPlayerDrop(Vec3 from) override {
    OnceShown([this, from] { Renderer()->ShowPlayerDropAnim(from); });
  }
  void OnEnterBuilding() override { SetInside(true); }
  void OnExitBuilding() override { SetInside(false); }

protected:
  void OnInitialized() override {
    MakeRenderer<"renderers/DroppableRenderer">().Setup(*Item());
    SetInside(_isInside);
  }

  void UpdateLoop() override {
    auto* inventory = _mainPlayer->InventoryHolder.Behaviour();
    if (!inventory || !Renderer() || !Item()) return ShowTakingUp({});
    Renderer()->UpdateLocalSkillValue(IsWorthTaking(*inventory));
    Renderer()->SetVisible(_mainPlayer->VisibilityHolder.CanSee(*Get<VisibilityController>()));
    ShowTakingUp(TakenUp(*inventory));
  }
  void DisableCallback() override { ShowTakingUp({}); }

private:
  const std::optional<SkillProfile>& Item() const { return Get<DroppableController>()->SkillProfile(); }
  void SetInside(bool inside) {
    _isInside = inside;
    if (Renderer()) Renderer()->SetXRay(!inside);
  }

  bool IsWorthTaking(const GameInventoryController& inventory) const {
    SkillCategory category = Item()->Category();
    if (category == SkillCategory::Consumable || category == SkillCategory::Potion)
      return inventory.SupportsCategory(category);
    return IsImprovement(inventory, *Item());
  }

  // Returns nothing if the player isn't picking up this item.
  std::optional<float> TakenUp(GameInventoryController& inventory) const {
    std::array<CollisionTriggerController::CollisionData, 10> inside;
    size_t count =
        Get<CollisionTriggerController>()->GetAllInsiderColliderNonAlloc(inside, MaskOf(Layer::Player));
    for (size_t i = 0; i < count; i++) {
      if (&inside[i].CollisionCollider->GetObject() != &inventory.GetObject() ||
          !inventory.IsEligible(*Item()))
        continue;
      auto whole = static_cast<float>(inventory.GetDroppableTicksToCollect(*Item()).Count);
      return whole > 0 ? static_cast<float>((Tick() - inside[i].Tick).Count) / whole : 1;
    }
    return std::nullopt;
  }
  void ShowTakingUp(std::optional<float> filled) {
    if (Renderer() && filled) Renderer()->ShowCircleLoading(*filled);
    if (std::exchange(_isTakenUp, filled.has_value()) == _isTakenUp) return;
    if (_isTakenUp) {
      _sound = SoundsManager::Play(SoundType::GameplayDropCollectStart, GetObject());
    } else {
      SoundsManager::Stop(GetWorld(), _sound);
      if (Renderer()) Renderer()->HideCircleLoading();
    }
  }

  MainPlayerHolder* _mainPlayer = nullptr;
  bool _isInside = false, _isTakenUp = false;
  PlayingId _sound = 0;
};

}  // namespace

void ShowDroppable(SceneObject& item, const MatchOnScreen& screen) {
  item.Add<DroppableRendererController>().Setup(screen);
}

void RegisterDropPresentation(ComponentRegistry& registry) {
  registry.Add<DroppableRenderer>();
}

}  // namespace Skelder
