#include "engine/Ref.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Skelder {

std::string TypeName(const std::type_info& type) {
  std::unique_ptr<char, decltype(&std::free)> name(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
  return std::string(WithoutNamespace(name ? name.get() : type.name()));
}

}  // namespace Skelder
