#include "screens/options/Option.h"

#include "engine/Template.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void Option::Bind(Elements& elements) {
  elements.Find("Toggles", _group);
}

void Option::Bound() {
  GetObject().Find("Icon")->Get<Image>()->Sprite = _icon;
  GetObject().Find("Description")->GetOrAdd<LocalizedText>().key = _description;
}

void Option::Setup(const std::string& value, OnToggleAction onToggle) {
  for (const auto& toggle : std::exchange(_toggles, {})) GetWorld().Destroy(toggle.Get());
  _currentValue = value;
  _onToggle = std::move(onToggle);
  for (const auto& [each, key] : _toggleValues) AddToggle(each, key);
}

void Option::AddToggle(const std::string& value, const TextKey& key) {
  SceneObject& made = GetWorld().Service<TemplateLibrary>().Create("ui/OptionToggle", &_group->GetObject());
  made.Name = value;
  const std::string text = LocalizedIfKnown(GetWorld(), key);
  made.Find("Label")->Get<Text>()->Value = text.empty() ? value : text;
  auto& toggle = *made.Get<Toggle>();
  toggle.SetGroup(_group.Get());
  toggle.SetIsOn(value == _currentValue, false);
  toggle.OnChanged.ConnectForever([this, value](bool isOn) {
    if (isOn) OnChooseToggle(value);
  });
  _toggles.push_back(&made);
}

void Option::OnChooseToggle(const std::string& value) {
  if (std::exchange(_currentValue, value) == value) return;
  SoundsManager::Play(SoundType::ButtonCommon, GetObject());
  if (_onToggle) _onToggle(value);
}

}  // namespace Skelder
