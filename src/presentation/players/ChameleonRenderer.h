#pragma once

#include "presentation/players/CharacterRenderer.h"

namespace Skelder {

class CircleRenderer;

// Where a player who is invisible would be seen all the same. It grows to its full size, and ends at what
// hides the view.
class InvisibilityCircleRenderer final : public GameBehaviour, public IGameUpdateObserver {
public:
  void SetRadius(float radius);

protected:
  void UpdateLoop() override;

private:
  Ref<CircleRenderer> _circle;
  float _radius = 0, _currentRadius = 0;
};

// Takes the colours of its surroundings. Its own player still sees it, and how near the others may come.
class ChameleonRenderer final : public CharacterRenderer {
public:
  bool HasLobbyReactionAnimation() const override { return false; }
  void ShowSpecialAnim(const SpecialProperties& special) override;
  void EndSpecialAnim(const SpecialProperties& special) override;
  void StartEffect(EffectType type, float seconds) override;
  void StopEffect(EffectType type) override;

private:
  // Leaves the running change in its last state.
  void FinishChange(float opacity);
  void SetCamouflage(float visible);
  Tween Camouflage(float from, float to, float seconds);
  Tween FadeBody(float from, float to, float seconds);

  Ref<InvisibilityCircleRenderer> _circle;
  Tween _change;
  float _changeSeconds = 1;  // it appears as slowly as it vanished
};

}  // namespace Skelder
