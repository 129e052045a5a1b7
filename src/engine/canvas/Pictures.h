#pragma once

#include <future>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Template.h"
#include "engine/drawing/Picture.h"
#include "engine/view/CanvasBackend.h"

namespace Skelder {

// The place of a drawn glyph or picture in a texture, and its position relative to its origin. In pixels; y
// points down.
struct AtlasPart {
  TextureId Texture = 0;
  Vec2 TextureFrom, TextureTo;  // shares of the texture, from its top left
  Vec2 Offset, Size;            // of the whole part
  Vec2 Inset;                   // how much larger it is on each side than what was asked for
};

// A font from "fonts/<name>.outlines" in the content.
class Font {
public:
  struct Glyph {
    float Advance = 0;          // a share of the font size
    float UnitsPerSize = 1000;  // of its outline
    Outline Shape;
  };

  std::string Name;
  int Id = 0;
  // Shares of the font size.
  float Ascent = 0.8f, Descent = 0.2f, LineHeight = 1.2f;
  // Letters that the font doesn't have look like a box.
  const Glyph& Find(char32_t letter) const;
  static constexpr char32_t DotBelow = 0x323;  // all other accents stand above their letter
  // Returns how far an accent is moved from the end of the letter before it. A share of the font size.
  Vec2 PlaceAccent(char32_t accent, char32_t letter) const;
  bool Has(char32_t letter) const { return _glyphs.contains(letter); }
  // Adds the letters that only the other font has.
  void Borrow(const Font& other) { _glyphs.insert(other._glyphs.begin(), other._glyphs.end()); }

  static Font Parse(const std::string& text, const std::string& file);

private:
  std::unordered_map<char32_t, Glyph> _glyphs;
  Glyph _missing;
};

// The content's fonts and pictures. They are drawn in the size in which they are shown, and kept in textures.
class Pictures {
public:
  Pictures(IContent& content, ICanvasBackend& backend);
  ~Pictures();

  // Returns the content's first font if there is none with this name.
  const Font& FindFont(const std::string& name);
  // Returns null if there is no such picture, and logs this once.
  const Picture* Find(const std::string& name);
  std::vector<std::string> Names() const;

  // Adds a texture under the name of a picture, for example the portrait of a character. A name such as
  // "maps/Arena3Scene.png" means that file in the content.
  void AddTexture(const std::string& name, TextureId texture, Vec2 size);
  struct Texture {
    TextureId Id = 0;
    Vec2 Size;
  };
  const Texture* FindTexture(const std::string& name);
  // Reads the file of a picture that is shown soon, on another thread. Its texture is made in a later frame.
  void Prepare(const std::string& name);

  // Draws it `grow` pixels larger on all sides, for outlines.
  const AtlasPart& DrawGlyph(const Font& font, char32_t letter, int pixelSize, float grow);
  // Draws it with a longer side of about `size` pixels. A silhouette is white.
  const AtlasPart& DrawPicture(const std::string& name, const Picture& picture, float size, float grow,
                               bool isSilhouette);
  // A white area, to draw plain colours.
  const AtlasPart& White() const { return _white; }

  // Removes drawn parts if there are too many, and makes the texture of a prepared picture. Must not be
  // called while a draw list uses the parts.
  void Tidy();

private:
  struct Page {
    TextureId Texture;
    int Row = 0, RowHeight = 0, Column = 0;
  };
  void AddPage();
  // Returns the file of a picture that isn't drawn from outlines.
  std::optional<std::string> FileOf(const std::string& name) const;
  Texture LoadTexture(const std::string& name, const std::string& file);
  AtlasPart Place(int width, int height, const std::vector<uint8_t>& pixels);
  void StartOver();

  IContent& _content;
  ICanvasBackend& _backend;
  std::map<std::string, std::unique_ptr<Font>> _fonts;
  std::map<std::string, Picture> _pictures;
  std::map<std::string, Texture> _textures;
  std::map<std::string, std::future<Pixels>> _prepared;
  std::vector<TextureId> _loaded;  // the textures that it must free
  std::map<std::string, bool> _missing;
  std::vector<Page> _pages;
  size_t _page = 0;  // the page that is being filled
  std::unordered_map<uint64_t, AtlasPart> _glyphs;
  std::map<std::pair<const Picture*, uint64_t>, AtlasPart> _drawn;
  AtlasPart _white;
};

}  // namespace Skelder
