#pragma once

#include <string>
#include <vector>

#include "metagame/Player.h"

namespace Skelder {

// The device's accounts that the backend didn't know. It may know them again: another backend can take the
// place of the player's own for a day, or an old copy can lack the newest players. So before a new account is
// made, the login tries these ones.
class AccountsAside {
public:
  explicit AccountsAside(const Player& player)
      : _store(player.Store()), _key(player.Env() + "_tokensAside") {}

  // The access tokens. The latest comes first.
  std::vector<std::string> Tokens() const;
  // The caller saves the preferences.
  void Add(const std::string& accessToken);
  void Clear() { _store.SetString(_key, ""); }

private:
  Preferences& _store;
  const std::string _key;
};

}  // namespace Skelder
