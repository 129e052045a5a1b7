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

// Where particles start and in which direction they fly, relative to the z axis of the shape. By default, the
// shape's rotation makes this axis point up.
enum class EmitterKind {
  Point,     // in all directions
  Ball,      // outwards
  HalfBall,  // outwards, on the side of the axis
  Cone,      // from a disc, along the axis and up to Angle away from it
  Circle,    // outwards, at a right angle to the axis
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
  float RadiusThickness = 1;  // the share of the radius in which particles start; 0 uses only the edge
  float Arc = 360;            // degrees of the circle, beginning at its x axis
  float Angle = 25;
  Vec3 Size{1, 1, 1};  // of the box
  static constexpr auto Fields =
      FieldList(Field("Kind", &EmitterShape::Kind), Field("Position", &EmitterShape::Position),
                Field("Rotation", &EmitterShape::Rotation), Field("Radius", &EmitterShape::Radius),
                Field("RadiusThickness", &EmitterShape::RadiusThickness), Field("Arc", &EmitterShape::Arc),
                Field("Angle", &EmitterShape::Angle), Field("Size", &EmitterShape::Size));
};

struct ParticleBurst {
  float At = 0;  // in seconds of the system's time
  CurveRange Count = 10;
  static constexpr auto Fields =
      FieldList(Field("At", &ParticleBurst::At), Field("Count", &ParticleBurst::Count));
};

enum class ParticleFacing {
  Camera,
  Ground,  // lies flat on the ground
  Flight   // points in the direction of its velocity
};
constexpr auto EnumTable(ParticleFacing) {
  return EnumNames<ParticleFacing>({{"Camera", ParticleFacing::Camera},
                                    {"Ground", ParticleFacing::Ground},
                                    {"Flight", ParticleFacing::Flight}});
}

struct Particle {
  Vec3 Position, Velocity;  // in the world, or relative to the object if the system is Local
  float Age = 0, Lifetime = 1;
  float StartSize = 1;
  Color StartColor;
  float Turn = 0, Spin = 0;  // degrees, and degrees per second
  float Share = 0;           // its random share in all settings between two values
};

struct ParticleSheet {
  int Columns = 1, Rows = 1;
  int Row = 0;
  bool Plays = false;
  static constexpr auto Fields =
      FieldList(Field("Columns", &ParticleSheet::Columns), Field("Rows", &ParticleSheet::Rows),
                Field("Row", &ParticleSheet::Row), Field("Plays", &ParticleSheet::Plays));
};

// Many small things that fly and fade, such as sparks, smoke or leaves:
//
//   "ParticleSystem": {
//     "Material": "Puff", "Bursts": [{"Count": 12}], "Emitter": {"Kind": "HalfBall"},
//     "StartLifetime": {"From": 0.3, "To": 0.6}, "StartSpeed": 3, "StartColor": "#fff3e0", "Drag": 4,
//     "SizeOverLifetime": [[0, 0.4], [0.3, 1], [1, 0]] }
class ParticleSystem final : public Renderer, public IFrameObserver {
public:
  ParticleSystem() { CastsShadow = false; }

  // Settings. If a setting is between two values, each particle gets a random one. Curves for a particle's
  // start run over the system's time, from 0 to 1.
  float Duration = 1;
  bool Loops = false, PlaysAtOnce = true;
  bool Prewarm = false;  // a looping system starts as if it had already run for one duration
  CurveRange StartDelay = 0, StartLifetime = 1, StartSpeed = 1, StartSize = 1, StartTurn = 0, Spin = 0;
  ColorRange StartColor;
  int MaxParticles = 1000;
  CurveRange Rate = 0;         // particles per second
  float RateOverDistance = 0;  // particles for each unit that the object moves
  std::vector<ParticleBurst> Bursts;
  EmitterShape Emitter;
  bool IsLocal = false;  // particles move with the object
  float Gravity = 0;     // acceleration in units per second, each second
  float Drag = 0;        // the share of the speed that is lost in each second
  // Factors over the life of each particle, from 0 to 1.
  CurveRange SizeOverLifetime = 1;
  ColorRange ColorOverLifetime;
  ParticleFacing Facing = ParticleFacing::Camera;
  float Stretch = 0;  // particles are stretched over the distance that they fly in this many seconds
  // The parts of the picture. Each particle shows a random one of a row, or all of them over its life.
  ParticleSheet Sheet;
  // For code that makes a whole system stronger or weaker.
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

  // The living particles, the oldest first. They can be changed at any time.
  std::vector<Particle> Particles;

  // By default, these also affect the systems on all objects below.
  void Play(bool withChildren = true);
  void Pause(bool withChildren = true);
  // Creates no more particles. Those that exist continue.
  void Stop(bool withChildren = true);
  void Clear(bool withChildren = true);
  // Creates particles at once, even if the system isn't playing. Returns them, so that they can be changed.
  std::span<Particle> Emit(int count);

  bool IsPlaying() const { return _state == State::Playing; }  // also true while the last particles fly
  bool IsEmitting() const { return IsPlaying() && !_isEnding; }
  bool IsAlive() const { return IsPlaying() || !Particles.empty(); }
  float Time() const { return std::max(_time, 0.f); }  // in seconds, up to Duration
  float TimeSinceDelay() const { return _time; }       // the same, but negative during the delay
  Signal<> Stopped;  // raised when it has ended and its last particle is gone

  // How a particle looks at its present age.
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
  bool _isFresh = false;   // starts with the next frame, when everything is set
  bool _isEnding = false;  // creates no more particles
  float _time = 0;         // negative during the delay
  float _due = 0;          // how many particles must be created, with fractions
  // Empty after a pause, so that no particles are created for the way since then
  std::optional<Vec3> _lastPlace;
  Vec3 _moved;  // in the present frame
  Vec3 _center;
  float _radius = 0;
  MeshRef _mesh;
};

}  // namespace Skelder
