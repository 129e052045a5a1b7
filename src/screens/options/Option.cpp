#include "screens/options/Option.h"

#include "engine/CodeNeeds.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

const Needs<OptionToggle, Toggle> needs;

void Option::Bind(Elements& elements) {
  Ref<Image> icon;
  Ref<Text> description;
  elements.Find("Toggles", _group);
  elements.FindIfAny("Icon", icon);
  elements.Find("Description", description);
  if (icon) icon->Sprite = _icon;
  if (description) description->GetObject().GetOrAdd<LocalizedText>().key = _description;
}

void Option::Setup(const std::string& value, OnToggleAction onToggle) {
  for (const auto& toggle : std::exchange(_toggles, {})) GetWorld().Destroy(toggle.Get());
  _currentValue = value;
  _onToggle = std::move(onToggle);
  for (const auto& [each, key] : _toggleValues) AddToggle(each, key);
}

void Option::AddToggle(const std::string& value, const TextKey& key) {
  auto& made = CreateObject<"ui/OptionToggle", OptionToggle>(GetWorld().Service<TemplateLibrary>(),
                                                             &_group->GetObject());
  made.GetObject().Name = value;
  const std::string text = LocalizedIfKnown(GetWorld(), key);
  made.SetText(text.empty() ? value : text);
  Toggle& toggle = made.Toggle();
  toggle.SetGroup(_group.Get());
  toggle.SetIsOn(value == _currentValue, false);
  toggle.OnChanged.ConnectForever([this, value](bool isOn) {
    if (isOn) OnChooseToggle(value);
  });
  _toggles.push_back(&made.GetObject());
}

void Option::OnChooseToggle(const std::string& value) {
  if (std::exchange(_currentValue, value) == value) return;
  SoundsManager::Play(SoundType::ButtonCommon, GetObject());
  if (_onToggle) _onToggle(value);
}

}  // namespace Skelder
