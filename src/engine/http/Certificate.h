#pragma once

#include <string>
#include <string_view>

struct x509_st;

namespace Skelder {

// What a server shows of itself. Names are texts such as "CN=localhost,O=Skelder".
struct Certificate {
  std::string Subject, Issuer;
  std::string PublicKey;  // its bytes

  // From a file in either form, DER or PEM. Throws std::invalid_argument for anything else.
  static Certificate Read(std::string_view file);
  static Certificate Of(const x509_st& certificate);
};

}  // namespace Skelder
