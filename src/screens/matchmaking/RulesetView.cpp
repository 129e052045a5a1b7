#include "screens/matchmaking/RulesetView.h"

#include "engine/CodeNeeds.h"
#include "engine/World.h"

namespace Skelder {

void RulesetViewElement::Bind(Elements& elements) {
  elements.Find("Button", _button);
  elements.Find("Label", _text);
}

void RulesetViewElement::Setup(const std::string& text, std::function<void()> click) {
  _text->Value = text;
  _click = _button->OnClick.Connect(std::move(click));
}

void RulesetView::Bind(Elements& elements) {
  elements.Find("Rulesets", _rulesetsButtonsContainer);
  elements.Find("Cancel", _cancelButton);
}

void RulesetView::Show(const RulesetsData& rulesets, const std::function<void(const RulesetData&)>& clicked,
                       std::function<void()> cancel) {
  GetObject().SetActive(true);
  for (const auto& button : std::exchange(_buttons, {})) GetWorld().Destroy(button.Get());
  _cancel = _cancelButton->OnClick.Connect(std::move(cancel));
  for (const RulesetData& ruleset : rulesets.Rulesets) {
    auto& button = CreateObject<"ui/RulesetViewElement", RulesetViewElement>(
        GetWorld().Service<TemplateLibrary>(), _rulesetsButtonsContainer.Get());
    button.Setup(std::to_string(ruleset.ServerConfigData.MaxPlayers()),
                 [clicked, ruleset] { clicked(ruleset); });
    _buttons.push_back(&button.GetObject());
  }
}

}  // namespace Skelder
