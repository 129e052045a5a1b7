#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Template.h"
#include "engine/drawing/Picture.h"
#include "engine/view/CanvasBackend.h"

namespace Skelder {

// Where in a texture a drawn glyph or picture lies, and where it belongs around its origin. Pixels, y down.
struct AtlasPart {
  TextureId Texture = 0;
  Vec2 TextureFrom, TextureTo;  // shares of the texture, from its top left
  Vec2 Offset, Size;            // of the whole part
  Vec2 Inset;                   // by how much it is larger than what was asked for, on each side
};

// A typeface: "fonts/<name>.outlines" in the content.
class Font {
public:
  struct Glyph {
    float Advance = 0;
    Outline Shape;
  };

  std::string Name;
  int Id = 0;
  // Parts of the font size
  float Ascent = 0.8f, Descent = 0.2f, LineHeight = 1.2f;
  float UnitsPerSize = 1000;  // of the outlines
  // Those it lacks look like its box.
  const Glyph& Find(char32_t letter) const;
  bool Has(char32_t letter) const { return _glyphs.contains(letter); }

  static Font Parse(const std::string& text, const std::string& file);

private:
  std::unordered_map<char32_t, Glyph> _glyphs;
  Glyph _missing;
};

// Fonts and pictures of the content, drawn at the size in which they are shown and kept in textures.
class Pictures {
public:
  Pictures(IContent& content, ICanvasBackend& backend);
  ~Pictures();

  // The first font of the content when there is none of that name.
  const Font& FindFont(const std::string& name);
  // Null when there is no such picture; says so once.
  const Picture* Find(const std::string& name);
  std::vector<std::string> Names() const;

  // A texture under the name of a picture, for what is drawn elsewhere (a character's portrait). A name like
  // "maps/Arena3Scene.png" is that file of the content.
  void AddTexture(const std::string& name, TextureId texture, Vec2 size);
  struct Texture {
    TextureId Id = 0;
    Vec2 Size;
  };
  const Texture* FindTexture(const std::string& name);

  // `grow` pixels larger on all sides, for outlines.
  const AtlasPart& DrawGlyph(const Font& font, char32_t letter, int pixelSize, float grow);
  // About as large as `size` pixels, the longer side counting. A silhouette is white.
  const AtlasPart& DrawPicture(const std::string& name, const Picture& picture, float size, float grow,
                               bool isSilhouette);
  // A white place for plain colours
  const AtlasPart& White() const { return _white; }

  // Forgets drawn parts when there are too many. Not while a draw list still names them.
  void Tidy();

private:
  struct Page {
    TextureId Texture;
    int Row = 0, RowHeight = 0, Column = 0;
  };
  Texture LoadTexture(const std::string& file);
  AtlasPart Place(int width, int height, const std::vector<uint8_t>& pixels);
  void StartOver();

  IContent& _content;
  ICanvasBackend& _backend;
  std::map<std::string, std::unique_ptr<Font>> _fonts;
  std::map<std::string, Picture> _pictures;
  std::map<std::string, Texture> _textures;
  std::vector<TextureId> _loaded;  // those of them that are its own
  std::map<std::string, bool> _missing;
  std::vector<Page> _pages;
  std::unordered_map<uint64_t, AtlasPart> _glyphs;
  std::map<std::pair<const Picture*, uint64_t>, AtlasPart> _drawn;
  AtlasPart _white;
};

}  // namespace Skelder
