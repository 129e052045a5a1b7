#pragma once

#include <string_view>

namespace Skelder {

// Codes in the backend's answers and errors.
namespace QuentaCodes {
inline constexpr std::string_view OK = "QZR-200";
inline constexpr std::string_view CREATED = "QZR-201";
inline constexpr std::string_view NOT_FOUND = "QZR-404";
inline constexpr std::string_view CANNOT_AUTHORIZE = "QZR-400";
inline constexpr std::string_view PRECONDITION_FAILED = "QZR-412";
inline constexpr std::string_view NEED_UPDATE = "QZR-010";
inline constexpr std::string_view MAINTENANCE = "QZR-503";
}  // namespace QuentaCodes

}  // namespace Skelder
