#include "metagame/ReplaceAccount.h"

#include "core/PlayerPreferences.h"

namespace Skelder {

void ReplaceAccount(Player& player, const std::string& accessToken, const std::string& publicId) {
  PlayerPreferences remembered(player.Store());
  for (auto* animal : {&remembered.CharacterFirst, &remembered.CharacterSecond, &remembered.CharacterThird})
    *animal = std::string();
  player.Save(accessToken, publicId);
}

}  // namespace Skelder
