#include "metagame/AccountsAside.h"

#include <sstream>

namespace Skelder {

std::vector<std::string> AccountsAside::Tokens() const {
  std::vector<std::string> tokens;
  std::istringstream lines(_store.GetString(_key));
  for (std::string token; std::getline(lines, token);) tokens.push_back(token);
  return tokens;
}

void AccountsAside::Add(const std::string& accessToken) {
  if (accessToken.empty()) return;
  std::string lines = accessToken + "\n";
  for (const std::string& token : Tokens())
    if (token != accessToken) lines += token + "\n";
  _store.SetString(_key, lines);
}

}  // namespace Skelder
