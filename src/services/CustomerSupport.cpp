#include "services/CustomerSupport.h"

#include "services/Iap.h"
#include "services/ModuleData.h"

namespace Skelder::Vorn {

void CustomerSupport::Initialize(const std::string& playerId) {
  if (!_iap.Initialized())
    return LogError("CustomerSupport: You must initialize Iap before using the customer support module");
  const auto data = ModuleData::Load<CustomerSupportData>();
  _libraries.Call(AndroidCustomerSupport, "Init", CurrentActivity(), data.RepositoryName, data.ProxyUser,
                  data.ProxyKey, playerId);
  _initialized = true;
}

void CustomerSupport::Show(const std::string& placement) const {
  if (_initialized) _libraries.Call(AndroidCustomerSupport, "ShowHelp", CurrentActivity(), placement);
}

}  // namespace Skelder::Vorn
