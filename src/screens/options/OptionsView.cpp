#include "screens/options/OptionsView.h"

#include <charconv>

namespace Skelder {

namespace {

constexpr const char *On = "on", *Off = "off";

void SetupSwitch(Option& option, bool isOn, const std::function<void(bool)>& update) {
  option.Setup(isOn ? On : Off, [update](const std::string& value) { update(value == On); });
}

// Ignores values that aren't numbers.
void SetupNumber(Option& option, int number, const std::function<void(int)>& update) {
  option.Setup(std::to_string(number), [update](const std::string& value) {
    int chosen = 0;
    const char* end = value.data() + value.size();
    if (std::from_chars(value.data(), end, chosen).ptr == end) update(chosen);
  });
}

}  // namespace

void OptionsView::Bind(Elements& elements) {
  elements.Find("SoundFX", _sound);
  elements.Find("Music", _music);
  elements.Find("Region", _region);
  elements.Find("Quality", _quality);
  elements.Find("MaxFps", _maxFps);
  elements.Find("Version", _version);
  elements.Find("NameText", _name);
  elements.Find("NameButton", _nameButton);
  elements.Find("SupportButton", _supportButton);
  elements.Find("FacebookButton", FacebookButton);
  elements.Find("OsButton", OsButton);
  elements.Find("CloseButton", CloseButton);
}

void OptionsView::Setup(const Choices& choices, Actions actions) {
  _actions = std::move(actions);
  SetupSwitch(*_sound, choices.SoundFX, _actions.UpdateSoundFX);
  SetupSwitch(*_music, choices.Music, _actions.UpdateMusic);
  SetupNumber(*_quality, choices.Quality, _actions.UpdateQuality);
  SetupNumber(*_maxFps, choices.MaxFps, _actions.UpdateMaxFps);
  _clicks.clear();
  _clicks.push_back(CloseButton->OnClick.Connect([this] { _actions.CloseOptions(); }));
  _clicks.push_back(_supportButton->OnClick().Connect([this] { _actions.SupportButtonClicked(); }));
  _clicks.push_back(_nameButton->OnClick.Connect([this] { _actions.PlayerNameClicked(); }));
}

void OptionsView::SetupRegions(const std::vector<std::string>& regions, const std::string& current) {
  _region->GetObject().SetActive(!regions.empty());
  Option::Values values;
  for (const std::string& region : regions) values[region] = "region_" + region;
  _region->SetToggleValues(std::move(values));
  _region->Setup(current, _actions.UpdateRegion);
}

}  // namespace Skelder
