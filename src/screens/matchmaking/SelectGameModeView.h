#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "engine/Names.h"
#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "match/MatchTypes.h"
#include "ui/View.h"

namespace Skelder {

// A button for a mode. The template sets the mode.
class SelectGameModeButton final : public BoundComponent {
public:
  using Chosen = std::function<void(GameMode)>;

  // A tap calls `disableButtons` at once, and `chosen` after a short animation.
  void Setup(std::function<void()> disableButtons, Chosen chosen);
  void DisableButton() { _click = {}; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void OnGameModeClicked();
  void AnimateContainer(std::function<void()> then);

  GameMode _gameMode = GameMode::Solo;
  Ref<SceneObject> _containerOutline;
  TextKey _title, _description;
  std::vector<CharacterName> _animals;  // in its pictures "Animal"
  std::function<void()> _disableButtons;
  Chosen _chosen;
  Connection _click;
  Sequence _animation;

public:
  static constexpr auto Fields = FieldList(Field("GameMode", &SelectGameModeButton::_gameMode),
                                           Field("Title", &SelectGameModeButton::_title),
                                           Field("Description", &SelectGameModeButton::_description),
                                           Field("Animals", &SelectGameModeButton::_animals));
};

// "objects/ui/SelectGameModeView.json"
class SelectGameModeView final : public CanvasView {
public:
  void SetupView(SelectGameModeButton::Chosen chosen, std::function<void()> close);
  Ref<Button> XButton;

protected:
  void Bind(Elements& elements) override;

private:
  // After a choice, other taps are ignored and the popup closes by itself.
  void DisableButtons();

  Ref<Button> _background;
  std::array<Ref<SelectGameModeButton>, 3> _modes;
  std::vector<Connection> _connections;
};

}  // namespace Skelder
