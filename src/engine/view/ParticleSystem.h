#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/Curve.h"
#include "engine/Signal.h"
#include "engine/view/Renderer.h"

namespace Skelder {

// Where particles begin and which way they fly, around the z axis of the shape. A shape's own rotation lets
// that point up unless it says otherwise.
enum class EmitterKind {
  Point,     // in all directions
  Ball,      // outwards
  HalfBall,  // outwards, on the side of the axis
  Cone,      // from a disc, along the axis and up to Angle away from it
  Circle,    // outwards, across the axis
  Box,       // along the axis
};
constexpr auto EnumTable(EmitterKind) {
  return EnumNames<EmitterKind>({{"Point", EmitterKind::Point},
                                 {"Ball", EmitterKind::Ball},
                                 {"HalfBall", EmitterKind::HalfBall},
                                 {"Cone", EmitterKind::Cone},
                                 {"Circle", EmitterKind::Circle},
                                 {"Box", EmitterKind::Box}});
}

struct EmitterShape {
  EmitterKind Kind = EmitterKind::Cone;
  Vec3 Position, Rotation{-90, 0, 0};
  float Radius = 0.5f;
  float RadiusThickness = 1;  // the share of the radius that particles begin on: 0 is only the rim
  float Arc = 360;            // degrees of the circle, from its x axis on
  float Angle = 25;
  Vec3 Size{1, 1, 1};  // of the box
  static constexpr auto Fields =
      FieldList(Field("Kind", &EmitterShape::Kind), Field("Position", &EmitterShape::Position),
                Field("Rotation", &EmitterShape::Rotation), Field("Radius", &EmitterShape::Radius),
                Field("RadiusThickness", &EmitterShape::RadiusThickness), Field("Arc", &EmitterShape::Arc),
                Field("Angle", &EmitterShape::Angle), Field("Size", &EmitterShape::Size));
};

struct ParticleBurst {
  float At = 0;  // seconds of the system's time
  CurveRange Count = 10;
  static constexpr auto Fields =
      FieldList(Field("At", &ParticleBurst::At), Field("Count", &ParticleBurst::Count));
};

enum class ParticleFacing {
  Camera,
  Ground,  // lies flat
  Flight   // along its velocity
};
constexpr auto EnumTable(ParticleFacing) {
  return EnumNames<ParticleFacing>({{"Camera", ParticleFacing::Camera},
                                    {"Ground", ParticleFacing::Ground},
                                    {"Flight", ParticleFacing::Flight}});
}

struct Particle {
  Vec3 Position, Velocity;  // in the world, or in the object's space when the system is Local
  float Age = 0, Lifetime = 1;
  float StartSize = 1;
  Color StartColor;
  float Turn = 0, Spin = 0;  // degrees, and degrees a second
  float Share = 0;           // its own random part of all settings that lie between two values
};

struct ParticleSheet {
  int Columns = 1, Rows = 1;
  int Row = 0;
  bool Plays = false;
  static constexpr auto Fields =
      FieldList(Field("Columns", &ParticleSheet::Columns), Field("Rows", &ParticleSheet::Rows),
                Field("Row", &ParticleSheet::Row), Field("Plays", &ParticleSheet::Plays));
};

// Many small things that fly and fade: sparks, smoke, leaves.
//
//   "ParticleSystem": {
//     "Material": "Puff", "Bursts": [{"Count": 12}], "Emitter": {"Kind": "HalfBall"},
//     "StartLifetime": {"From": 0.3, "To": 0.6}, "StartSpeed": 3, "StartColor": "#fff3e0", "Drag": 4,
//     "SizeOverLifetime": [[0, 0.4], [0.3, 1], [1, 0]] }
class ParticleSystem final : public Renderer, public IFrameObserver {
public:
  ParticleSystem() { CastsShadow = false; }

  // Settings. What lies between two values is drawn for each particle; curves at a particle's start run over
  // the system's time, from 0 to 1.
  float Duration = 1;
  bool Loops = false, PlaysAtOnce = true;
  bool Prewarm = false;  // a looping system starts as if it had run for one duration
  CurveRange StartDelay = 0, StartLifetime = 1, StartSpeed = 1, StartSize = 1, StartTurn = 0, Spin = 0;
  ColorRange StartColor;
  int MaxParticles = 1000;
  CurveRange Rate = 0;         // particles a second
  float RateOverDistance = 0;  // for each unit that the object moves
  std::vector<ParticleBurst> Bursts;
  EmitterShape Emitter;
  bool IsLocal = false;  // particles move with the object
  float Gravity = 0;     // units a second, each second
  float Drag = 0;        // the share of the speed that is lost, each second
  // Factors over each particle's life, from 0 to 1
  CurveRange SizeOverLifetime = 1;
  ColorRange ColorOverLifetime;
  ParticleFacing Facing = ParticleFacing::Camera;
  float Stretch = 0;  // seconds of its flight that a particle is drawn along
  // The picture's parts: each particle shows one of a row at random, or plays them all over its life.
  ParticleSheet Sheet;
  // For code that turns a whole system up and down
  float RateMultiplier = 1, SizeMultiplier = 1;

  static constexpr auto Fields = FieldListWith(
      Renderer::Fields, Field("Duration", &ParticleSystem::Duration), Field("Loops", &ParticleSystem::Loops),
      Field("PlaysAtOnce", &ParticleSystem::PlaysAtOnce), Field("Prewarm", &ParticleSystem::Prewarm),
      Field("StartDelay", &ParticleSystem::StartDelay),
      Field("StartLifetime", &ParticleSystem::StartLifetime),
      Field("StartSpeed", &ParticleSystem::StartSpeed), Field("StartSize", &ParticleSystem::StartSize),
      Field("StartTurn", &ParticleSystem::StartTurn), Field("Spin", &ParticleSystem::Spin),
      Field("StartColor", &ParticleSystem::StartColor), Field("MaxParticles", &ParticleSystem::MaxParticles),
      Field("Rate", &ParticleSystem::Rate), Field("RateOverDistance", &ParticleSystem::RateOverDistance),
      Field("Bursts", &ParticleSystem::Bursts), Field("Emitter", &ParticleSystem::Emitter),
      Field("IsLocal", &ParticleSystem::IsLocal), Field("Gravity", &ParticleSystem::Gravity),
      Field("Drag", &ParticleSystem::Drag), Field("SizeOverLifetime", &ParticleSystem::SizeOverLifetime),
      Field("ColorOverLifetime", &ParticleSystem::ColorOverLifetime),
      Field("Facing", &ParticleSystem::Facing), Field("Stretch", &ParticleSystem::Stretch),
      Field("Sheet", &ParticleSystem::Sheet));

  // The live ones, oldest first; they may be changed at any time.
  std::vector<Particle> Particles;

  // By default with the systems on all objects below.
  void Play(bool withChildren = true);
  void Pause(bool withChildren = true);
  // Makes no more; those that fly finish.
  void Stop(bool withChildren = true);
  void Clear(bool withChildren = true);
  // Makes some now, whether it plays or not, and returns them to be changed.
  std::span<Particle> Emit(int count);

  bool IsPlaying() const { return _state == State::Playing; }  // also while the last ones fly
  bool IsEmitting() const { return IsPlaying() && !_isEnding; }
  bool IsAlive() const { return IsPlaying() || !Particles.empty(); }
  float Time() const { return std::max(_time, 0.f); }  // seconds, up to Duration
  float TimeSinceDelay() const { return _time; }       // the same, but below 0 while it is delayed
  Signal<> Stopped;                                    // it has ended and its last particle too

  // How a particle looks at its age
  float SizeOf(const Particle& particle) const;
  Color ColorOf(const Particle& particle) const;

  void OnFrame() override;
  void Prepare(const Camera& camera) override;
  const Mesh* Shape() const override { return _mesh.get(); }
  Matrix4 World() const override { return {}; }
  std::pair<Vec3, float> Ball() const override { return {_center, _radius}; }

protected:
  void OnEnable() override;
  void OnDisable() override { _lastPlace.reset(); }

private:
  enum class State { Stopped, Playing, Paused };
  template <class F>
  void Each(bool withChildren, F&& call);
  void Advance(float seconds);
  void EmitDue(float seconds);
  void Measure();

  State _state = State::Stopped;
  bool _isFresh = false;           // begins with the next frame, once all is set
  bool _isEnding = false;          // makes no more
  float _time = 0;                 // below 0 while it is delayed
  float _due = 0;                  // particles that the rate has made so far, the next one in part
  std::optional<Vec3> _lastPlace;  // none after a pause: what it has moved meanwhile leaves no trace
  Vec3 _moved;                     // in the current frame
  Vec3 _center;
  float _radius = 0;
  MeshRef _mesh;
};

}  // namespace Skelder
