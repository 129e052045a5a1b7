#pragma once

#include <cstdint>

// The interfaces between a player's movement and its other components.
namespace Skelder {

struct PlayerState;

enum class MovementForceType : uint8_t { None = 0, Dash = 1, KnockBack = 2, SelfKnockback = 3 };

// Informed of its player's movement, to show it.
class IMovement {
public:
  virtual ~IMovement() = default;
  virtual void OnForceAdded(MovementForceType forceType) = 0;
  virtual void OnStopMoving() = 0;
  virtual void OnStartMoving() = 0;
};

// Changes the speed of its object's animations.
class IAnimationSpeed {
public:
  virtual ~IAnimationSpeed() = default;
  virtual void SetAnimationSpeed(float factor) = 0;
};

// Receives each snapshot of its player that arrives on this client.
class IMovementControllerObserver {
public:
  virtual ~IMovementControllerObserver() = default;
  virtual void OnServerStateChange(const PlayerState& newState) = 0;
};

// Increases the knock-back that its player receives.
class IKnockbackAmplifier {
public:
  virtual ~IKnockbackAmplifier() = default;
  virtual float KnockbackAmplifier() const = 0;
};

// Informed when its object enters or leaves a lake.
class ILake {
public:
  virtual ~ILake() = default;
  virtual void StartSwimming() = 0;
  virtual void StopSwimming() = 0;
};

// Informed when its object enters or leaves ice, and on each step on which the ice moves it.
class IIce {
public:
  virtual ~IIce() = default;
  virtual void OnEnterIce() = 0;
  virtual void OnExitIce() = 0;
  virtual void OnStartSliding() = 0;
  virtual void OnStopSliding() = 0;
};

}  // namespace Skelder
