/*
 * Animates effects in two ways. Components with a timeline read the KXEMain beside them through
 * Main() in each frame, and those that move or scale the object work from the rest values that
 * KXEMain saved when the run began, so it can put the object back afterwards. The others work
 * alone: they emit or change particles at the start or in bursts, then adjust or remove them in
 * OnLateFrame. RegisterParticleScripts ties the components to the names that content uses.
 */
#include "presentation/effects/ParticleScripts.h"

#include <cmath>

#include "core/Layers.h"
#include "engine/TemplateCall.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionSpace.h"
#include "engine/view/Stage.h"

namespace Skelder {

namespace {

Vec3 At(const Curve& x, const Curve& y, const Curve& z, float progress) {
  return {x.At(progress), y.At(progress), z.At(progress)};
}
Vec3 Times(Vec3 a, Vec3 b) {
  return {a.x * b.x, a.y * b.y, a.z * b.z};
}
float Fraction(float value) {
  return value - std::floor(value);
}
// Returns a random point in a ball with the radius 1.
Vec3 InBall(Random& random) {
  // Draws from the cube around the ball until a point lies inside. (0.9, 0.9, 0) has the squared
  // length 1.62 and is drawn again; keeping it would favour the directions of the corners.
  for (;;) {
    const Vec3 point{random.Range(-1.f, 1.f), random.Range(-1.f, 1.f), random.Range(-1.f, 1.f)};
    if (point.SqrLength() <= 1) return point;
  }
}
void TellCenter(const std::vector<Ref<ParticleSystem>>& blast, Vec3 center) {
  for (const auto& particles : blast)
    if (particles) particles->Own.Set("_explosionCenter", Vec4(center, 0));
}

}  // namespace

// The offset is added to the rest position and not to the current one, so nothing adds up from
// frame to frame.
void WQLPositionLerp::OnFrame() {
  if (Main().IsPlaying())
    GetObject().SetLocalPosition(Main().RestPosition() + At(X, Y, Z, Main().GetProgress()));
}

// Each axis has its own factor: a rest scale of (2, 2, 2) with Y at 0.5 gives (2, 1, 2).
void ScaleLerpCurve::OnFrame() {
  if (Main().IsPlaying())
    GetObject().SetLocalScale(Times(Main().RestScale(), At(X, Y, Z, Main().GetProgress())));
}

void WQLScaleLerpCurve::OnFrame() {
  if (Main().IsPlaying()) GetObject().SetLocalScale(Main().RestScale() * Scale.At(Main().GetProgress()));
}

void KXERecolorMaterial::OnFrame() {
  auto* renderer = RecolorMesh ? RecolorMesh.Get() : Get<Renderer>();
  const bool isPlaying = Main().IsPlaying();
  // After a run the default colour is written once, then _reseted keeps this idle until the next
  // run. It starts as true, so the material stays untouched before the first run.
  if (!renderer || !renderer->SharedMaterial() || (!isPlaying && _reseted)) return;
  _reseted = !isPlaying;
  // With a SpeedMultiplier of 2, a progress of 0.75 becomes 1.5, and the gradient is read at 0.5
  // in its second round.
  renderer->OwnValuesWith(PropName).Set(
      PropName, isPlaying ? Gradient.At(Fraction(Main().GetProgress() * SpeedMultiplier)) : DefaultColor);
}

void KXERotation::OnFrame() {
  const float progress = Main().GetProgress();
  if (!Main().IsPlaying() || progress <= 0) return;
  // This turns the current rotation further, unlike the curves for position and scale. Normalizing
  // stops rounding errors from growing over many frames.
  GetObject().SetLocalRotation(
      (GetObject().LocalRotation() * Quat::Euler(At(AngularX, AngularY, AngularZ, progress))).Normalized());
}

void KXETargetPosition::OnFrame() {
  if (!Main().IsPlaying() || !Target) return;
  const SceneObject* parent = GetObject().Parent();
  // The rest position is local to the parent, but the target's position is in the world, so both
  // must be in world space before they are mixed.
  const Vec3 rest = parent ? parent->ToWorld(Main().RestPosition()) : Main().RestPosition();
  GetObject().SetPosition(rest + (Target->Position() + Offset - rest) * LerpCurve.At(Main().GetProgress()));
}

void KXETrailParticleController::OnFrame() {
  auto* trail = Get<TrailRenderer>();
  const auto* particles = Get<ParticleSystem>();
  if (!trail || !particles) return;
  // A lifetime of 2 with a multiplier of 1 and a curve value of 0.5 gives a trail of 1 second.
  trail->Seconds = Main().IsPlaying() ? 0
                                      : particles->StartLifetime.At(0, 0) * particles->SizeMultiplier *
                                            particles->SizeOverLifetime.At(Main().GetProgress(), 0);
}

void KXE_Trail_Recolor::OnFrame() {
  auto* trail = Get<TrailRenderer>();
  if (trail && Main().Playing) trail->Own.Set("_Color", ColorOverLife.At(Main().Time));
}

void KXEParticlesGroupRandomInstances::Play() {
  for (auto& group : ParticleGroups) group.Play(GetWorld());
  _isPlaying = true;
}
void KXEParticlesGroupRandomInstances::OnFrame() {
  if (!_isPlaying) return;
  for (auto& group : ParticleGroups) group.Playing(GetWorld());
}

void CustomParticleCulling::OnFrame() {
  const Camera* camera = Stage::MainCameraOf(GetWorld());
  // Without a main camera the effect counts as visible, so it keeps playing.
  const bool isVisible = !camera || camera->Sees(GetObject().Position(), CullingRadius);
  // Only a change is passed on, so Play and Pause aren't called in each frame.
  if (isVisible != _isVisible) Show(isVisible);
}

void CustomParticleCulling::Show(bool visible) {
  _isVisible = visible;
  if (!Target) return;
  visible ? Target->Play() : Target->Pause();
  auto show = [visible](Renderer& renderer) {
    // A particle system is a renderer too, but it is left enabled here because Play and Pause
    // already control it.
    if (!dynamic_cast<ParticleSystem*>(&renderer)) renderer.SetEnabled(visible);
  };
  if (Renderers.empty()) Target->GetObject().EachInChildren<Renderer>(show);
  for (const auto& renderer : Renderers)
    if (renderer) show(*renderer);
}

void WIP_ParticlesBounce::OnFrame() {
  constexpr double untilNext = 2;
  const double now = GetWorld().Time.GameSeconds;
  // _nextBurst starts at 0, so the first burst comes in the first frame, and the others follow at
  // least 2 seconds of game time apart.
  if (now < _nextBurst) return;
  _nextBurst = now + untilNext;
  Burst();
}

void WIP_ParticlesBounce::Burst() {
  TellCenter(SmokePS, GetObject().Position());
  auto* particles = Get<ParticleSystem>();
  if (!particles) return;
  // The seeds begin at 0 in each burst, so the same index gets the same direction and speed factor
  // every time.
  uint64_t seed = 0;
  for (Particle& particle : particles->Emit(Count)) {
    Random random(seed++);
    const float speed = random.Range(0.5f, 1.5f);
    Vec3 way = InBall(random);
    // The absolute value keeps the direction above the ground, and the small factor keeps it flat.
    way.y = std::abs(way.y) * random.Range(0.1f, 0.4f);
    particle.Velocity = way.Normalized() * (InitialSpeed * speed);
  }
}

void WIP_ParticlesBounce::OnLateFrame() {
  auto* particles = Get<ParticleSystem>();
  // InitialSpeed is a divisor below, so it must be above 0.
  if (!particles || InitialSpeed <= 0) return;
  // Game time is wrapped each hour, because a float loses the small steps between frames when its
  // value gets large.
  const auto time = static_cast<float>(std::fmod(GetWorld().Time.GameSeconds, 3600));
  // With a DragForce of 3, a frame of 0.02 seconds leaves 0.94 of the velocity. The lower limit
  // keeps a long frame from reversing it.
  const float slower = std::max(0.f, 1 - DragForce * GetWorld().Time.FrameSeconds);
  for (Particle& particle : particles->Particles) {
    // Each particle keeps its own phase for as long as it lives.
    const float hop = std::abs(std::cos(time * BounceFreq + particle.Share * 2 * Pi));
    // The height is set anew in each frame and sinks as drag slows the particle. At half the
    // initial speed, with a full hop, a BounceHeight of 10 and a Share of 0.5, it is 0.5 * 1 * 10
    // * 1 = 5.
    particle.Position.y =
        particle.Velocity.Length() / InitialSpeed * hop * BounceHeight * (0.5f + particle.Share);
    particle.Velocity = particle.Velocity * slower;
  }
}

void Kozzu_ParticlesEmission::Start() {
  auto* particles = Get<ParticleSystem>();
  if (!particles) return;
  int32_t index = 0;
  for (Particle& particle : particles->Emit(CountBigPuffs + CountSmallPuffs)) {
    Random random(static_cast<uint64_t>(index));
    const float speed = particle.Velocity.Length();
    // The first CountBigPuffs particles become large clouds and the rest small ones. Both keep the
    // speed they were emitted with as the base for their factor.
    if (index++ < CountBigPuffs) {
      // A spread of 30 degrees limits x and z to between -0.5 and 0.5, while y is at least 0.5, so
      // the clouds mainly rise.
      const float spread = SpreadBigPuffs * DegToRad;
      const Vec3 way{std::sin(spread * GetWorld().Effects.Range(-1.f, 1.f)), random.Range(0.5f, 1.f),
                     std::sin(spread * random.Range(-1.f, 1.f))};
      particle.Velocity = way.Normalized() * (speed * SpeedBigsPuffs);
    } else {
      Vec3 way = InBall(random);
      // The height is removed before normalizing, so the full speed goes along the ground.
      way.y = 0;
      particle.StartSize *= ScaleSmallPuffs;
      particle.Velocity = way.Normalized() * (speed * SpeedSmallPuffs);
    }
  }
}

void KozzuExpLightCenter::Start() {
  TellCenter(Ps, GetObject().Position());
}

void KozzuRemoveParticleFromLake::Start() {
  constexpr LayerMask lakes = MaskOf(Layer::LakeInside) | MaskOf(Layer::LakeBorder);
  // Lakes are looked up once, around the position at the start; later frames test only these.
  for (Collider* lake : CollisionSpace::Of(GetWorld()).Overlap(GetObject().Position(), Radius, lakes))
    _lakes.push_back(lake);
}

void KozzuRemoveParticleFromLake::OnLateFrame() {
  if (_lakes.empty()) return;
  for (const auto& particles : Ps) {
    if (!particles) continue;
    std::erase_if(particles->Particles, [this](const Particle& particle) {
      // A lake may be gone by now, so each reference is checked before use.
      return std::ranges::any_of(
          _lakes, [&](const Ref<Collider>& lake) { return lake && lake->Contains(particle.Position); });
    });
  }
}

void TPG_OnGame_Recolor::SetColor(Color color) {
  for (const auto& cell : RecolorCells)
    if (cell) cell->StartColor = color;
}

void HeldMeshes::SetShown(bool shown) {
  for (const auto& mesh : Meshes)
    if (mesh) mesh->SetEnabled(shown);
}

void RegisterParticleScripts(ComponentRegistry& registry) {
  registry.Add<WQLPositionLerp>();
  // Both names create the same class.
  registry.Add<ScaleLerpCurve>("WQLScaleAxisLerpCurve");
  registry.Add<ScaleLerpCurve>("KXEScaleLerpCurve");
  registry.Add<WQLScaleLerpCurve>();
  registry.Add<KXERecolorMaterial>();
  registry.Add<KXERotation>();
  registry.Add<KXETargetPosition>();
  registry.Add<KXETrailParticleController>();
  registry.Add<KXE_Trail_Recolor>();
  registry.Add<KXEParticlesGroupRandomInstances>();
  registry.Add<CustomParticleCulling>();
  registry.Add<WIP_ParticlesBounce>();
  registry.Add<Kozzu_ParticlesEmission>();
  registry.Add<KozzuExpLightCenter>();
  registry.Add<KozzuRemoveParticleFromLake>();
  registry.Add<TPG_OnGame_Recolor>();
  AddCall(registry, "TPG_OnGame_Recolor.SetColor", &TPG_OnGame_Recolor::SetColor);
}

}  // namespace Skelder
