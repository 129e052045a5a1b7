#include "net/TokenSeal.h"

#include <algorithm>
#include <sodium.h>
#include <stdexcept>
#include <vector>

namespace Skelder::TokenSeal {

static_assert(Key().size() == crypto_box_PUBLICKEYBYTES && Key().size() == crypto_box_SECRETKEYBYTES);

namespace {
constexpr int TextForm = sodium_base64_VARIANT_URLSAFE_NO_PADDING;

void Prepare() {
  if (sodium_init() < 0) throw std::runtime_error("libsodium can't be started");
}
}  // namespace

Challenge MakeChallenge() {
  Prepare();
  Challenge challenge;
  randombytes_buf(challenge.data(), challenge.size());
  return challenge;
}

Hash HashOf(std::string_view token) {
  Hash hash;
  crypto_generichash(hash.data(), hash.size(), reinterpret_cast<const uint8_t*>(token.data()), token.size(),
                     nullptr, 0);
  return hash;
}

Key PublicKeyOf(const Key& secret) {
  Prepare();
  Key key;
  if (crypto_scalarmult_base(key.data(), secret.data()) != 0) throw std::invalid_argument("no secret key");
  return key;
}

Key ReadKey(std::string_view text) {
  Key key;
  size_t length = 0;
  if (sodium_hex2bin(key.data(), key.size(), text.data(), text.size(), " \r\n", &length, nullptr) != 0 ||
      length != key.size())
    throw std::invalid_argument("a match server key is 64 hexadecimal digits");
  return key;
}

std::string Seal(const Key& serverKey, const Challenge& challenge, const std::string& token) {
  Prepare();
  Bytes plain(challenge.begin(), challenge.end());
  plain.insert(plain.end(), token.begin(), token.end());
  Bytes sealed(plain.size() + crypto_box_SEALBYTES);
  if (crypto_box_seal(sealed.data(), plain.data(), plain.size(), serverKey.data()) != 0)
    throw std::invalid_argument("no public key of a match server");
  std::string text(sodium_base64_ENCODED_LEN(sealed.size(), TextForm), '\0');
  sodium_bin2base64(text.data(), text.size(), sealed.data(), sealed.size(), TextForm);
  text.pop_back();  // remove the terminating zero
  return text;
}

std::optional<std::string> Open(const Key& secret, const Challenge& challenge, const std::string& text) {
  if (text.empty()) return std::nullopt;
  Prepare();
  Bytes sealed(text.size());
  size_t length = 0;
  if (sodium_base642bin(sealed.data(), sealed.size(), text.data(), text.size(), nullptr, &length, nullptr,
                        TextForm) != 0 ||
      length < crypto_box_SEALBYTES + challenge.size())
    return std::nullopt;
  Key key = PublicKeyOf(secret);
  Bytes plain(length - crypto_box_SEALBYTES);
  if (crypto_box_seal_open(plain.data(), sealed.data(), length, key.data(), secret.data()) != 0 ||
      !std::equal(challenge.begin(), challenge.end(), plain.begin()))
    return std::nullopt;
  return std::string(plain.begin() + challenge.size(), plain.end());
}

}  // namespace Skelder::TokenSeal
