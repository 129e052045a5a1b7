#pragma once

#include <memory>
#include <string>

#include "engine/Fields.h"
#include "engine/SceneObject.h"

namespace Skelder {

class NavMesh;

// The arena's navigation mesh. The world uses it for as long as this component is enabled.
class ArenaNavMesh final : public Component {
public:
  std::string File;  // name of the mesh's file in the content
  static constexpr auto Fields = FieldList(Field("File", &ArenaNavMesh::File));

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  std::shared_ptr<NavMesh> _mesh;
};

}  // namespace Skelder
