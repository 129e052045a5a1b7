#pragma once

#include "screens/lobby/ProviderButton.h"
#include "screens/options/Option.h"
#include "ui/View.h"

namespace Skelder {

// "objects/ui/OptionsView.json"
class OptionsView final : public CanvasView {
public:
  struct Actions {
    std::function<void(bool)> UpdateSoundFX, UpdateMusic;
    std::function<void(const std::string&)> UpdateRegion;
    std::function<void(int)> UpdateQuality, UpdateMaxFps;
    std::function<void()> CloseOptions, SupportButtonClicked, PlayerNameClicked;
  };
  struct Choices {
    bool SoundFX = true, Music = true;
    int Quality = 0, MaxFps = 0;
  };
  void Setup(const Choices& choices, Actions actions);
  // Hidden if there is nothing to choose from.
  void SetupRegions(const std::vector<std::string>& regions, const std::string& current);
  void SetVersion(const std::string& version) { _version->Value = version; }
  void SetPlayerName(const std::string& name) { _name->Value = name; }

  Ref<ProviderButton> FacebookButton, OsButton;
  Ref<Button> CloseButton;

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Option> _sound, _music, _region, _quality, _maxFps;
  Ref<Text> _version, _name;
  Ref<Button> _nameButton;
  Ref<GlobalButton> _supportButton;
  Actions _actions;
  std::vector<Connection> _clicks;
};

}  // namespace Skelder
