// Links: engine_physics engine_navigation
#include <benchmark/benchmark.h>

#include "engine/World.h"
#include "engine/navigation/NavMesh.h"
#include "engine/physics/CollisionSpace.h"

namespace Skelder {
namespace {

constexpr int Player = 1, Obstacle = 2, Item = 4;
constexpr float HalfArena = 200;

Vec3 RandomPlace(Random& random) {
  return {random.Range(-HalfArena, HalfArena), 0, random.Range(-HalfArena, HalfArena)};
}

// 60 players, 400 obstacles and 150 items. The players move on each step, as in a match.
struct Field {
  World Space;
  CollisionSpace& Collisions = CollisionSpace::Of(Space);
  Random Dice{3};
  std::vector<SceneObject*> Walkers;

  Field() {
    for (int i = 0; i < 400; i++) {
      SceneObject& rock = Space.Create("rock");
      rock.SetPosition(RandomPlace(Dice));
      rock.SetLayer(Obstacle);
      if (i % 2) {
        rock.Add<Collider>().SetBox({4, 2});
      } else {
        rock.Add<Collider>().SetCircle(1.5f);
      }
    }
    for (int i = 0; i < 150; i++) {
      SceneObject& item = Space.Create("item");
      item.SetPosition(RandomPlace(Dice));
      item.SetLayer(Item);
      item.Add<Collider>().SetCircle(1).SetTrigger(true);
    }
    for (int i = 0; i < 60; i++) {
      SceneObject& walker = Space.Create("walker");
      walker.SetPosition(RandomPlace(Dice) * 0.3f);
      walker.SetLayer(Player);
      walker.Add<Body>();
      walker.Add<Collider>();
      Walkers.push_back(&walker);
    }
    Collisions.Step(1 / 60.f);
  }
  void Walk() {
    for (size_t i = 0; i < Walkers.size(); i++) {
      float way = i % 2 ? 0.07f : -0.07f;
      Walkers[i]->SetPosition(Walkers[i]->Position() + Vec3{way, 0, i % 3 ? way : 0});
    }
  }
  void Query() {
    std::array<Collider*, 20> found;
    for (int i = 0; i < 200; i++) {
      Vec3 from = Walkers[static_cast<size_t>(i) % 60]->Position();
      benchmark::DoNotOptimize(Collisions.Overlap(from, 7, MaskOf(Player) | MaskOf(Obstacle), found));
      benchmark::DoNotOptimize(Collisions.Ray(from, {1, 0, i % 7 - 3.f}, 15, MaskOf(Obstacle)));
    }
  }
};

void CollisionStep(benchmark::State& state) {
  Field field;
  for (auto _ : state) {
    field.Walk();
    field.Collisions.Step(1 / 60.f);
  }
}
BENCHMARK(CollisionStep)->Unit(benchmark::kMicrosecond);

void CollisionStepWith400Queries(benchmark::State& state) {
  Field field;
  for (auto _ : state) {
    field.Walk();
    field.Collisions.Step(1 / 60.f);
    field.Query();
  }
}
BENCHMARK(CollisionStepWith400Queries)->Unit(benchmark::kMicrosecond);

std::vector<NavShape> Obstacles(Random& random) {
  std::vector<NavShape> shapes;
  for (int i = 0; i < 400; i++) {
    Vec2 at = ToVector2(RandomPlace(random));
    float width = random.Range(1.f, 6.f), depth = random.Range(1.f, 6.f);
    shapes.push_back({{at, at + Vec2{width, 0}, at + Vec2{width, depth}, at + Vec2{0, depth}}});
  }
  return shapes;
}

void ThousandPaths(benchmark::State& state) {
  Random random(5);
  NavMesh mesh({{-HalfArena, -HalfArena}, {HalfArena, HalfArena}}, Obstacles(random));
  std::vector<Vec3> corners;
  int missing = 0;
  for (auto _ : state)
    for (int i = 0; i < 1000; i++)
      missing += !mesh.FindPath(RandomPlace(random), RandomPlace(random), corners);
  state.counters["unreached"] = static_cast<double>(missing) / static_cast<double>(state.iterations());
  state.counters["triangles"] = static_cast<double>(mesh.Triangulation().Areas.size());
}
BENCHMARK(ThousandPaths)->Unit(benchmark::kMillisecond);

void AnObstacleComesAndGoes(benchmark::State& state) {
  Random random(5);
  NavMesh mesh({{-HalfArena, -HalfArena}, {HalfArena, HalfArena}}, Obstacles(random));
  for (auto _ : state) mesh.RemoveObstacle(mesh.AddObstacle({{20, 20}, {22, 20}, {22, 30}, {20, 30}}));
}
BENCHMARK(AnObstacleComesAndGoes)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Skelder
