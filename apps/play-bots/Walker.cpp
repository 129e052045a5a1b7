/*
 * Sends an imaginary player through the arena while a bots' match runs, and notes when a player or
 * guard would first have been on its screen and how long it was alone at most. Every sixth call of
 * Step first moves it along its path and then compares its place with everybody else's. When the
 * path is used up, the next landing point inside the zone supplies a new one.
 */
#include "Walker.h"

#include <algorithm>
#include <cmath>

#include "characters/HealthController.h"
#include "engine/navigation/Navigation.h"
#include "match/RedZoneHolder.h"

namespace Skelder {

Walker::Walker(BotsMatch& match, uint64_t seed) : _match(match), _random(seed) {
  SceneObject& sites = match.GetWorld().Service<TemplateLibrary>().Create("BotLandingPoints");
  for (const SceneObject* site : sites.Children()) _places.push_back(site->Position());
  match.GetWorld().Destroy(&sites);
  const auto& players = match.Referee().InGamePlayers();
  _replaced = players[static_cast<size_t>(_random.Range(0, static_cast<int>(players.size())))];
  _at = _replaced->Position();
}

void Walker::Step() {
  constexpr int StepsBetween = 6;
  // The counter is tested before it goes up, so calls 1, 7, 13 and so on do the work.
  if (_steps++ % StepsBetween != 0) return;
  Walk();
  LookAround();
}

// Returns the nearest site that it hasn't seen and that is inside the zone, or otherwise the zone's centre.
Vec3 Walker::NextPlace() {
  const auto* zone = _match.GetWorld().FindService<RedZoneHolder>();
  // A place outside the zone is forgotten for good, not just skipped this time.
  if (zone) std::erase_if(_places, [&](Vec3 place) { return !zone->IsPositionSafe(place); });
  const auto next = std::ranges::min_element(_places, {}, [&](Vec3 place) { return Distance(place, _at); });
  if (next == _places.end()) return zone ? zone->GetSafePosition() : Vec3{};
  const Vec3 place = *next;
  _places.erase(next);
  return place;
}

void Walker::Walk() {
  constexpr float Speed = 4.1f, Reach = 5;
  // The way for a tenth of a second: StepsBetween steps must last that long for Speed to hold.
  float left = Speed * 0.1f;
  const Navigation& ground = Navigation::Of(_match.GetWorld());
  if (_way.empty()) {
    const auto from = ground.NearestPoint(_at, Reach), to = ground.NearestPoint(NextPlace(), Reach);
    if (from && to) ground.FindPath(*from, *to, _way);
  }
  // What is left at a corner goes into the next stretch: of 0.41, a corner 0.3 away leaves 0.11.
  while (!_way.empty() && left > 0) {
    const float step = std::min(left, Distance(_at, _way.front()));
    _at += (_way.front() - _at).Normalized() * step;
    left -= step;
    if (Distance(_at, _way.front()) < 0.01f) _way.erase(_way.begin());
  }
}

void Walker::LookAround() {
  constexpr Vec2 Screen{23, 18};
  const double now = _steps * Clock::FixedStepSeconds;
  auto sees = [&](const Ref<SceneObject>& other) {
    if (!other || other == _replaced || other->Get<HealthController>()->IsDead()) return false;
    const Vec3 way = other->Position() - _at;
    return std::abs(way.x) < Screen.x / 2 && std::abs(way.z) < Screen.y / 2;
  };
  const bool player = std::ranges::any_of(_match.Referee().InGamePlayers(), sees);
  if (player && !_sawPlayerAt) _sawPlayerAt = now;
  if (player || std::ranges::any_of(_match.Referee().InGameGuards(), sees)) {
    if (!_sawSomebodyAt) _sawSomebodyAt = now;
    _lastSeen = now;
  }
  _longestAlone = std::max(_longestAlone, now - _lastSeen);
}

}  // namespace Skelder
