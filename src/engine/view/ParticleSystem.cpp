/*
 * Simulates particles and turns them into a mesh of flat quads. Play, Pause and Stop only set
 * marks; OnFrame then moves the particles, removes the old ones, creates those that are due and
 * measures the ball around them. Prepare builds the quads in world space for one camera, from the
 * list that the last frame left. Emit can also be called directly, and its particles fly on even
 * if the system was never played.
 */
#include "engine/view/ParticleSystem.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Camera.h"

namespace Skelder {
namespace {

struct Beginning {
  Vec3 Position, Direction;
};

// Equal ranges of z cover equal areas of a sphere, so the directions don't crowd at the poles. For
// a z of 0.6, the other two axes share a length of 0.8.
Vec3 AnyDirection(Random& random) {
  float z = random.Range(-1.f, 1.f), angle = random.Range(0.f, 2 * Pi);
  float flat = std::sqrt(std::max(0.f, 1 - z * z));
  return {flat * std::cos(angle), flat * std::sin(angle), z};
}

Beginning Begin(const EmitterShape& shape, Random& random) {
  float angle = random.Value() * shape.Arc * DegToRad;
  Vec3 across{std::cos(angle), std::sin(angle), 0};
  // `power` is the number of dimensions of the shape, so that a whole disc or ball is filled evenly.
  auto distance = [&](float power) {
    // On a disc with a RadiusThickness of 1, a random 0.25 gives half the radius: the inner half
    // holds a quarter of the area, so it gets a quarter of the particles.
    float inner = 1 - Clamp01(shape.RadiusThickness);
    return shape.Radius * std::pow(Lerp(std::pow(inner, power), 1, random.Value()), 1 / power);
  };
  Beginning begins;
  switch (shape.Kind) {
    case EmitterKind::Point:
      begins.Direction = AnyDirection(random);
      break;
    case EmitterKind::Ball:
    case EmitterKind::HalfBall:
      begins.Direction = AnyDirection(random);
      if (shape.Kind == EmitterKind::HalfBall) begins.Direction.z = std::abs(begins.Direction.z);
      begins.Position = begins.Direction * distance(3);
      break;
    case EmitterKind::Cone: {
      float from = distance(2);
      // The further a particle is from the middle, the more it leans outwards.
      float lean = shape.Angle * DegToRad * (shape.Radius > 0.001f ? from / shape.Radius : random.Value());
      begins.Position = across * from;
      begins.Direction = across * std::sin(lean) + Vec3{0, 0, std::cos(lean)};
      break;
    }
    case EmitterKind::Circle:
      begins.Position = across * distance(2);
      begins.Direction = across;
      break;
    case EmitterKind::Box:
      begins.Position = {random.Range(-0.5f, 0.5f) * shape.Size.x, random.Range(-0.5f, 0.5f) * shape.Size.y,
                         random.Range(-0.5f, 0.5f) * shape.Size.z};
      begins.Direction = {0, 0, 1};
      break;
  }
  Quat turn = Quat::Euler(shape.Rotation);
  return {shape.Position + turn * begins.Position, turn * begins.Direction};
}

}  // namespace

template <class F>
void ParticleSystem::Each(bool withChildren, F&& call) {
  call(*this);
  if (!withChildren) return;
  for (SceneObject* child : GetObject().Children()) child->EachInChildren<ParticleSystem>(call);
}

void ParticleSystem::OnEnable() {
  // Leaves the children alone, so that their own PlaysAtOnce decides.
  if (PlaysAtOnce) Play(false);
}

void ParticleSystem::Play(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) {
    // A system that was paused or still emits particles continues.
    if (system._state != State::Paused && !system.IsEmitting()) system._isFresh = true;
    system._state = State::Playing;
    system._isEnding = false;
  });
}

void ParticleSystem::Pause(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) {
    if (system._state == State::Playing) system._state = State::Paused;
  });
}

void ParticleSystem::Stop(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) { system._isEnding = true; });
}

void ParticleSystem::Clear(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) { system.Particles.clear(); });
}

std::span<Particle> ParticleSystem::Emit(int count) {
  Random& random = GetWorld().Effects;
  SceneObject& object = GetObject();
  Vec3 place = object.Position();
  Quat rotation = object.Rotation();
  float scale = object.Scale().x;
  float share = Duration > 0 ? Clamp01(_time / Duration) : 0;
  // With 990 of 1000 particles alive, a call for 25 makes only 10. A negative count makes none.
  count = std::clamp(count, 0, std::max(0, MaxParticles - static_cast<int>(Particles.size())));
  for (int i = 0; i < count; i++) {
    auto [position, direction] = Begin(Emitter, random);
    Particle made;
    made.Share = random.Value();
    auto draw = [&](const CurveRange& setting) { return setting.At(share, random.Value()); };
    // Ages are divided by the lifetime, so it must stay above 0.
    made.Lifetime = std::max(draw(StartLifetime), 0.001f);
    made.StartSize = draw(StartSize);
    made.StartColor = StartColor.At(share, random.Value());
    made.Turn = draw(StartTurn);
    made.Spin = draw(Spin);
    float speed = draw(StartSpeed);
    if (IsLocal) {
      made.Position = position;
      made.Velocity = direction * speed;
    } else {
      // Distribute the particles along the object's way since the last frame.
      Vec3 from = place - _moved * ((static_cast<float>(i) + random.Value()) / static_cast<float>(count));
      made.Position = from + rotation * (position * scale);
      made.Velocity = rotation * direction * (speed * scale);
    }
    Particles.push_back(made);
  }
  // The span points into Particles, so it must not be used after that list has grown or shrunk.
  return std::span(Particles).last(static_cast<size_t>(count));
}

void ParticleSystem::OnFrame() {
  if (_state == State::Paused) return _lastPlace.reset();
  Vec3 place = GetObject().Position();
  _moved = _isFresh ? Vec3{} : place - _lastPlace.value_or(place);
  _lastPlace = place;
  if (_isFresh) {
    _isFresh = false;
    _time = -StartDelay.At(0, GetWorld().Effects.Value());
    _due = 0;
    if (Prewarm && Loops) {
      constexpr float Step = 0.05f;
      for (float passed = 0; passed < Duration; passed += Step) Advance(Step);
    }
  }
  Advance(GetWorld().Time.FrameSeconds);
  Measure();
  // The state changes before the signal is raised, so a listener can call Play to start the system
  // again.
  if (_state == State::Playing && _isEnding && Particles.empty()) {
    _state = State::Stopped;
    Stopped();
  }
}

void ParticleSystem::Advance(float seconds) {
  // This makes drag independent of the frame rate: with a Drag of 4, one step of 0.1 seconds
  // leaves 67% of the speed, and so do two of 0.05.
  float slower = std::exp(-Drag * seconds);
  for (Particle& particle : Particles) {
    particle.Age += seconds;
    particle.Velocity.y -= Gravity * seconds;
    particle.Velocity *= slower;
    particle.Position += particle.Velocity * seconds;
    particle.Turn += particle.Spin * seconds;
  }
  // Dead particles go first, which frees their places under MaxParticles for the new ones.
  std::erase_if(Particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
  if (IsEmitting()) EmitDue(seconds);
}

void ParticleSystem::EmitDue(float seconds) {
  float before = _time;
  _time += seconds;
  if (_time < 0) return;  // not yet, because of the delay
  float length = std::max(Duration, 0.001f);
  // Includes the beginning of the range but not its end. A frame begins where the last one ended,
  // so a burst at 0.1 seconds fires only in the frame from 0.1 to 0.2, not in the one before.
  auto emitBursts = [&](float from, float to) {
    for (const ParticleBurst& burst : Bursts)
      if (burst.At >= from && burst.At < to)
        Emit(static_cast<int>(
            std::ceil(burst.Count.At(Clamp01(burst.At / length), GetWorld().Effects.Value()))));
  };
  emitBursts(std::max(before, 0.f), std::min(_time, length));
  _due += Rate.At(Clamp01(_time / length), GetWorld().Effects.Value()) * RateMultiplier * seconds;
  _due += RateOverDistance * _moved.Length();
  // Of 2.7 due particles, 2 are created and 0.7 waits for later frames. Whole ones beyond
  // MaxParticles are dropped, not saved up.
  auto count = static_cast<int>(std::min(_due, static_cast<float>(MaxParticles)));
  _due -= std::floor(_due);
  Emit(count);
  if (_time < length) return;
  if (Loops) {
    // Keeps the time beyond the end: with a Duration of 1, 1.02 becomes 0.02. The bursts in that
    // part were cut off above, so they follow now.
    _time = std::fmod(_time, length);
    emitBursts(0, _time);
  } else {
    _time = length;
    _isEnding = true;
  }
}

// The object's scale isn't included; Measure and Prepare multiply by it.
float ParticleSystem::SizeOf(const Particle& particle) const {
  return particle.StartSize * SizeMultiplier *
         SizeOverLifetime.At(particle.Age / particle.Lifetime, particle.Share);
}

Color ParticleSystem::ColorOf(const Particle& particle) const {
  const Color over = ColorOverLifetime.At(particle.Age / particle.Lifetime, particle.Share);
  const Color start = particle.StartColor;
  return {start.r * over.r, start.g * over.g, start.b * over.b, start.a * over.a};
}

// The box encloses only the middles of the particles, so the largest size is added. The full size
// is enough for a square, whose corners are 0.71 of it from the middle.
void ParticleSystem::Measure() {
  _radius = 0;
  if (Particles.empty()) return;
  Vec3 low = Particles[0].Position, high = low;
  float largest = 0;
  for (const Particle& particle : Particles) {
    Vec3 p = particle.Position;
    low = Min(low, p);
    high = Max(high, p);
    largest = std::max(largest, SizeOf(particle) + particle.Velocity.Length() * Stretch);
  }
  float scale = GetObject().Scale().x;
  Bounds bounds = Bounds::Around(low, high);
  _center = IsLocal ? GetObject().ToWorld(bounds.Center) : bounds.Center;
  _radius = bounds.Radius() * (IsLocal ? scale : 1) + largest * scale;
}

void ParticleSystem::Prepare(const Camera& camera) {
  if (!_mesh) {
    _mesh = std::make_shared<Mesh>();
    _mesh->Name = "Particles";
  }
  const SceneObject& object = GetObject();
  const SceneObject& eye = camera.GetObject();
  Quat look = eye.Rotation();
  Vec3 right = look * Vec3{1, 0, 0}, up = look * Vec3{0, 1, 0}, from = eye.Position();
  if (Facing == ParticleFacing::Ground) right = {1, 0, 0}, up = {0, 0, 1};
  Quat rotation = object.Rotation();
  float scale = object.Scale().x;
  Vec2 part{1 / static_cast<float>(std::max(Sheet.Columns, 1)),
            1 / static_cast<float>(std::max(Sheet.Rows, 1))};

  std::vector<MeshVertex>& vertices = _mesh->Vertices;
  vertices.resize(Particles.size() * 4);
  size_t next = 0;
  for (const Particle& particle : Particles) {
    float life = particle.Age / particle.Lifetime, half = SizeOf(particle) * scale / 2;
    Vec3 place = particle.Position, velocity = particle.Velocity;
    if (IsLocal) place = object.ToWorld(place), velocity = rotation * velocity * scale;
    Vec3 x = right, y = up;
    float halfLength = half;
    if (Facing == ParticleFacing::Flight) {
      y = velocity.Normalized();
      // At right angles to the flight and to the line from the camera, so the quad turns its width
      // towards the viewer.
      x = Cross(y, place - from).Normalized();
      halfLength += velocity.Length() * Stretch / 2;
    } else if (particle.Turn != 0) {
      float c = std::cos(particle.Turn * DegToRad), s = std::sin(particle.Turn * DegToRad);
      x = right * c - up * s;
      y = up * c + right * s;
    }
    x *= half;
    y *= halfLength;

    auto tint = ToBytes(ColorOf(particle));
    float columns = static_cast<float>(Sheet.Columns);
    float column = std::floor((Sheet.Plays ? life : particle.Share) * columns);
    // The limit is for a share of exactly 1, which would give a column past the last. With 4
    // columns, 0.6 gives column 2, which begins at 0.5 of the picture.
    Vec2 corner{std::min(column, columns - 1) * part.x, static_cast<float>(Sheet.Row) * part.y};
    auto add = [&](float u, float v) {
      MeshVertex& vertex = vertices[next++];
      vertex.Position = place + x * (2 * u - 1) + y * (1 - 2 * v);
      vertex.Uv = {corner.x + u * part.x, corner.y + v * part.y};
      vertex.Tint = tint;
    };
    add(0, 0);
    add(1, 0);
    add(1, 1);
    add(0, 1);
  }
  // The indices of a quad depend only on its number, so those of earlier frames stay and only
  // missing ones are added. After 2 particles there are 12, and the third quad begins at vertex 8.
  // With fewer particles, the loop does nothing and the surplus is cut off.
  for (auto i = static_cast<uint32_t>(_mesh->Indices.size() / 6 * 4); i < vertices.size(); i += 4)
    for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) _mesh->Indices.push_back(i + corner);
  _mesh->Indices.resize(Particles.size() * 6);
  _mesh->Changed();
}

}  // namespace Skelder
