#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/RulesetData.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// A button with the name of a rule set.
class RulesetViewElement final : public BoundComponent {
public:
  void Setup(const std::string& text, std::function<void()> click);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Button> _button;
  Ref<Text> _text;
  Connection _click;
};

// Lists rule sets by their number of players. Designers use it to try out rules. No screen opens it.
class RulesetView final : public BoundComponent {
public:
  void Show(const RulesetsData& rulesets, const std::function<void(const RulesetData&)>& clicked,
            std::function<void()> cancel);
  void Hide() { GetObject().SetActive(false); }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<SceneObject> _rulesetsButtonsContainer;
  Ref<Button> _cancelButton;
  Connection _cancel;
  std::vector<Ref<SceneObject>> _buttons;
};

}  // namespace Skelder
