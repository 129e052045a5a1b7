#pragma once

#include <vector>

#include "engine/view/Ribbon.h"
#include "presentation/BaseRendererController.h"
#include "skills/Aim.h"

namespace Skelder {

class CircleRenderer;
class SkillProfile;

// Draws on the ground where a shot would go and how far. Walls shorten all shapes except sectors and the
// boomerang's path.
class SkillHintRenderer final : public BaseRenderer, public IGameUpdateObserver {
public:
  // `style` is how the character uses the weapon, or None for specials. A skill without a hint shows nothing.
  void ShowHint(const SkillProfile& skill, SkillCategory style, const SkillHintProperties& aim);
  void HideAllHints();
  void HideChameleonTongue();

protected:
  void UpdateLoop() override;
  void DisableCallback() override { HideAllHints(); }

private:
  void MakeShapes();
  void ShowLine(Vec3 direction, float length, float width, Color color);
  void ShowThickLine(Vec3 direction, float length, Color color);
  void ShowSector(Vec3 direction, const SkillProfile& skill, Color color);
  void ShowCircle(Vec3 direction, float distance, float radius, float lineWidth, Color color);
  void ShowSniper(const SkillProfile& skill, const SniperHintProperties& aim);
  void ShowBoomerang(const SkillProfile& skill, const SkillHintProperties& aim, Color color);

  // Returns how far a shot or lunge, or a throw over low obstacles, gets before a wall stops it.
  float GetMaxDistanceSphere(Vec3 direction, float range, bool includeRadius) const;
  float GetMaxDistanceRay(Vec3 direction, float range) const;

  LineRenderer& AddLine(const char* name, const char* material = "AimLine");
  CircleRenderer& AddCircle(const char* name);

  Ref<SceneObject> _root;  // at the player's feet, without a rotation
  Ref<LineRenderer> _line, _arrowShaft, _arrowHead, _curve, _tongue;
  Ref<CircleRenderer> _sector, _area, _innerArea;

  // The colours of lines, sectors and circles, and of each shape while the skill can't be used
  Color _lineStartColor{1, 1, 1, 0.75f}, _circleSectorColor{1, 0.95f, 0.75f, 0.35f},
      _circleAreaColor = _circleSectorColor, _cannotUseColor{0.9f, 0.2f, 0.2f, 0.4f};
  float _borderWidth = 0.12f, _edgeWidth = 0.06f;  // of sectors and circles

public:
  static constexpr auto Fields = FieldList(Field("LineStartColor", &SkillHintRenderer::_lineStartColor),
                                           Field("CircleSectorColor", &SkillHintRenderer::_circleSectorColor),
                                           Field("CircleAreaColor", &SkillHintRenderer::_circleAreaColor),
                                           Field("CannotUseColor", &SkillHintRenderer::_cannotUseColor),
                                           Field("BorderWidth", &SkillHintRenderer::_borderWidth),
                                           Field("EdgeWidth", &SkillHintRenderer::_edgeWidth));
};

}  // namespace Skelder
