#pragma once

#include <string>
#include <string_view>

struct x509_st;

namespace Skelder {

// A server's certificate. The names are texts such as "CN=localhost,O=Skelder".
struct Certificate {
  std::string Subject, Issuer;
  std::string PublicKey;  // as bytes

  // Reads the content of a DER or PEM file. Throws std::invalid_argument for anything else.
  static Certificate Read(std::string_view file);
  static Certificate Of(const x509_st& certificate);
};

}  // namespace Skelder
