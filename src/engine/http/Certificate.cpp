#include "engine/http/Certificate.h"

#include <memory>
#include <openssl/pem.h>
#include <openssl/x509.h>
#include <stdexcept>

namespace Skelder {

namespace {

using Memory = std::unique_ptr<BIO, decltype(&BIO_free)>;

std::string ToText(const X509_NAME* name) {
  const Memory text(BIO_new(BIO_s_mem()), BIO_free);
  X509_NAME_print_ex(text.get(), name, 0, XN_FLAG_RFC2253);
  char* data = nullptr;
  const long size = BIO_get_mem_data(text.get(), &data);
  return std::string(data, static_cast<size_t>(size));
}

}  // namespace

Certificate Certificate::Of(const x509_st& certificate) {
  const ASN1_BIT_STRING* key = X509_get0_pubkey_bitstr(&certificate);
  return {ToText(X509_get_subject_name(&certificate)), ToText(X509_get_issuer_name(&certificate)),
          std::string(reinterpret_cast<const char*>(ASN1_STRING_get0_data(key)),
                      static_cast<size_t>(ASN1_STRING_length(key)))};
}

Certificate Certificate::Read(std::string_view file) {
  const Memory bytes(BIO_new_mem_buf(file.data(), static_cast<int>(file.size())), BIO_free);
  const bool isText = file.find("-----BEGIN") != std::string_view::npos;
  const std::unique_ptr<X509, decltype(&X509_free)> certificate(
      isText ? PEM_read_bio_X509(bytes.get(), nullptr, nullptr, nullptr) : d2i_X509_bio(bytes.get(), nullptr),
      X509_free);
  if (!certificate) throw std::invalid_argument("expected a certificate, as DER or PEM");
  return Of(*certificate);
}

}  // namespace Skelder
