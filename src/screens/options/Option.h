#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/StoredDictionary.h"
#include "engine/Names.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// "objects/ui/OptionToggle.json": one value of an option.
class OptionToggle final : public BoundComponent {
public:
  void SetText(const std::string& text) { _label->Value = text; }
  Skelder::Toggle& Toggle() const { return *Get<Skelder::Toggle>(); }

protected:
  void Bind(Elements& elements) override { elements.Find("Label", _label); }

private:
  Ref<Text> _label;
};

// A row of values of which one is selected.
class Option final : public BoundComponent {
public:
  using OnToggleAction = std::function<void(const std::string& value)>;

  // Each value with the text that shows it. Without a text, the value itself is shown.
  using Values = StoredDictionary<std::string, TextKey>;
  // Replaces the values from the template.
  void SetToggleValues(Values values) { _toggleValues = std::move(values); }
  // `onToggle` is called when the player selects another value.
  void Setup(const std::string& value, OnToggleAction onToggle);

protected:
  void Bind(Elements& elements) override;

private:
  void AddToggle(const std::string& value, const TextKey& key);
  void OnChooseToggle(const std::string& value);

  PictureName _icon;
  TextKey _description;
  Ref<ToggleGroup> _group;
  Values _toggleValues;
  std::string _currentValue;
  OnToggleAction _onToggle;
  std::vector<Ref<SceneObject>> _toggles;

public:
  static constexpr auto Fields =
      FieldList(Field("Icon", &Option::_icon), Field("Description", &Option::_description),
                Field("ToggleValues", &Option::_toggleValues));
};

}  // namespace Skelder
