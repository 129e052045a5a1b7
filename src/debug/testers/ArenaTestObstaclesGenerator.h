#pragma once

#include <string>
#include <vector>

#include "engine/Names.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"

namespace Skelder {

// Fills a test arena with trees, bushes and rocks. Their places are always the same.
class ArenaTestObstaclesGenerator final : public Component {
public:
  // If a kind has none, its places stay free.
  std::vector<TemplateOf<>> Trees, Bushes, Rocks;
  static constexpr auto Fields = FieldList(Field("Trees", &ArenaTestObstaclesGenerator::Trees),
                                           Field("Bushes", &ArenaTestObstaclesGenerator::Bushes),
                                           Field("Rocks", &ArenaTestObstaclesGenerator::Rocks));

protected:
  void Start() override;

private:
  const std::vector<TemplateOf<>>* KindAt(int x, int z) const;
};

}  // namespace Skelder
