#include "engine/canvas/Pictures.h"

#include <algorithm>
#include <numbers>
#include <sstream>
#include <stdexcept>

#include "engine/Log.h"

namespace Skelder {

namespace {
constexpr int PageSize = 1024;
constexpr size_t MostPages = 8;
constexpr int LargestDrawn = 720;

std::vector<uint8_t> ToPixels(const Mask& mask) {
  std::vector<uint8_t> pixels(mask.Cover.size() * 4, 255);
  for (size_t i = 0; i < mask.Cover.size(); i++)
    pixels[i * 4 + 3] = static_cast<uint8_t>(mask.Cover[i] * 255 + 0.5f);
  return pixels;
}

Outline CircleOutline(Vec2 center, float radius) {
  Outline outline;
  constexpr int Points = 48;
  for (int i = 0; i < Points; i++) {
    float angle = static_cast<float>(i) * 2 * Pi / Points;
    Vec2 p = center + Vec2{std::cos(angle), std::sin(angle)} * radius;
    i ? outline.LineTo(p) : outline.MoveTo(p);
  }
  return outline;
}

Outline BoxOutline(float x, float y, float width, float height, float radius) {
  radius = std::min({radius, width / 2, height / 2});
  Outline outline;
  constexpr int Points = 12;
  const Vec2 centers[] = {{x + width - radius, y + radius},
                          {x + width - radius, y + height - radius},
                          {x + radius, y + height - radius},
                          {x + radius, y + radius}};
  for (int corner = 0; corner < 4; corner++) {
    for (int i = 0; i <= Points; i++) {
      float angle = (static_cast<float>(corner - 1) + static_cast<float>(i) / Points) * Pi / 2;
      Vec2 p = centers[corner] + Vec2{std::cos(angle), std::sin(angle)} * radius;
      corner || i ? outline.LineTo(p) : outline.MoveTo(p);
    }
  }
  return outline;
}

Outline PolygonOutline(const std::vector<float>& numbers) {
  Outline outline;
  for (size_t i = 0; i + 1 < numbers.size(); i += 2) {
    Vec2 p{numbers[i], numbers[i + 1]};
    i ? outline.LineTo(p) : outline.MoveTo(p);
  }
  return outline;
}

// A band along the line, round at its ends and corners.
void Stroke(Mask& mask, const std::vector<Outline::Line>& lines, float width, bool closed) {
  std::vector<Outline::Line> parts;
  float radius = width / 2;
  for (const Outline::Line& line : lines) {
    size_t count = line.size() - (closed ? 0 : 1);
    for (size_t i = 0; i < count; i++) {
      Vec2 from = line[i], to = line[(i + 1) % line.size()];
      Vec2 along = (to - from).Normalized() * radius;
      if (along == Vec2{}) along = {radius, 0};
      Outline::Line capsule;
      constexpr int Points = 10;
      for (int end = 0; end < 2; end++) {
        for (int k = 0; k <= Points; k++) {
          float angle = (static_cast<float>(k) / Points + (end ? 0.5f : -0.5f)) * Pi;
          Vec2 turned{along.x * std::cos(angle) - along.y * std::sin(angle),
                      along.x * std::sin(angle) + along.y * std::cos(angle)};
          capsule.push_back((end ? from : to) + turned);
        }
      }
      parts.push_back(std::move(capsule));
    }
  }
  Mask band(mask.Width, mask.Height);
  band.Fill(parts);
  for (size_t i = 0; i < mask.Cover.size(); i++) mask.Cover[i] = std::max(mask.Cover[i], band.Cover[i]);
}

Mask DrawLayer(const PictureLayer& layer, Vec2 origin, float scale, int width, int height) {
  Outline outline;
  if (!layer.Path.empty()) outline.Add(Outline::Parse(layer.Path));
  if (!layer.Polygon.empty()) outline.Add(PolygonOutline(layer.Polygon));
  if (layer.Circle.size() >= 3)
    outline.Add(CircleOutline({layer.Circle[0], layer.Circle[1]}, layer.Circle[2]));
  if (layer.Box.size() >= 4)
    outline.Add(BoxOutline(layer.Box[0], layer.Box[1], layer.Box[2], layer.Box[3],
                           layer.Box.size() > 4 ? layer.Box[4] : 0));
  auto lines = outline.Flatten(origin, {scale, 0}, {0, scale});
  Mask mask(width, height);
  if (layer.Width > 0) {
    if (!lines.empty()) Stroke(mask, lines, layer.Width * scale, true);
  } else if (!lines.empty()) {
    mask.Fill(lines);
    if (layer.Round > 0) Stroke(mask, lines, layer.Round * 2 * scale, true);
  }
  if (!layer.Line.empty())
    Stroke(mask, PolygonOutline(layer.Line).Flatten(origin, {scale, 0}, {0, scale}),
           std::max(layer.Width, 1.f) * scale, false);
  return mask;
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

// Lines: "Metrics <units> <ascent> <descent>", then "<code in hex> <advance> <path>" for each letter.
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
      std::string path;
      std::getline(words, path);
      glyph.Shape = Outline::Parse(path);
      font._glyphs[static_cast<char32_t>(std::stoul(code, nullptr, 16))] = std::move(glyph);
    } catch (const std::exception& error) {
      throw ContentError(file + ": line " + std::to_string(number) + ": " + error.what());
    }
  }
  font._missing.Advance = 0.6f;
  std::ostringstream box;
  box << "M" << 0.08f * units << " 0L" << 0.52f * units << " 0L" << 0.52f * units << " " << 0.66f * units
      << "L" << 0.08f * units << " " << 0.66f * units << "ZM" << 0.14f * units << " " << 0.06f * units << "L"
      << 0.14f * units << " " << 0.6f * units << "L" << 0.46f * units << " " << 0.6f * units << "L"
      << 0.46f * units << " " << 0.06f * units << "Z";
  font._missing.Shape = Outline::Parse(box.str());
  font.UnitsPerSize = units;
  return font;
}

// Pictures

Pictures::Pictures(IContent& content, ICanvasBackend& backend) : _content(content), _backend(backend) {
  for (const std::string& file : content.List("pictures")) {
    std::string path = "pictures/" + file;
    auto text = content.Read(path);
    if (!text) continue;
    for (auto& [name, picture] : LoadJson<std::map<std::string, Picture>>(*text, path))
      _pictures[name] = std::move(picture);
  }
  for (const std::string& file : content.List("fonts")) {
    if (!file.ends_with(".outlines")) continue;
    auto text = content.Read("fonts/" + file);
    auto font = std::make_unique<Font>(Font::Parse(*text, "fonts/" + file));
    font->Name = file.substr(0, file.size() - std::string(".outlines").size());
    font->Id = static_cast<int>(_fonts.size());
    _fonts[font->Name] = std::move(font);
  }
  if (_fonts.empty()) {
    auto font = std::make_unique<Font>(Font::Parse("", ""));
    _fonts["None"] = std::move(font);
  }
  StartOver();
}

Pictures::~Pictures() {
  for (const Page& page : _pages) _backend.DropTexture(page.Texture);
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

const Pictures::Texture* Pictures::FindTexture(const std::string& name) const {
  auto found = _textures.find(name);
  return found == _textures.end() ? nullptr : &found->second;
}

void Pictures::StartOver() {
  for (const Page& page : _pages) _backend.DropTexture(page.Texture);
  _pages.clear();
  _glyphs.clear();
  _drawn.clear();
  constexpr int Side = 4;
  _white = Place(Side, Side, std::vector<uint8_t>(Side * Side * 4, 255));
  Vec2 middle = Lerp(_white.TextureFrom, _white.TextureTo, 0.5f);
  _white.TextureFrom = _white.TextureTo = middle;
}

void Pictures::Tidy() {
  if (_pages.size() > MostPages) StartOver();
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
  if (_pages.empty() || !fits(_pages.back())) {
    std::vector<uint8_t> empty(static_cast<size_t>(PageSize) * PageSize * 4, 0);
    _pages.push_back({_backend.MakeTexture(PageSize, PageSize, empty.data())});
  }
  Page& page = _pages.back();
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

  float scale = static_cast<float>(pixelSize) / font.UnitsPerSize;
  auto lines = font.Find(letter).Shape.Flatten({}, {scale, 0}, {0, -scale});
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const auto& line : lines)
    for (Vec2 p : line) {
      low = {std::min(low.x, p.x), std::min(low.y, p.y)};
      high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
  if (lines.empty()) return entry->second;  // a blank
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

const AtlasPart& Pictures::DrawPicture(const std::string& name, const Picture& picture, int pixels,
                                       float grow, bool isSilhouette) {
  pixels = std::clamp(pixels, 1, LargestDrawn);
  std::pair<const Picture*, uint64_t> key{&picture, VariantKey(pixels, grow, isSilhouette)};
  auto found = _drawn.find(key);
  if (found != _drawn.end()) return found->second;

  float scale = static_cast<float>(pixels) / std::max({picture.Size.x, picture.Size.y, 1.f});
  float margin = std::ceil(grow) + 1;
  int width = static_cast<int>(std::ceil(picture.Size.x * scale + 2 * margin));
  int height = static_cast<int>(std::ceil(picture.Size.y * scale + 2 * margin));
  // Colours are mixed multiplied by their alpha, and kept without: red, green, blue, alpha of each pixel.
  std::vector<float> mixed(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  for (const PictureLayer& layer : picture.Layers) {
    Mask mask(0, 0);
    try {
      mask = DrawLayer(layer, {margin, margin}, scale, width, height);
    } catch (const std::exception& error) {
      LogError("pictures: " + name + ": " + error.what());
      continue;
    }
    Color bottom = layer.Bottom.value_or(layer.Color);
    for (size_t i = 0; i < mask.Cover.size(); i++) {
      if (mask.Cover[i] <= 0) continue;
      float* pixel = &mixed[i * 4];
      float y = (static_cast<float>(i / static_cast<size_t>(width)) - margin) / (picture.Size.y * scale);
      Color color = isSilhouette ? Color{1, 1, 1, Lerp(layer.Color, bottom, Clamp01(y)).a}
                                 : Lerp(layer.Color, bottom, Clamp01(y));
      float alpha = layer.Cut ? mask.Cover[i] : mask.Cover[i] * color.a;
      for (int c = 0; c < 4; c++) pixel[c] *= 1 - alpha;
      if (layer.Cut) continue;
      pixel[0] += color.r * alpha;
      pixel[1] += color.g * alpha;
      pixel[2] += color.b * alpha;
      pixel[3] += alpha;
    }
  }
  if (grow > 0) {
    Mask alpha(width, height);
    for (size_t i = 0; i < alpha.Cover.size(); i++) alpha.Cover[i] = mixed[i * 4 + 3];
    alpha.Grow(grow);
    for (size_t i = 0; i < alpha.Cover.size(); i++)
      mixed[i * 4] = mixed[i * 4 + 1] = mixed[i * 4 + 2] = mixed[i * 4 + 3] = alpha.Cover[i];
  }
  std::vector<uint8_t> colors(mixed.size());
  auto toByte = [](float value) { return static_cast<uint8_t>(Clamp01(value) * 255 + 0.5f); };
  for (size_t i = 0; i < mixed.size(); i += 4) {
    float alpha = mixed[i + 3];
    const float* from = &mixed[i];
    // Clear pixels take their neighbour's colour, or edges would fade into black.
    if (alpha <= 0.004f) {
      for (size_t step : {size_t{4}, static_cast<size_t>(width) * 4}) {
        if (i >= step && mixed[i - step + 3] > 0.004f) from = &mixed[i - step];
        if (i + step < mixed.size() && mixed[i + step + 3] > 0.004f) from = &mixed[i + step];
      }
    }
    float divisor = std::max(from[3], 0.004f);
    for (size_t c = 0; c < 3; c++) colors[i + c] = toByte(from[c] / divisor);
    colors[i + 3] = toByte(alpha);
  }
  AtlasPart part = Place(width, height, colors);
  part.Offset = {-margin, -margin};
  part.Inset = {margin, margin};
  return _drawn[key] = part;
}

}  // namespace Skelder
