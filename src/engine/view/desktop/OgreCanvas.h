#pragma once

#include <Ogre.h>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/view/CanvasBackend.h"

namespace Skelder {

// The textures by the numbers that the rest of the game uses.
class OgreTextures {
public:
  TextureId Add(Ogre::TexturePtr texture) {
    _textures[++_last] = std::move(texture);
    return _last;
  }
  Ogre::TexturePtr Find(TextureId id) const {
    auto found = _textures.find(id);
    return found == _textures.end() ? nullptr : found->second;
  }
  TextureId NextId() const { return _last + 1; }
  // A single white pixel, for everything without a texture.
  const Ogre::TexturePtr& White();
  void Drop(TextureId id);
  void Clear();

private:
  std::unordered_map<TextureId, Ogre::TexturePtr> _textures;
  Ogre::TexturePtr _white;
  TextureId _last = 0;
};

class OgreCanvas final : public ICanvasBackend {
public:
  OgreCanvas(Ogre::Root& root, Ogre::RenderWindow& window, OgreTextures& textures);
  ~OgreCanvas() override;

  TextureId MakeTexture(int width, int height, const uint8_t* pixels) override;
  void ChangeTexture(TextureId texture, int x, int y, int width, int height, const uint8_t* pixels) override;
  void DropTexture(TextureId texture) override;
  void Draw(std::span<ImDrawList* const> lists, Vec2 size) override;

private:
  class Sheet;

  Ogre::Root& _root;
  OgreTextures& _textures;
  Ogre::SceneManager* _scene;
  std::unique_ptr<Sheet> _sheet;
};

}  // namespace Skelder
