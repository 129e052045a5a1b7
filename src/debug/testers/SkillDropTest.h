#pragma once

#include "engine/SceneObject.h"
#include "skills/drops/SkillsInitialDropsConfig.h"

namespace Skelder {

// Draws skills from the SkillGameDrop of the same object, and logs how often each category and rarity came.
class SkillDropTest final : public Component {
public:
  int32_t NumIterations = 1000;
  Asset<SkillsInitialDropsConfig> DefaultSkills;
  static constexpr auto Fields = FieldList(Field("NumIterations", &SkillDropTest::NumIterations),
                                           Field("DefaultSkills", &SkillDropTest::DefaultSkills));

protected:
  void Awake() override;
};

}  // namespace Skelder
