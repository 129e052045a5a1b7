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

// Shows an arena's ground. Land, paths and water come from its packed pictures. Small plants and other
// details are added around the point at which the main camera looks.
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
  // The result is a share of GroundLook::Reach, from -1 to 1.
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
