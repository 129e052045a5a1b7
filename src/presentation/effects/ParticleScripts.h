#pragma once

#include <string>
#include <vector>

#include "engine/Curve.h"
#include "engine/Template.h"
#include "engine/physics/Collider.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Ribbon.h"
#include "presentation/effects/SpawnGroup.h"
#include "presentation/effects/Timeline.h"

// Components that move, colour and change effects. Those in the first half need a timeline beside them, and
// their curves run over its progress.
namespace Skelder {

class WQLPositionLerp final : public TimelineComponent {
public:
  Curve X = 0, Y = 0, Z = 0;  // units along the axes of the parent
  static constexpr auto Fields = FieldList(Field("X", &WQLPositionLerp::X), Field("Y", &WQLPositionLerp::Y),
                                           Field("Z", &WQLPositionLerp::Z));
  void OnFrame() override;
};

// Factors for the normal size on each axis.
class ScaleLerpCurve final : public TimelineComponent {
public:
  Curve X = 1, Y = 1, Z = 1;
  static constexpr auto Fields = FieldList(Field("X", &ScaleLerpCurve::X), Field("Y", &ScaleLerpCurve::Y),
                                           Field("Z", &ScaleLerpCurve::Z));
  void OnFrame() override;
};

class WQLScaleLerpCurve final : public TimelineComponent {
public:
  Curve Scale = 1;
  static constexpr auto Fields = FieldList(Field("Scale", &WQLScaleLerpCurve::Scale));
  void OnFrame() override;
};

// Changes a colour of a mesh's material, and restores it at the end.
class KXERecolorMaterial final : public TimelineComponent {
public:
  Ref<Renderer> RecolorMesh;  // if not set, the renderer beside it
  std::string PropName = "_Color";
  float SpeedMultiplier = 1;  // how often the gradient is played during one run of the timeline
  Skelder::Gradient Gradient;
  Color DefaultColor;
  static constexpr auto Fields = FieldList(Field("RecolorMesh", &KXERecolorMaterial::RecolorMesh),
                                           Field("PropName", &KXERecolorMaterial::PropName),
                                           Field("SpeedMultiplier", &KXERecolorMaterial::SpeedMultiplier),
                                           Field("Gradient", &KXERecolorMaterial::Gradient),
                                           Field("DefaultColor", &KXERecolorMaterial::DefaultColor));
  void OnFrame() override;

private:
  bool _reseted = true;
};

// How many degrees the object rotates in each frame.
class KXERotation final : public TimelineComponent {
public:
  Curve AngularX = 0, AngularY = 0, AngularZ = 0;
  static constexpr auto Fields =
      FieldList(Field("AngularX", &KXERotation::AngularX), Field("AngularY", &KXERotation::AngularY),
                Field("AngularZ", &KXERotation::AngularZ));
  void OnFrame() override;
};

// Moves to another object.
class KXETargetPosition final : public TimelineComponent {
public:
  Curve LerpCurve{{{0, 0}, {1, 1}}};
  Ref<SceneObject> Target;
  Vec3 Offset;
  static constexpr auto Fields =
      FieldList(Field("LerpCurve", &KXETargetPosition::LerpCurve),
                Field("Target", &KXETargetPosition::Target), Field("Offset", &KXETargetPosition::Offset));
  void OnFrame() override;
};

// A trail whose length depends on the size of the particles beside it. There is none while the timeline runs.
class KXETrailParticleController final : public TimelineComponent {
public:
  void OnFrame() override;
};

class KXE_Trail_Recolor final : public TimelineComponent {
public:
  Gradient ColorOverLife;  // over the timeline's seconds
  static constexpr auto Fields = FieldList(Field("ColorOverLife", &KXE_Trail_Recolor::ColorOverLife));
  void OnFrame() override;
};

class KXEParticlesGroupRandomInstances final : public Component, public IFrameObserver {
public:
  bool PlayOnAwake = false;
  std::vector<TransformsAndPrefabsGroup> ParticleGroups;
  static constexpr auto Fields =
      FieldList(Field("PlayOnAwake", &KXEParticlesGroupRandomInstances::PlayOnAwake),
                Field("ParticleGroups", &KXEParticlesGroupRandomInstances::ParticleGroups));
  void Play();
  void OnFrame() override;

protected:
  void Start() override {
    if (PlayOnAwake) Play();
  }

private:
  bool _isPlaying = false;
};

// ---- Without a timeline

// Pauses particles that the main camera doesn't see. For effects that never end.
class CustomParticleCulling final : public Component, public IFrameObserver {
public:
  float CullingRadius = 10;
  Ref<ParticleSystem> Target;
  std::vector<Ref<Renderer>> Renderers;  // also hidden; if empty, all below the target
  static constexpr auto Fields = FieldList(Field("CullingRadius", &CustomParticleCulling::CullingRadius),
                                           Field("Target", &CustomParticleCulling::Target),
                                           Field("Renderers", &CustomParticleCulling::Renderers));
  void OnFrame() override;

protected:
  void OnDisable() override { Show(true); }

private:
  void Show(bool visible);
  bool _isVisible = true;
};

// Bursts of particles that jump over the ground, each with its own height.
class WIP_ParticlesBounce final : public Component, public IFrameObserver, public ILateFrameObserver {
public:
  int32_t Count = 10;
  float InitialSpeed = 100, DragForce = 3, BounceFreq = 5, BounceHeight = 10;
  std::vector<Ref<ParticleSystem>> SmokePS;  // their materials receive the position of the burst
  static constexpr auto Fields =
      FieldList(Field("Count", &WIP_ParticlesBounce::Count), Field("SmokePS", &WIP_ParticlesBounce::SmokePS),
                Field("InitialSpeed", &WIP_ParticlesBounce::InitialSpeed),
                Field("DragForce", &WIP_ParticlesBounce::DragForce),
                Field("BounceFreq", &WIP_ParticlesBounce::BounceFreq),
                Field("BounceHeight", &WIP_ParticlesBounce::BounceHeight));
  void OnFrame() override;
  void OnLateFrame() override;

private:
  void Burst();
  double _nextBurst = 0;
};

// Creates large clouds that rise and small ones that spread on the ground, all at the start.
class Kozzu_ParticlesEmission final : public Component {
public:
  int32_t CountBigPuffs = 7, CountSmallPuffs = 20;
  float SpeedBigsPuffs = 1, SpreadBigPuffs = 30, SpeedSmallPuffs = 1, ScaleSmallPuffs = 0.3f;
  static constexpr auto Fields =
      FieldList(Field("CountBigPuffs", &Kozzu_ParticlesEmission::CountBigPuffs),
                Field("SpeedBigsPuffs", &Kozzu_ParticlesEmission::SpeedBigsPuffs),
                Field("SpreadBigPuffs", &Kozzu_ParticlesEmission::SpreadBigPuffs),
                Field("CountSmallPuffs", &Kozzu_ParticlesEmission::CountSmallPuffs),
                Field("SpeedSmallPuffs", &Kozzu_ParticlesEmission::SpeedSmallPuffs),
                Field("ScaleSmallPuffs", &Kozzu_ParticlesEmission::ScaleSmallPuffs));

protected:
  void Start() override;
};

// Passes the centre of the explosion to the materials of particle systems.
class KozzuExpLightCenter final : public Component {
public:
  std::vector<Ref<ParticleSystem>> Ps;
  static constexpr auto Fields = FieldList(Field("Ps", &KozzuExpLightCenter::Ps));

protected:
  void Start() override;
};

// Removes dust and leaves that fall into a lake.
class KozzuRemoveParticleFromLake final : public Component, public ILateFrameObserver {
public:
  float Radius = 5;
  std::vector<Ref<ParticleSystem>> Ps;
  static constexpr auto Fields = FieldList(Field("Radius", &KozzuRemoveParticleFromLake::Radius),
                                           Field("Ps", &KozzuRemoveParticleFromLake::Ps));
  void OnLateFrame() override;

protected:
  void Start() override;

private:
  std::vector<Ref<Collider>> _lakes;
};

// Gives several particle systems the same colour.
class TPG_OnGame_Recolor final : public Component {
public:
  Color OwnColor;
  bool RecolorOnAwake = false;
  std::vector<Ref<ParticleSystem>> RecolorCells;
  static constexpr auto Fields = FieldList(Field("Color", &TPG_OnGame_Recolor::OwnColor),
                                           Field("RecolorOnAwake", &TPG_OnGame_Recolor::RecolorOnAwake),
                                           Field("RecolorCells", &TPG_OnGame_Recolor::RecolorCells));
  void SetColor(Color color);

protected:
  void Start() override {
    if (RecolorOnAwake) SetColor(OwnColor);
  }
};

// Hides what an animal holds, and shows it again.
class HeldMeshes final : public Component {
public:
  std::vector<Ref<Renderer>> Meshes;
  static constexpr auto Fields = FieldList(Field("Meshes", &HeldMeshes::Meshes));
  void Show() { SetShown(true); }
  void Hide() { SetShown(false); }

private:
  void SetShown(bool shown);
};

void RegisterParticleScripts(ComponentRegistry& registry);

}  // namespace Skelder
