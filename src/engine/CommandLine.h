#pragma once

#include <concepts>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Fields.h"

namespace Skelder {

// A mistake in what a program was called with.
struct UsageError : std::runtime_error {
  using runtime_error::runtime_error;
};

// The arguments of a program. Each call takes away what it has read, and `End` refuses the rest:
//
//   options.Read("--size", width, height);  // --size 800 600
//   options.Read("--mode", mode);           // an enumeration, by its name
//   if (options.Has("--quiet")) ...
//   while (options.Read("--server", name))  // can be given several times
//   const auto picture = options.Word("the picture to write");
//   options.End();
//
// Without an option, its values stay as they are. Read all options first, and then the words without one.
class CommandLine {
public:
  explicit CommandLine(std::vector<std::string> words) : _words(std::move(words)) {}

  bool Has(const std::string& option);

  // Returns whether the option was given. Throws UsageError if a value is missing or of another kind.
  template <class... Values>
  bool Read(const std::string& option, Values&... values) {
    auto given = Take(option, sizeof...(Values));
    if (!given) return false;
    const std::string* text = given->data();
    (Convert(option, *text++, values), ...);
    return true;
  }

  template <class Value = std::string>
  Value Word(const std::string& meaning) {
    if (_words.empty()) throw UsageError("expected " + meaning);
    Value value{};
    Convert(meaning, _words.front(), value);
    _words.erase(_words.begin());
    return value;
  }
  std::vector<std::string> Words();  // all that are left
  void End();

private:
  std::optional<std::vector<std::string>> Take(const std::string& option, size_t values);

  static void Convert(const std::string&, const std::string& text, std::string& value) { value = text; }
  template <class Number>
  requires std::integral<Number> || std::floating_point<Number>
  static void Convert(const std::string& option, const std::string& text, Number& value);
  template <NamedEnum E>
  static void Convert(const std::string& option, const std::string& text, E& value) {
    const auto named = EnumByName<E>(text);
    if (!named) throw UsageError(option + ": unknown value \"" + text + "\"");
    value = *named;
  }
  template <class T>
  static void Convert(const std::string& option, const std::string& text, std::optional<T>& value) {
    Convert(option, text, value.emplace());
  }

  std::vector<std::string> _words;
};

// Runs a program and returns its exit code. Prints the help if it is asked for, and errors with the program's
// name.
int RunProgram(int count, char** arguments, const std::string& help, void (*run)(CommandLine& options));

}  // namespace Skelder
