#pragma once

#include "engine/ui/fonts.h"
#include "engine/ui/markup.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// From a text to lines of letters. Nothing here needs a display.
namespace engine {

struct TextLook {
  MarkUp markUp = MarkUp::Bracket;
  LetterCase letterCase = LetterCase::AsWritten;
  bool bold = false, emoji = false;
  int family = 0;   // of Module<Fonts>()
  float size = 22;  // what sizes in the text's mark-up compare with
  friend bool operator==(const TextLook&, const TextLook&) = default;
};

// A text with its mark-up as letters in one row. It serves every width and size.
struct TextRow {
  TextLook look;
  std::vector<Letter> letters;
  std::vector<TextStyle> styles;  // of the letters, by number
  std::vector<std::string> links;
};
TextRow LayOut(std::string_view text, const TextLook& look);

struct TextLine {
  std::uint32_t first = 0, count = 0;  // of the row's letters
  float width = 0;                     // without the blanks at its end
  float height = 0;
};

enum class Overflow : std::uint8_t {
  Shrink,    // smaller letters until it fits, so that no language breaks a screen
  Clamp,     // what doesn't fit is left out
  Grow,      // the widget becomes as large as the text
  GrowDown,  // the widget keeps its width and becomes as high as the text
};

struct TextRoom {
  Vec2 size{};  // 0: no limit
  Vec2 spacing{};
  int maxLines = 0;  // 0: as many as fit
  Overflow overflow = Overflow::Shrink;
  friend bool operator==(const TextRoom&, const TextRoom&) = default;
};

struct TextLines {
  std::vector<TextLine> lines;
  float letters = 0;         // their size
  Vec2 size;                 // of all of it
  std::vector<Letter> more;  // what follows the last line if text was cut: "…"
};
// Lines for a text whose letters should be so large.
TextLines BreakLines(const TextRow& row, float letters, const TextRoom& room);

inline constexpr float kLetterMiddle = 0.36f;  // above a letter's foot, against its size

struct TextPlace {
  Rect area;
  Vec2 align;  // the text's place in the area: 0 is left or bottom, 1 right or top
  Vec2 spacing;
  bool justified = false;  // wrapped lines are stretched to the area's width
  friend bool operator==(const TextPlace&, const TextPlace&) = default;
};
// The bottom left corner of each letter, then the end of the text.
std::vector<Vec2> PlaceLetters(const TextRow& row, const TextLines& lines, const TextPlace& place);

}  // namespace engine
