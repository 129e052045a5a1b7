#pragma once

#include <optional>

#include "core/GameBehaviour.h"
#include "tutorial/TutorialContextualTips.h"

namespace Skelder {

// Shows tips in a new player's first matches, one at a time: the most important one that fits. It is a
// component of the match screen and is destroyed with it.
class TutorialContextualTipRuler final : public GameBehaviour,
                                         public IGameFixedUpdateObserver,
                                         public IGameUpdateObserver {
public:
  void Setup(const ViewControllerFactory& screens, GameplayViewController& gameplay, ClientMatch& match);

  void FixedUpdateLoop() override;
  void UpdateLoop() override { _screen->WatchFingers(); }

private:
  struct Entry {
    float Delay = 0;        // seconds between two checks of the tip's condition
    float DelayCount = 10;  // seconds since the last check
    bool IsReady = false;
  };
  static constexpr int None = -1;
  int BestTip();
  bool IsActiveFinished() const;
  void Activate(int tip);

  std::optional<TutorialScreen> _screen;
  TutorialContextualTips _tips;
  std::vector<Entry> _entries;
  int _activeTipIndex = None;
  float _fixedUpdateDelayCount = 0, _showingTipCount = 0;  // seconds
  bool _isSaid = false;
};

}  // namespace Skelder
