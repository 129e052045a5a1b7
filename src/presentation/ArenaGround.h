#pragma once

#include <map>
#include <string>

#include "core/BiomeMap.h"
#include "core/GroundLook.h"
#include "engine/Random.h"
#include "engine/SceneObject.h"
#include "engine/Signal.h"
#include "engine/view/Renderer.h"

namespace Skelder {

// Shows an arena's ground: land, paths and water from its packed pictures, and around what the main camera
// looks at small plants and what lies between them.
class ArenaGround final : public Component, public IFrameObserver {
public:
  std::string File;  // in the content
  static constexpr auto Fields = FieldList(Field("File", &ArenaGround::File));

  void OnFrame() override;

protected:
  void Start() override;
  void OnDestroy() override;

private:
  using Patch = std::pair<int, int>;
  void Regrow();
  MeshRef GrowPlants(Patch patch) const;
  void ScatterDetails(Mesh& mesh, Random& random, Patch patch) const;
  // From -1 to 1 of GroundLook::Reach
  float DistanceAt(const Bytes& picture, Vec2 place) const;
  Color ColorAt(const Bytes& picture, Vec2 place) const;
  BiomeType BiomeAt(Vec2 place) const;
  size_t PixelAt(Vec2 place) const;

  GroundLook _look;
  TextureId _land = 0, _paths = 0, _grain = 0;
  std::map<Patch, Ref<SceneObject>> _plants;
  Connection _qualityChanged;
};

}  // namespace Skelder
