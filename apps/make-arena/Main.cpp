// Creates an arena from content/arena/NAME.json, or draws it for people who edit it:
//   make-arena CONTENT-FOLDER NAME
//       writes the files that the game loads into this folder; the build uses it
//   make-arena CONTENT-FOLDER NAME --picture OUT.png [--at X Y WIDTH] [--mesh] [--biomes] [--plain]
//       draws it from above with its markers, north at the top, and prints its numbers
#include <filesystem>
#include <iostream>
#include <vector>

#include "arena/ArenaMaker.h"
#include "engine/Bundle.h"
#include "engine/WholeFile.h"

using namespace Skelder;

static void Write(const std::string& path, const std::string& text) {
  if (auto folder = std::filesystem::path(path).parent_path(); !folder.empty())
    std::filesystem::create_directories(folder);
  WriteWholeFile(path, text);
}

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  std::string picture;
  ArenaMaker::View view;
  bool isRight = words.size() >= 2;
  for (size_t i = 2; isRight && i < words.size(); i++) {
    if (words[i] == "--picture" && i + 1 < words.size()) {
      picture = words[++i];
    } else if (words[i] == "--at" && i + 3 < words.size()) {
      view.Middle = {std::stof(words[i + 1]), std::stof(words[i + 2])};
      view.Width = std::stof(words[i + 3]);
      i += 3;
    } else if (words[i] == "--mesh") {
      view.Mesh = true;
    } else if (words[i] == "--biomes") {
      view.Biomes = true;
    } else if (words[i] == "--plain") {
      view.Markers = false;
    } else {
      isRight = false;
    }
  }
  if (!isRight) {
    std::cerr
        << "usage: make-arena CONTENT-FOLDER NAME [--picture OUT.png [--at X Y WIDTH] [--mesh] [--biomes] "
           "[--plain]]\n";
    return 2;
  }
  try {
    Bundle content({words[0]});
    ArenaMaker maker(content, words[1]);
    std::string faults = maker.Faults();
    std::cerr << faults;
    if (!picture.empty()) {
      std::cout << maker.Report();
      Write(picture, maker.Picture(view));
    } else if (faults.empty()) {
      for (const auto& [path, text] : maker.Files()) Write(path, text);
    }
    return faults.empty() ? 0 : 1;
  } catch (const std::exception& error) {
    std::cerr << "make-arena: " << error.what() << "\n";
    return 1;
  }
}
