#pragma once

#include <cstdint>

// A player's movement tells and asks its other components through these.
namespace Skelder {

struct PlayerState;

enum class MovementForceType : uint8_t { None = 0, Dash = 1, KnockBack = 2, SelfKnockback = 3 };

// Follows the movement of its own object, to show it.
class IMovement {
public:
  virtual ~IMovement() = default;
  virtual void OnForceAdded(MovementForceType forceType) = 0;
  virtual void OnStopMoving() = 0;
  virtual void OnStartMoving() = 0;
};

// Plays the animations of its object faster or slower.
class IAnimationSpeed {
public:
  virtual ~IAnimationSpeed() = default;
  virtual void SetAnimationSpeed(float factor) = 0;
};

// Receives every snapshot of its player that reaches this client.
class IMovementControllerObserver {
public:
  virtual ~IMovementControllerObserver() = default;
  virtual void OnServerStateChange(const PlayerState& newState) = 0;
};

// Strengthens the knock-back that its player receives.
class IKnockbackAmplifier {
public:
  virtual ~IKnockbackAmplifier() = default;
  virtual float KnockbackAmplifier() const = 0;
};

// Told when its object enters or leaves a lake.
class ILake {
public:
  virtual ~ILake() = default;
  virtual void StartSwimming() = 0;
  virtual void StopSwimming() = 0;
};

// Told when its object enters or leaves ice, on each step on which the ice carries it, and when it ceases to.
class IIce {
public:
  virtual ~IIce() = default;
  virtual void OnEnterIce() = 0;
  virtual void OnExitIce() = 0;
  virtual void OnStartSliding() = 0;
  virtual void OnStopSliding() = 0;
};

}  // namespace Skelder
