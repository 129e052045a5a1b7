#include "match/ArenaNavMesh.h"

#include "core/AssetBundleLibrary.h"
#include "engine/navigation/Navigation.h"

namespace Skelder {

void ArenaNavMesh::OnEnable() {
  if (!_mesh) {
    auto bundle = AssetBundleLibrary::GetInstance(GetWorld()).BundleGameplay();
    auto saved = bundle ? bundle->Content().Read(File) : std::nullopt;
    if (!saved)
      throw ContentError(File + ": expected the navigation mesh of this arena; nobody can walk there now");
    _mesh = std::make_shared<NavMesh>(*saved);
  }
  Navigation::Of(GetWorld()).SetMesh(_mesh);
}

void ArenaNavMesh::OnDisable() {
  Navigation::Of(GetWorld()).DropMesh(_mesh.get());
}

}  // namespace Skelder
