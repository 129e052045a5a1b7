#pragma once

#include "engine/Names.h"
#include "engine/Signal.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// Returns the text of a key in the player's language, or the key itself if the world has no texts.
std::string Localized(const World& world, const std::string& key, const std::vector<std::string>& args = {});

// Returns "" if no language has the key. The backend can name texts of a later version of the game.
std::string LocalizedIfKnown(const World& world, const std::string& key);

// Shows the text of a key on the label of its object, also after the language has changed.
class LocalizedText final : public Component {
public:
  TextKey key;
  std::vector<std::string> parameters;
  static constexpr auto Fields =
      FieldList(Field("Key", &LocalizedText::key), Field("Parameters", &LocalizedText::parameters));

  // Adds to the present parameters.
  void SetParameters(const std::vector<std::string>& values);
  // Shows the text of another key. A key that no language has is shown as it is.
  void Show(std::string shown);
  void UpdateTextContent();

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  Connection _stringsLoaded, _languageChanged;
};

}  // namespace Skelder
