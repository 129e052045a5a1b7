#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "characters/MainPlayerCamera.h"
#include "characters/MainPlayerHolder.h"
#include "engine/Tween.h"
#include "engine/view/Camera.h"
#include "presentation/camera/CameraView.h"

namespace Skelder {

class PlayerRenderer;
struct MatchOnScreen;

// The camera of the match. It follows the main player, looks ahead in the direction in which the player
// moves, and shakes when the player shoots or is hit. At the end it moves to the winners. The sounds are
// heard from its position.
class GameplayCameraController final : public Component, public ILateFrameObserver, public IMainPlayerCamera {
public:
  void Setup(MainPlayerHolder& mainPlayer);

  void SetZoomLock(bool locked) override { _zoomLock = locked; }
  void ResetZoom() override { SetZoomForRange(_desiredRange); }
  void SetZoomForRange(float range, bool ignoreLock = false) override;
  void RefreshAdditionalFov();

  void InputMove(Vec2 direction) override;
  void InputShoot(Vec2 direction, SkillCategory category) override;
  // Shakes the camera because the main player was hit.
  void TakeDamage(int32_t amount);
  void OnExplosion(Vec3 position, int32_t damage);

  bool IsPointInsideCameraView(Vec3 point) const;
  int CountVisiblePlayers(const std::function<bool(SceneObject&)>& counts = {}) const;
  // Returns a guard that has just come into the picture, or null.
  SceneObject* GetDiffVisibleGuards();

  // Shows the winner and its team on a separate texture as soon as their renderers exist. Does nothing the
  // second time.
  RenderTextureRef SetMatchWinner(uint32_t winnerNetId);

  void OnLateFrame() override;

protected:
  void Awake() override;
  void OnDestroy() override;

private:
  void FollowMainPlayer();
  void Follow(float seconds, bool atOnce);
  void Shake(float duration, float strength);
  void Punch(float duration, float strength, Vec3 direction);
  bool Shows(SceneObject& player) const;
  void FindWinners();
  void ShowFinalGameShot(const std::vector<SceneObject*>& winners);
  void ClearView(Vec3 from, Vec3 to);
  void LookAtWinners();

  Ref<Camera> _cameraComponent, _winnerCamera;
  std::optional<CameraView> _view;
  MainPlayerHolder* _mainPlayerHolder = nullptr;
  Connection _mainPlayerSet, _tookDamage;

  // Set by the template: how much the camera shows around a standing player, how much more while the player
  // moves, and how far the camera looks ahead.
  float _desiredRange = 8.8f, _desiredMovingRange = 0.8f, _desiredOffsetRange = 1.5f;
  Vec3 _spectatorOffset;

  Ref<SceneObject> _mainPlayer;
  float _zoom = 0, _targetZoom = 0, _additionalZoomPercentage = 0;
  Vec3 _offset, _followed;
  Vec2 _movementVector;
  bool _hasInput = false, _zoomLock = false, _isFresh = true;
  Vec3 _shakeScreenVector, _punchScreenVector;
  Tween _shakeAnimation, _punchAnimation;
  std::vector<Ref<SceneObject>> _guardList;

  RenderTextureRef _winnerTexture;
  uint32_t _winnerNetId = 0;
  bool _pendingWinnerObject = false;
  std::vector<Ref<PlayerRenderer>> _winners;
  float _winnersWidth = 3;

public:
  static constexpr auto Fields =
      FieldList(Field("WinnerCamera", &GameplayCameraController::_winnerCamera),
                Field("DesiredRange", &GameplayCameraController::_desiredRange),
                Field("DesiredMovingRange", &GameplayCameraController::_desiredMovingRange),
                Field("DesiredOffsetRange", &GameplayCameraController::_desiredOffsetRange),
                Field("SpectatorOffset", &GameplayCameraController::_spectatorOffset));
};

}  // namespace Skelder
