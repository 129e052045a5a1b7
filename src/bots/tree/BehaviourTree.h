#pragma once

#include <functional>
#include <vector>

#include "engine/Random.h"
#include "engine/Tick.h"

// Decides what a bot does. A tree is made of nodes that run and say whether they succeeded: the leaves ask
// and act, the others combine, delay or draw lots. Each pass begins at the root; between two passes only the
// timers remember anything.
namespace Skelder {

using Node = std::function<bool()>;

// The time and the random numbers for the nodes of one tree. The tree's owner keeps the time up to date.
struct TreeClock {
  Tick Now;
  Skelder::Random& Random;
};

// Leaves
inline Node ActionNode(std::function<void()> action) {
  return [action = std::move(action)] { return action(), true; };
}
// Succeeds when the condition holds, whatever its child does then. A child may be missing.
Node ConditionNode(Node condition, Node child = nullptr);

// Succeeds as its child does, which runs at most once in about so many seconds, first after one of them.
Node CooldownNode(const TreeClock& clock, float seconds, Node child);
// Succeeds when the lot falls on the child.
Node RandomNode(const TreeClock& clock, float probability, Node child);

// All children, whatever they say
Node RunAllNodes(std::vector<Node> children);
// Up to the first that succeeds
Node SelectorNode(std::vector<Node> children);
// Up to the first that fails
Node SequenceNode(std::vector<Node> children);
inline Node SucceederNode(Node child) {
  return [child = std::move(child)] { return child(), true; };
}

// Runs a tree about every so many seconds. Each has a period of its own, so that bots made together don't all
// think in the same step.
class BehaviourTree {
public:
  // `update` runs before each pass.
  BehaviourTree(const TreeClock& clock, float seconds, std::function<void()> update, Node root);
  // Called on every step; does something only when the period is over.
  void Run();

private:
  const TreeClock& _clock;
  Tick _lastRun;
  const float _period;  // in ticks
  std::function<void()> _update;
  Node _root;
};

}  // namespace Skelder
