#pragma once

#include <string>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/Template.h"

namespace Skelder {

// Fills a test arena with trees, bushes and rocks, always the same ones.
class ArenaTestObstaclesGenerator final : public Component {
public:
  std::vector<std::string> Trees, Bushes, Rocks;  // templates; a kind without any leaves its places free
  static constexpr auto Fields = FieldList(Field("Trees", &ArenaTestObstaclesGenerator::Trees),
                                           Field("Bushes", &ArenaTestObstaclesGenerator::Bushes),
                                           Field("Rocks", &ArenaTestObstaclesGenerator::Rocks));

protected:
  void Start() override;

private:
  const std::vector<std::string>* KindAt(int x, int z) const;
};

}  // namespace Skelder
