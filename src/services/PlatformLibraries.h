#pragma once

#include <functional>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "engine/Signal.h"
#include "services/EventParameters.h"

// The libraries of a phone or a desktop, which sell, remind, report and ask for consent. The game calls
// static methods of their classes by name, with plain values. A library answers later with a message: one
// text for a method of an object that the game has named to it.
namespace Skelder {

// Stands for the activity on the screen, over which a library can open a screen of its own.
struct CurrentActivity {};
using TextMap = std::map<std::string, std::string>;
using PlatformValue = std::variant<std::monostate, bool, int64_t, double, std::string,
                                   std::vector<std::string>, TextMap, EventParameters, CurrentActivity>;
using PlatformValues = std::vector<PlatformValue>;

// Reads a switch in such a message: "True" or "False", in any case and with spaces around it. Throws
// std::invalid_argument for another text.
bool ToFlag(const std::string& text);

// Each world has one.
class PlatformLibraries {
public:
  // Returns an empty text, 0 or false if this device has no such class.
  //   libraries.Call<bool>("AndroidBillingHelper", "IsAvailable")
  template <class Answer = void, class... Arguments>
  Answer Call(const std::string& className, const std::string& method, Arguments&&... arguments) const {
    const PlatformValue answer =
        CallByName(className, method, PlatformValues{PlatformValue(std::forward<Arguments>(arguments))...});
    if constexpr (!std::is_void_v<Answer>) {
      const auto* value = std::get_if<Answer>(&answer);
      return value ? *value : Answer();
    }
  }

  // Calls the method only the first time, in order to start a library.
  template <class... Arguments>
  void CallOnce(const std::string& className, const std::string& method, Arguments&&... arguments) {
    if (_calledOnce.emplace(className, method).second)
      Call(className, method, std::forward<Arguments>(arguments)...);
  }

  // Adds a method of a class, or its replacement on this device, for as long as the libraries live. Its
  // parameters are kinds of PlatformValue. A missing argument arrives as an empty value. An argument of
  // another kind throws std::invalid_argument.
  template <class Function>
  void Add(const std::string& className, const std::string& method, Function function) {
    AddTyped(className, method, std::function(std::move(function)));
  }

  // Messages arrive on the main thread. A message to an object without a receiver is logged and dropped.
  using Receiver = std::function<void(const std::string& method, const std::string& text)>;
  [[nodiscard]] Connection Listen(const std::string& object, Receiver receiver);
  void SendMessage(const std::string& object, const std::string& method, const std::string& text) const;

private:
  using Method = std::function<PlatformValue(const PlatformValues&)>;

  PlatformValue CallByName(const std::string& className, const std::string& method,
                           const PlatformValues& arguments) const;

  template <class Value>
  static Value As(const PlatformValue& argument, const std::string& method) {
    if (std::holds_alternative<std::monostate>(argument)) return Value();
    if (const auto* value = std::get_if<Value>(&argument)) return *value;
    throw std::invalid_argument(method + " takes other arguments");
  }

  template <class Answer, class... Parameters>
  void AddTyped(const std::string& className, const std::string& method,
                std::function<Answer(Parameters...)> function) {
    _methods[className][method] = [function = std::move(function),
                                   name = className + "." + method](const PlatformValues& arguments) {
      if (arguments.size() != sizeof...(Parameters))
        throw std::invalid_argument(name + " takes " + std::to_string(sizeof...(Parameters)) + " arguments");
      const auto call = [&]<size_t... I>(std::index_sequence<I...>)->PlatformValue {
        if constexpr (std::is_void_v<Answer>) {
          function(As<std::remove_cvref_t<Parameters>>(arguments[I], name)...);
          return {};
        } else {
          return function(As<std::remove_cvref_t<Parameters>>(arguments[I], name)...);
        }
      };
      return call(std::index_sequence_for<Parameters...>());
    };
  }

  std::map<std::string, std::map<std::string, Method>> _methods;
  std::set<std::pair<std::string, std::string>> _calledOnce;
  std::map<std::string, Signal<const std::string&, const std::string&>> _receivers;
};

}  // namespace Skelder
