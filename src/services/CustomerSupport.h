#pragma once

#include <string>

#include "engine/Fields.h"
#include "services/PlatformLibraries.h"

namespace Skelder::Vorn {

class Iap;

// "config/CustomerSupportData.json"
struct CustomerSupportData {
  // Where players find help. For a desktop this is the address of a page, for a phone the name of its
  // library's repository, with the login for it.
  std::string RepositoryName, ProxyUser, ProxyKey;
  static constexpr auto Fields = FieldList(Field("RepositoryName", &CustomerSupportData::RepositoryName),
                                           Field("ProxyUser", &CustomerSupportData::ProxyUser),
                                           Field("ProxyKey", &CustomerSupportData::ProxyKey));
};

// Opens the platform's help screen. Each world has one.
class CustomerSupport {
public:
  static constexpr const char* AndroidCustomerSupport = "AndroidCustomerSupport";

  CustomerSupport(PlatformLibraries& libraries, const Iap& iap) : _libraries(libraries), _iap(iap) {}

  // Initialize the store before this: otherwise this logs an error, and Show does nothing.
  void Initialize(const std::string& playerId);
  // `placement` names the screen from which the player comes.
  void Show(const std::string& placement) const;

private:
  PlatformLibraries& _libraries;
  const Iap& _iap;
  bool _initialized = false;
};

}  // namespace Skelder::Vorn
