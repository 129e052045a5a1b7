#pragma once

#include "engine/canvas/Graphics.h"

namespace Skelder {

class Font;
class Pictures;

enum class TextAlign { Left, Center, Right };
constexpr auto EnumTable(TextAlign) {
  return EnumNames<TextAlign>(
      {{"Left", TextAlign::Left}, {"Center", TextAlign::Center}, {"Right", TextAlign::Right}});
}
enum class TextPlace { Top, Middle, Bottom };
constexpr auto EnumTable(TextPlace) {
  return EnumNames<TextPlace>(
      {{"Top", TextPlace::Top}, {"Middle", TextPlace::Middle}, {"Bottom", TextPlace::Bottom}});
}

// Whether a letter of a UTF-8 text begins at this byte, or the text ends there.
bool IsLetterStart(std::string_view text, size_t byte);

// Names and messages that others have written, for a text that reads tags: nothing in them acts as one.
std::string PlainText(std::string_view text);

// A label. With Markup it reads <color=#rrggbb>, <size=40> and their ends; without, it shows what it is
// given.
class Text final : public Graphic {
public:
  std::string Value;
  std::string Font;  // "" is the content's first
  float Size = 40;
  TextAlign Align = TextAlign::Center;
  TextPlace Place = TextPlace::Middle;
  bool Markup = false;
  bool Wrap = false;
  // Makes the letters smaller until all of it fits, down to this size; 0 never does.
  float SmallestSize = 0;
  float LineSpacing = 1;

  Text() { TakesTouches = false; }

  void Paint(Painter& painter, const Area& area) override;
  void PaintShape(Painter& painter, const Area& area, Skelder::Color color, float grow,
                  float softness) override;
  // On one line unless it wraps or has line breaks.
  Vec2 PreferredSize(float room) const override;

  // Where the letter at a byte of Value begins, from the left of the element's rectangle; for carets.
  float LetterPosition(size_t byte) const;
  size_t LetterAt(float position) const;

  static constexpr auto Fields = FieldList(
      Field("Text", &Text::Value), Field("Font", &Text::Font), Field("Size", &Text::Size),
      Field("Color", &Text::Color), Field("Align", &Text::Align), Field("Place", &Text::Place),
      Field("Markup", &Text::Markup), Field("Wrap", &Text::Wrap), Field("SmallestSize", &Text::SmallestSize),
      Field("LineSpacing", &Text::LineSpacing), Field("TakesTouches", &Text::TakesTouches));

private:
  struct Letter {
    char32_t Code;
    float X, Size;  // from the left of its line
    std::optional<Skelder::Color> Color;
    uint32_t Byte;
  };
  struct Line {
    size_t From, To;  // letters
    float Width, Height, Ascent;
  };
  struct Layout {
    std::vector<Letter> Letters;
    std::vector<Line> Lines;
    Vec2 Size;
    float LetterSize = 0;
    bool BreaksWords = false;  // one was too long for a line
  };
  const Layout& LayOut(Vec2 space) const;
  Layout LayOutAt(const Skelder::Font& font, float size, float width) const;
  template <class F>
  void EachLetter(const Area& area, F&& call) const;

  // The layout below was made for these values.
  struct Made {
    std::string Value, Font;
    float Size = 0, SmallestSize = 0, LineSpacing = 0;
    bool Markup = false, Wrap = false;
    Vec2 Space;
    const Pictures* From = nullptr;
    bool operator==(const Made&) const = default;
  };
  mutable Made _made;
  mutable Layout _layout;
};

}  // namespace Skelder
