// pack-content BUNDLE LIST: checks every file of the list as the game will read it, and packs them into one.
// A line of the list is a path in the bundle, a tab, and the file's path on disk. What is wrong is told with
// file, path and what was expected, and nothing is packed then.
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <iterator>
#include <map>
#include <zip.h>

#include "engine/Template.h"

namespace Skelder {
namespace {

std::string ReadFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw ContentError(path + ": can't be read");
  return {std::istreambuf_iterator<char>(file), {}};
}

// The files of the list, as the game will see them.
class ListedFiles final : public IContent {
public:
  explicit ListedFiles(const std::string& list) {
    std::ifstream lines(list);
    for (std::string path, file; std::getline(lines, path, '\t') && std::getline(lines, file);)
      Files[path] = ReadFile(file);
    if (Files.empty()) throw ContentError(list + ": expected lines of a path, a tab and a file");
  }
  std::optional<std::string> Read(const std::string& path) override {
    auto found = Files.find(path);
    return found == Files.end() ? std::nullopt : std::optional(found->second);
  }
  std::vector<std::string> List(const std::string& folder) override {
    std::vector<std::string> names;
    for (const auto& [path, text] : Files)
      if (std::filesystem::path(path).parent_path() == folder)
        names.push_back(std::filesystem::path(path).filename());
    return names;
  }
  std::map<std::string, std::string> Files;
};

// What the game reads must load here as it does there. Whoever adds a kind of content adds a line.
const std::pair<const char*, std::function<void(IContent&)>> Checks[] = {
    {"JSON", [](IContent&) {}},
};

int Check(ListedFiles& content) {
  int mistakes = 0;
  auto attempt = [&](const std::function<void()>& check) {
    try {
      check();
    } catch (const std::exception& error) {
      std::cerr << "content/" << error.what() << "\n";
      mistakes++;
    }
  };
  for (const auto& [path, text] : content.Files)
    if (path.ends_with(".json")) attempt([&] { JsonDocument::Parse(text, path); });
  if (mistakes) return mistakes;
  for (const auto& [subject, check] : Checks) attempt([&] { check(content); });
  return mistakes;
}

void Pack(const ListedFiles& content, const std::string& bundle) {
  std::filesystem::create_directories(std::filesystem::path(bundle).parent_path());
  int code = 0;
  zip_t* archive = zip_open(bundle.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
  if (!archive) throw ContentError(bundle + ": can't be written");
  for (const auto& [path, text] : content.Files) {
    zip_source_t* source = zip_source_buffer(archive, text.data(), text.size(), 0);
    zip_int64_t index = zip_file_add(archive, path.c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) throw ContentError(path + ": can't be packed: " + zip_strerror(archive));
    zip_file_set_mtime(archive, static_cast<zip_uint64_t>(index), 0, 0);  // the same content, the same bytes
  }
  if (zip_close(archive) != 0) throw ContentError(bundle + ": can't be written: " + zip_strerror(archive));
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  using namespace Skelder;
  if (count != 3) {
    std::cerr << "pack-content: expected a bundle to write and a list of files\n";
    return 2;
  }
  try {
    ListedFiles content(arguments[2]);
    if (int mistakes = Check(content)) {
      std::cerr << "pack-content: " << mistakes << " to mend; nothing is packed\n";
      return 1;
    }
    Pack(content, arguments[1]);
  } catch (const std::exception& error) {
    std::cerr << "pack-content: " << error.what() << "\n";
    return 1;
  }
}
