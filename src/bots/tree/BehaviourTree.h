#pragma once

#include <functional>
#include <vector>

#include "engine/Random.h"
#include "engine/Tick.h"

// Behaviour trees decide what a bot does. A tree consists of nodes that run and return whether they
// succeeded. The leaves test a condition or do something; the others combine their children, delay them or
// run them at random. Each pass begins at the root. Only the timers keep anything between two passes.
namespace Skelder {

using Node = std::function<bool()>;

// The time and the random numbers for the nodes of one tree. The owner of the tree must keep the time up to
// date.
struct TreeClock {
  Tick Now;
  Skelder::Random& Random;
};

// Leaves
inline Node ActionNode(std::function<void()> action) {
  return [action = std::move(action)] { return action(), true; };
}
// Runs its child if the condition holds, and succeeds if it does, whatever the child returns. The child may
// be missing.
Node ConditionNode(Node condition, Node child = nullptr);

// Runs its child at most about once in `seconds`, for the first time after that time. Succeeds if the child
// does.
Node CooldownNode(const TreeClock& clock, float seconds, Node child);
// Runs its child with this probability, and succeeds if the child has run, whatever it returns.
Node RandomNode(const TreeClock& clock, float probability, Node child);

// Runs all children, whatever they return.
Node RunAllNodes(std::vector<Node> children);
// Runs its children until one succeeds.
Node SelectorNode(std::vector<Node> children);
// Runs its children until one fails.
Node SequenceNode(std::vector<Node> children);
inline Node SucceederNode(Node child) {
  return [child = std::move(child)] { return child(), true; };
}

// Runs a tree about every `seconds`. Each tree has a slightly different period, so that bots that were
// created together don't all think in the same step.
class BehaviourTree {
public:
  // `update` is called before each pass.
  BehaviourTree(const TreeClock& clock, float seconds, std::function<void()> update, Node root);
  // Must be called on each step. Runs the tree when the period is over.
  void Run();

private:
  const TreeClock& _clock;
  Tick _lastRun;
  const float _period;  // in ticks
  std::function<void()> _update;
  Node _root;
};

}  // namespace Skelder
