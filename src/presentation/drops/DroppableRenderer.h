#pragma once

#include <vector>

#include "engine/view/ParticleSystem.h"
#include "presentation/BaseRendererController.h"
#include "presentation/aims/CircleRenderer.h"
#include "skills/SkillProfile.h"

namespace Skelder {

// Shows an item on the ground. An item that is worth taking is large, has an outline and floats. Other items
// are small and faint.
class DroppableRenderer final : public BaseRenderer, public IGameUpdateObserver {
public:
  void Setup(const SkillProfile& skill);
  void UpdateLocalSkillValue(bool isWorthTaking);
  void SetVisible(bool visible) { _isVisible = visible; }
  // Shows the item through walls.
  void SetXRay(bool enabled);
  // Shows how far the player has picked up the item, from 0 to 1.
  void ShowCircleLoading(float filled);
  void HideCircleLoading();
  // The item flies here from `from`.
  void ShowPlayerDropAnim(Vec3 from);

protected:
  void AwakeCallback() override;
  void UpdateLoop() override;

private:
  void ColorModel(SkillRarity rarity);

  Ref<SceneObject> _modelParent, _model, _rarityEffect;
  Ref<ParticleSystem> _particles;  // of the model
  Ref<CircleRenderer> _circle;
  std::vector<Ref<Renderer>> _surfaces;  // of the model
  std::vector<Ref<Renderer>> _effectSurfaces;
  bool _isWorthTaking = true, _isVisible = true, _hasXRay = true;
  std::optional<bool> _shownXRay;  // empty for a new model
  Vec3 _fullSize;
  float _opacity = 1;
  float _floatingSeconds = 0;

public:
  static constexpr auto Fields = FieldList(Field("ModelParent", &DroppableRenderer::_modelParent),
                                           Field("Circle", &DroppableRenderer::_circle));
};

}  // namespace Skelder
