#pragma once

#include <memory>
#include <string>

#include "engine/Fields.h"
#include "engine/SceneObject.h"

namespace Skelder {

class NavMesh;

// Brings the navigation mesh of its scene: the world walks on it while this component is enabled.
class ArenaNavMesh final : public Component {
public:
  std::string File;  // in the content
  static constexpr auto Fields = FieldList(Field("File", &ArenaNavMesh::File));

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  std::shared_ptr<NavMesh> _mesh;
};

}  // namespace Skelder
