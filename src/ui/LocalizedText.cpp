#include "ui/LocalizedText.h"

#include "engine/World.h"
#include "services/LocalizationManager.h"

namespace Skelder {

std::string Localized(const World& world, const std::string& key, const std::vector<std::string>& args) {
  auto* texts = world.FindService<LocalizationManager>();
  return texts ? texts->Find(key, args) : key;
}

std::string LocalizedIfKnown(const World& world, const std::string& key) {
  std::string text = Localized(world, key);
  return text == key ? "" : text;
}

void LocalizedText::SetParameters(const std::vector<std::string>& values) {
  parameters.insert(parameters.end(), values.begin(), values.end());
  UpdateTextContent();
}

void LocalizedText::Show(std::string shown) {
  key = std::move(shown);
  if (auto* text = Get<Text>()) text->Value = key;
  UpdateTextContent();
}

void LocalizedText::UpdateTextContent() {
  auto* text = Get<Text>();
  if (text && !key.empty()) text->Value = Localized(GetWorld(), key, parameters);
}

void LocalizedText::OnEnable() {
  UpdateTextContent();
  auto* texts = GetWorld().FindService<LocalizationManager>();
  if (!texts) return;
  _stringsLoaded = texts->OnStringsLoaded.Connect([this] { UpdateTextContent(); });
  _languageChanged = texts->OnLanguageChanged.Connect([this] { UpdateTextContent(); });
}
void LocalizedText::OnDisable() {
  _stringsLoaded.Disconnect();
  _languageChanged.Disconnect();
}

}  // namespace Skelder
