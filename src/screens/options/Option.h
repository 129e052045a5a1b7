#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// A row of values of which one is selected.
class Option final : public BoundComponent {
public:
  using OnToggleAction = std::function<void(const std::string& value)>;

  // Replaces the values from the template. Each is shown as the text with its key, or as it is.
  void SetToggleValues(std::vector<std::string> values) { _toggleValues = std::move(values); }
  // `onToggle` is called when the player selects another value.
  void Setup(const std::string& value, OnToggleAction onToggle);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void AddToggle(const std::string& value);
  void OnChooseToggle(const std::string& value);

  std::string _icon, _description;
  Ref<ToggleGroup> _group;
  std::vector<std::string> _toggleValues;
  std::string _textKey;  // the beginning of the key for each value's text
  std::string _currentValue;
  OnToggleAction _onToggle;
  std::vector<Ref<SceneObject>> _toggles;

public:
  static constexpr auto Fields =
      FieldList(Field("Icon", &Option::_icon), Field("Description", &Option::_description),
                Field("ToggleValues", &Option::_toggleValues), Field("TextKey", &Option::_textKey));
};

}  // namespace Skelder
