#pragma once

#include "engine/Signal.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// The text of a key: through the world's texts, or the key itself without any.
std::string Localized(const World& world, const std::string& key, const std::vector<std::string>& args = {});

// Puts the text of one key on the label of its object, in the player's language and again when that changes.
class LocalizedText final : public Component {
public:
  std::string key;
  std::vector<std::string> parameters;
  static constexpr auto Fields =
      FieldList(Field("Key", &LocalizedText::key), Field("Parameters", &LocalizedText::parameters));

  // Adds to those it has.
  void SetParameters(const std::vector<std::string>& values);
  void UpdateTextContent();

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  Connection _stringsLoaded, _languageChanged;
};

}  // namespace Skelder
