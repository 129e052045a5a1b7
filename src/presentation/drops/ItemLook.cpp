#include "presentation/drops/ItemLook.h"

#include <algorithm>

#include "core/GameConfig.h"
#include "core/Layers.h"
#include "engine/view/Stage.h"
#include "match/CollisionTriggerController.h"
#include "presentation/ShaderConstants.h"
#include "skills/drops/DroppableController.h"
#include "skills/drops/Drops.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

class ItemLook final : public GameBehaviour, public IDroppable, public IFrameObserver {
public:
  void OnChangeSkillProfile() override {
    const auto& skill = Get<DroppableController>()->SkillProfile();
    if (!_body || !skill) return;
    auto& shape = *_body->Get<ModelRenderer>();
    shape.SetModel(GetWorld().Service<Stage>().Models.Get("Item" + std::string(NameOf(skill->Category()))));
    Color color = Core().Match.GameConfig->SkillsConfig.GetRarityColor(skill->Rarity());
    shape.OwnMaterial().Values.Set(ShaderConstants::OutlineColor, color);
    shape.OwnMaterial().Values.Set(ShaderConstants::Outline, 0.05f);
  }
  void OnPlayerDrop(Vec3 from) override {
    _flight = from - GetObject().Position();
    _flownSeconds = 0;
  }
  void OnFrame() override {
    if (!_body) return;
    constexpr float flightSeconds = 0.45f, degreesASecond = 60;
    _flownSeconds += GetWorld().Time.FrameSeconds;
    float left = std::max(0.f, 1 - _flownSeconds / flightSeconds);
    Vec3 place = _flight * left;
    place.y += 6 * left * (1 - left) + 0.15f + 0.8f * TakenUp();
    _body->SetLocalPosition(place);
    _body->SetLocalRotation(Quat::Euler({0, _flownSeconds * degreesASecond, 0}));
  }

protected:
  void StartCallback() override {
    _body = &GetWorld().Create("Item", &GetObject());
    _body->SetLocalScale({1.5f, 1.5f, 1.5f});
    _body->Add<ModelRenderer>();
    OnChangeSkillProfile();
  }

private:
  // By the own player, from 0 to 1
  float TakenUp() const {
    if (!Get<DroppableController>()->HasAnyPlayerOnTopOf()) return 0;
    const auto& skill = Get<DroppableController>()->SkillProfile();
    for (const auto& [since, collider] :
         Get<CollisionTriggerController>()->GetAllInsideColliders(MaskOf(Layer::Player))) {
      auto* inventory = collider->GetObject().Get<GameInventoryController>();
      if (!skill || !inventory || !inventory->IsLocalPlayer()) continue;
      return std::min(1.f,
                      (Tick() - since).Seconds() / inventory->GetDroppableTicksToCollect(*skill).Seconds());
    }
    return 0;
  }

  Ref<SceneObject> _body;
  Vec3 _flight;
  float _flownSeconds = 1;
};

}  // namespace

void ShowItem(SceneObject& item, const MatchOnScreen&) {
  item.Add<ItemLook>();
}

}  // namespace Skelder
