#pragma once

#include <string>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// Returns all texts that can be read on an element, from its first part to its last, without markup.
inline std::vector<std::string> TextsOn(SceneObject& element) {
  std::vector<std::string> texts;
  if (!element.IsActiveInHierarchy()) return texts;
  element.EachInChildren<Text>([&](const Text& text) {
    std::string plain;
    bool isTag = false;
    for (const char letter : text.Value) {
      isTag |= text.Markup && letter == '<';
      if (!isTag) plain += letter;
      if (letter == '>') isTag = false;
    }
    if (!plain.empty()) texts.push_back(plain);
  });
  return texts;
}

// Returns the names of all pictures that can be seen on an element.
inline std::vector<std::string> PicturesOn(SceneObject& element) {
  std::vector<std::string> pictures;
  if (!element.IsActiveInHierarchy()) return pictures;
  element.EachInChildren<Image>([&](const Image& image) {
    if (!image.Sprite.empty()) pictures.push_back(image.Sprite);
  });
  return pictures;
}

}  // namespace Skelder
