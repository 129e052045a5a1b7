#include "bots/tree/BehaviourTree.h"

namespace Skelder {

namespace {
constexpr float TicksInSecond = 60;

bool HasPassed(const TreeClock& clock, Tick since, float ticks) {
  return static_cast<float>((clock.Now - since).Count) > ticks;
}
}  // namespace

Node ConditionNode(Node condition, Node child) {
  return [condition = std::move(condition), child = std::move(child)] {
    if (!condition()) return false;
    if (child) child();
    return true;
  };
}

Node CooldownNode(const TreeClock& clock, float seconds, Node child) {
  const float cooldown = seconds * TicksInSecond * clock.Random.Range(0.9f, 1.2f);
  return [&clock, cooldown, wait = cooldown, lastRun = clock.Now, child = std::move(child)]() mutable {
    if (!HasPassed(clock, lastRun, wait)) return false;
    lastRun = clock.Now;
    wait = cooldown * (1 + clock.Random.Range(0.f, 0.1f));
    return child();
  };
}

Node RandomNode(const TreeClock& clock, float probability, Node child) {
  return [&clock, probability, child = std::move(child)] {
    if (clock.Random.Value() >= probability) return false;
    child();
    return true;
  };
}

Node RunAllNodes(std::vector<Node> children) {
  return [children = std::move(children)] {
    for (const Node& child : children) child();
    return true;
  };
}

Node SelectorNode(std::vector<Node> children) {
  return [children = std::move(children)] {
    for (const Node& child : children)
      if (child()) return true;
    return false;
  };
}

Node SequenceNode(std::vector<Node> children) {
  return [children = std::move(children)] {
    for (const Node& child : children)
      if (!child()) return false;
    return true;
  };
}

BehaviourTree::BehaviourTree(const TreeClock& clock, float seconds, std::function<void()> update, Node root)
    : _clock(clock),
      _lastRun(clock.Now),
      _period(seconds * TicksInSecond * clock.Random.Range(0.8f, 1.2f)),
      _update(std::move(update)),
      _root(std::move(root)) {}

void BehaviourTree::Run() {
  if (!HasPassed(_clock, _lastRun, _period)) return;
  _lastRun = _clock.Now;
  _update();
  _root();
}

}  // namespace Skelder
