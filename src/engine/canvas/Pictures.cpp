#include "engine/canvas/Pictures.h"

#include <algorithm>
#include <chrono>
#include <limits>
#include <numbers>
#include <sstream>
#include <stdexcept>

#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/drawing/Png.h"

namespace Skelder {

namespace {
constexpr int PageSize = 1024;
constexpr size_t MostPages = 8;
constexpr int LargestDrawn = 720;

// Returns how many pixels the longer side needs at most. If all edges are soft, more than a few pixels for
// each of them would look the same, but take long to draw.
int MostPixels(const Picture& picture) {
  constexpr float pixelsForEdge = 8;
  float sharpest = std::numeric_limits<float>::max();
  for (const PictureLayer& layer : picture.Layers) {
    if (layer.Soft <= 0) return LargestDrawn;
    sharpest = std::min(sharpest, layer.Soft);
  }
  return std::min(LargestDrawn, RoundUp(std::max(picture.Size.x, picture.Size.y) * pixelsForEdge / sharpest));
}

std::vector<uint8_t> ToPixels(const Mask& mask) {
  std::vector<uint8_t> pixels(mask.Cover.size() * 4, 255);
  for (size_t i = 0; i < mask.Cover.size(); i++)
    pixels[i * 4 + 3] = static_cast<uint8_t>(mask.Cover[i] * 255 + 0.5f);
  return pixels;
}

const uint8_t* EmptyPage() {
  static const std::vector<uint8_t> pixels(static_cast<size_t>(PageSize) * PageSize * 4, 0);
  return pixels.data();
}

uint64_t VariantKey(int pixels, float grow, uint64_t more) {
  return static_cast<uint64_t>(pixels) | static_cast<uint64_t>(grow * 4 + 0.5f) << 12 | more << 24;
}
}  // namespace

// Fonts

const Font::Glyph& Font::Find(char32_t letter) const {
  auto found = _glyphs.find(letter);
  return found == _glyphs.end() ? _missing : found->second;
}

// The outlines of accents have their middle at 0, and the height that fits an x.
Vec2 Font::PlaceAccent(char32_t accent, char32_t letter) const {
  const auto top = [this](char32_t of) {
    const Glyph& glyph = Find(of);
    float highest = 0;
    for (const auto& line : glyph.Shape.Flatten({}, {1, 0}, {0, 1}))
      for (Vec2 p : line) highest = std::max(highest, p.y / glyph.UnitsPerSize);
    return highest;
  };
  return {-Find(letter).Advance / 2, accent == DotBelow ? 0 : std::max(0.f, top(letter) - top('x'))};
}

// The file has a line "Metrics <units> <ascent> <descent>", and a line "<code in hex> <advance> <path>" for
// each letter.
Font Font::Parse(const std::string& text, const std::string& file) {
  Font font;
  std::istringstream lines(text);
  float units = 1000;
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    number++;
    if (line.empty() || line[0] == '#') continue;
    try {
      std::istringstream words(line);
      std::string code;
      words >> code;
      if (code == "Metrics") {
        float ascent = 0, descent = 0;
        if (!(words >> units >> ascent >> descent) || units <= 0)
          throw std::invalid_argument("expected units, ascent and descent");
        font.Ascent = ascent / units;
        font.Descent = descent / units;
        font.LineHeight = font.Ascent + font.Descent;
        continue;
      }
      Glyph glyph;
      if (!(words >> glyph.Advance)) throw std::invalid_argument("expected a code and an advance");
      glyph.Advance /= units;
      glyph.UnitsPerSize = units;
      std::string path;
      std::getline(words, path);
      glyph.Shape = Outline::Parse(path);
      font._glyphs[static_cast<char32_t>(std::stoul(code, nullptr, 16))] = std::move(glyph);
    } catch (const std::exception& error) {
      throw ContentError(file + ": line " + std::to_string(number) + ": " + error.what());
    }
  }
  // Stores write prices as the player's country does. Arabic, Persian, Hindi and Bengali digits are shown as
  // Latin ones, like the texts around them.
  const auto showAs = [&font](char32_t latin, char32_t letter) {
    if (font.Has(latin)) font._glyphs.try_emplace(letter, font.Find(latin));
  };
  for (char32_t zero : {U'\u0660', U'\u06F0', U'\u0966', U'\u09E6'})
    for (char32_t digit = 0; digit < 10; digit++) showAs('0' + digit, zero + digit);
  showAs(',', U'\u066B');
  showAs('.', U'\u066C');
  showAs(U'¥', U'￥');
  font._missing.Advance = 0.6f;
  font._missing.UnitsPerSize = units;
  std::ostringstream box;
  box << "M" << 0.08f * units << " 0L" << 0.52f * units << " 0L" << 0.52f * units << " " << 0.66f * units
      << "L" << 0.08f * units << " " << 0.66f * units << "ZM" << 0.14f * units << " " << 0.06f * units << "L"
      << 0.14f * units << " " << 0.6f * units << "L" << 0.46f * units << " " << 0.6f * units << "L"
      << 0.46f * units << " " << 0.06f * units << "Z";
  font._missing.Shape = Outline::Parse(box.str());
  return font;
}

// Pictures

Pictures::Pictures(IContent& content, ICanvasBackend& backend)
    : _content(content), _backend(backend), _pictures(LoadPictures(content)) {
  for (const std::string& file : content.List("fonts")) {
    if (!file.ends_with(".outlines")) continue;
    auto text = content.Read("fonts/" + file);
    auto font = std::make_unique<Font>(Font::Parse(*text, "fonts/" + file));
    font->Name = file.substr(0, file.size() - std::string(".outlines").size());
    font->Id = static_cast<int>(_fonts.size());
    _fonts[font->Name] = std::move(font);
  }
  // A player's name can have letters that only one font has.
  for (auto& [name, font] : _fonts)
    for (const auto& [otherName, other] : _fonts) font->Borrow(*other);
  if (_fonts.empty()) {
    auto font = std::make_unique<Font>(Font::Parse("", ""));
    _fonts["None"] = std::move(font);
  }
  // Make all pages while the game starts: without a graphics card, each takes half a frame.
  while (_pages.size() < MostPages) AddPage();
  StartOver();
}

Pictures::~Pictures() {
  for (const Page& page : _pages) _backend.DropTexture(page.Texture);
  for (TextureId texture : _loaded) _backend.DropTexture(texture);
}

const Font& Pictures::FindFont(const std::string& name) {
  auto found = _fonts.find(name);
  if (found != _fonts.end()) return *found->second;
  if (!name.empty() && !std::exchange(_missing["fonts/" + name], true))
    LogWarning("fonts/" + name + ".outlines: there is no such font; using " + _fonts.begin()->first);
  return *_fonts.begin()->second;
}

const Picture* Pictures::Find(const std::string& name) {
  auto found = _pictures.find(name);
  if (found != _pictures.end()) return &found->second;
  if (!std::exchange(_missing[name], true))
    LogWarning("pictures: there is none named \"" + name + "\"; its place stays empty");
  return nullptr;
}

std::vector<std::string> Pictures::Names() const {
  std::vector<std::string> names;
  for (const auto& [name, picture] : _pictures) names.push_back(name);
  return names;
}

void Pictures::AddTexture(const std::string& name, TextureId texture, Vec2 size) {
  _textures[name] = {texture, size};
}

std::optional<std::string> Pictures::FileOf(const std::string& name) const {
  const auto picture = _pictures.find(name);
  const std::string& file = picture == _pictures.end() ? name : picture->second.File;
  return file.ends_with(".png") ? std::optional(file) : std::nullopt;
}

const Pictures::Texture* Pictures::FindTexture(const std::string& name) {
  auto found = _textures.find(name);
  if (found != _textures.end()) return &found->second;
  const auto file = FileOf(name);
  return file ? &(_textures[name] = LoadTexture(name, *file)) : nullptr;
}

void Pictures::Prepare(const std::string& name) {
  if (_textures.contains(name) || _prepared.contains(name)) return;
  const auto file = FileOf(name);
  auto bytes = file ? _content.Read(*file) : std::nullopt;
  if (!bytes) return;  // FindTexture warns about it
  _prepared[name] = std::async(std::launch::async, [bytes = std::move(*bytes)] { return ReadPng(bytes); });
}

Pictures::Texture Pictures::LoadTexture(const std::string& name, const std::string& file) {
  try {
    auto prepared = _prepared.extract(name);
    const Pixels pixels = prepared ? prepared.mapped().get() : ReadPng(_content.Need(file));
    _loaded.push_back(_backend.MakeTexture(pixels.Width, pixels.Height, pixels.Bytes.data()));
    return {_loaded.back(), {static_cast<float>(pixels.Width), static_cast<float>(pixels.Height)}};
  } catch (const std::exception& error) {
    LogWarning(file + ": " + error.what() + "; its place stays empty");
    return {};
  }
}

void Pictures::AddPage() {
  _pages.push_back({_backend.MakeTexture(PageSize, PageSize, EmptyPage())});
}

void Pictures::StartOver() {
  _glyphs.clear();
  _drawn.clear();
  _page = 0;
  for (Page& page : _pages) {
    const bool isUsed = page.Row + page.Column > 0;
    if (isUsed) _backend.ChangeTexture(page.Texture, 0, 0, PageSize, PageSize, EmptyPage());
    page = {page.Texture};
  }
  constexpr int Side = 4;
  _white = Place(Side, Side, std::vector<uint8_t>(Side * Side * 4, 255));
  Vec2 middle = Lerp(_white.TextureFrom, _white.TextureTo, 0.5f);
  _white.TextureFrom = _white.TextureTo = middle;
}

void Pictures::Tidy() {
  if (_page >= MostPages) StartOver();
  const auto isRead = [](const auto& entry) {
    return entry.second.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
  };
  const auto prepared = std::ranges::find_if(_prepared, isRead);
  if (prepared != _prepared.end()) FindTexture(std::string(prepared->first));  // one in a frame
}

AtlasPart Pictures::Place(int width, int height, const std::vector<uint8_t>& pixels) {
  constexpr int Gap = 1;
  auto fits = [&](Page& page) {
    if (page.Column + width + Gap > PageSize) {
      page.Row += page.RowHeight;
      page.Column = page.RowHeight = 0;
    }
    return page.Row + height + Gap <= PageSize;
  };
  if (!fits(_pages[_page]) && ++_page == _pages.size()) AddPage();
  Page& page = _pages[_page];
  _backend.ChangeTexture(page.Texture, page.Column, page.Row, width, height, pixels.data());
  AtlasPart part;
  part.Texture = page.Texture;
  part.TextureFrom = Vec2{static_cast<float>(page.Column), static_cast<float>(page.Row)} / PageSize;
  part.Size = {static_cast<float>(width), static_cast<float>(height)};
  part.TextureTo = part.TextureFrom + part.Size / PageSize;
  page.Column += width + Gap;
  page.RowHeight = std::max(page.RowHeight, height + Gap);
  return part;
}

const AtlasPart& Pictures::DrawGlyph(const Font& font, char32_t letter, int pixelSize, float grow) {
  uint64_t key =
      VariantKey(pixelSize, grow, static_cast<uint64_t>(letter) << 4 | static_cast<uint64_t>(font.Id));
  auto [entry, isNew] = _glyphs.try_emplace(key);
  if (!isNew) return entry->second;

  const Font::Glyph& glyph = font.Find(letter);
  float scale = static_cast<float>(pixelSize) / glyph.UnitsPerSize;
  auto lines = glyph.Shape.Flatten({}, {scale, 0}, {0, -scale});
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const auto& line : lines)
    for (Vec2 p : line) {
      low = Min(low, p);
      high = Max(high, p);
    }
  if (lines.empty()) return entry->second;  // a space
  float margin = std::ceil(grow) + 1;
  low = {std::floor(low.x) - margin, std::floor(low.y) - margin};
  high = {std::ceil(high.x) + margin, std::ceil(high.y) + margin};
  for (auto& line : lines)
    for (Vec2& p : line) p -= low;
  Mask mask(static_cast<int>(high.x - low.x), static_cast<int>(high.y - low.y));
  mask.Fill(lines);
  mask.Grow(grow);
  AtlasPart part = Place(mask.Width, mask.Height, ToPixels(mask));
  part.Offset = low;
  return _glyphs[key] = part;
}

const AtlasPart& Pictures::DrawPicture(const std::string& name, const Picture& picture, float size,
                                       float grow, bool isSilhouette) {
  // Larger sizes are rounded, so that a growing picture isn't drawn anew for each pixel.
  int pixels = static_cast<int>(size <= 96 ? size + 0.5f : std::round(size / 16) * 16);
  pixels = std::clamp(pixels, 1, MostPixels(picture));
  std::pair<const Picture*, uint64_t> key{&picture, VariantKey(pixels, grow, isSilhouette)};
  auto found = _drawn.find(key);
  if (found != _drawn.end()) return found->second;

  float scale = static_cast<float>(pixels) / std::max({picture.Size.x, picture.Size.y, 1.f});
  int margin = static_cast<int>(std::ceil(grow)) + 1;
  Pixels drawn;
  try {
    drawn = Skelder::DrawPicture(picture, {scale, margin, grow, isSilhouette});
  } catch (const std::invalid_argument& error) {
    LogError("pictures: " + name + ": " + error.what());
    drawn = {1, 1, {0, 0, 0, 0}};
  }
  AtlasPart part = Place(drawn.Width, drawn.Height, drawn.Bytes);
  part.Offset = {static_cast<float>(-margin), static_cast<float>(-margin)};
  part.Inset = -part.Offset;
  return _drawn[key] = part;
}

}  // namespace Skelder
