/*
 * Turns a label's text into a picture in three cached steps: Row shapes the letters, Placed breaks
 * them into lines and gives each a position, and Fill builds and draws the picture. Each step
 * compares its inputs with those stored in Print and, when it runs again, makes the next one
 * stale. The cache is mutable, so const queries can fill it. Queries about size and points settle
 * pending arrangements first, since these may change the widget's size.
 */
#include "engine/ui/label.h"

#include "engine/engine.h"
#include "engine/ui/arrange.h"
#include "engine/ui/painter.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace engine {

// Caches the steps from text to picture. Each step is repeated only when its input has changed.
struct Label::Print {
  std::string text;
  std::optional<TextRow> row;

  TextRoom room;
  TextPlace place;
  // Row sets this to -1, which matches no usable font size, to make Placed work out the lines
  // again.
  float letters = -1;
  TextLines lines;
  // One for each letter and one more for the end of the text, which CaretAt and PlaceAt rely on.
  std::vector<Vec2> feet;

  TextInk ink;
  float pixels = 0;
  int revealed = kAll;
  std::optional<TextPicture> picture;
};

// Hides letters that aren't revealed yet. Letters that are joined to the last one are included.
static TextLines Revealed(const TextRow& row, TextLines lines, std::size_t count) {
  while (count < row.letters.size() && row.letters[count].joined) ++count;
  // The count applies to the whole text and is cut down to each line: for a line of 5 letters from
  // 10 on, 12 leaves 2, 8 leaves none and 20 leaves all 5. The lines are a copy, so the cached
  // ones stay complete.
  for (TextLine& line : lines.lines)
    line.count = std::uint32_t(std::clamp<std::size_t>(count, line.first, line.first + line.count) - line.first);
  if (count < row.letters.size()) lines.more.clear();
  return lines;
}

// Defined here because destroying the cache needs the complete type Print, which the header only
// declares.
Label::Label() = default;
Label::~Label() = default;

void Label::SetText(std::string text) {
  // Without a zero byte, find gives the largest possible number, and the minimum keeps the whole
  // text.
  text.resize(std::min(text.find('\0'), text.size()));
  if (text == text_) return;
  text_ = std::move(text);
  const bool wide = overflow == Overflow::Grow;
  // NaturalSize reads the new text, so it has to be stored by now. Grow takes over both lengths,
  // GrowDown only the height.
  if (wide || overflow == Overflow::GrowDown) size = {wide ? NaturalSize().x : size.x, NaturalSize().y};
  AskArrangement();
}

const TextRow& Label::Row() const {
  if (!print_) print_ = std::make_unique<Print>();
  Print& print = *print_;
  const TextLook look{markUp, letterCase, bold, emoji, Module<Fonts>().Find(font), fontSize};
  if (!print.row || print.text != text_ || print.row->look != look) {
    print.text = text_;
    print.row = LayOut(print.text, look);
    print.letters = -1;
  }
  return *print.row;
}

TextRoom Label::Room(Vec2 size) const {
  // A scrolling text gets no limit of width, so that it stays on one line.
  if (bCreateTextRoll) return {{}, spacing, 1, Overflow::Clamp};
  return {size, spacing, maxLines, overflow};
}

// The laid-out lines, updated if necessary.
const Label::Print& Label::Placed() const {
  // This has to come first: it creates the cache and marks the lines as stale if the text or its
  // look has changed.
  const TextRow& row = Row();
  Print& print = *print_;
  const TextRoom room = Room(size);
  const TextPlace place{Area(), align, spacing, justified};
  if (print.letters != fontSize || print.room != room || print.place != place) {
    print.letters = fontSize;
    print.room = room;
    print.place = place;
    print.lines = BreakLines(row, fontSize, room);
    // A copy, so that print.place keeps the unchanged alignment; otherwise the comparison above
    // would fail on each call for a long scrolling text.
    TextPlace feet = place;
    if (bCreateTextRoll && print.lines.size.x > size.x) feet.align.x = 0;  // a scrolling text starts with its beginning
    print.feet = PlaceLetters(row, print.lines, feet);
    print.picture.reset();
  }
  return print;
}

// Runs pending arrangements, since the widget's size may depend on its text.
void Label::Settle() const { Module<Arrangement>().Run(); }

// These two break the lines separately and leave the cached ones alone, so asking for a size
// doesn't disturb the picture.
Vec2 Label::NaturalSize() const { return BreakLines(Row(), fontSize, Room({size.x, 0})).size; }
float Label::WidthInOneLine() const { return BreakLines(Row(), fontSize, Room({})).size.x; }

Vec2 Label::PrintedSize() const {
  if (text_.empty()) return {};
  Settle();
  return Placed().lines.size;
}

std::string Label::UrlAt(Vec2 point) const {
  constexpr float kBelow = 0.3f,
                  kAbove = 0.95f;  // the area of a line that reacts to touches, relative to the font size
  Settle();
  const Print& print = Placed();
  const float size = print.lines.letters;
  for (std::size_t i = 0; i < print.row->letters.size(); ++i) {
    const Letter& letter = print.row->letters[i];
    const int link = print.row->styles[letter.style].link;
    const Vec2 at = point - print.feet[i];
    // At a size of 20 a link reacts from 6 below the foot of its letters to 19 above.
    if (link >= 0 && at.x >= 0 && at.x < letter.advance * size && at.y >= -kBelow * size && at.y < kAbove * size)
      return print.row->links[std::size_t(link)];
  }
  return {};
}

Rect Label::CaretAt(std::size_t place) const {
  constexpr float kBelow = 0.2f, kHeight = 1.15f;
  Settle();
  const Print& print = Placed();
  // Past the last letter the search ends at letters.size(), the index of the extra position at the
  // end of the text.
  const auto letter = std::ranges::find_if(print.row->letters, [&](const Letter& one) { return one.at >= place; });
  const Vec2 foot = print.feet[std::size_t(letter - print.row->letters.begin())];
  return {foot.x, foot.y - kBelow * print.lines.letters, 0, kHeight * print.lines.letters};
}

std::size_t Label::PlaceAt(Vec2 point) const {
  Settle();
  const Print& print = Placed();
  // The nearest gap between letters in the nearest line.
  const auto distance = [&](std::size_t i) {
    const Vec2 at = point - print.feet[i];
    const float line = std::abs(at.y - kLetterMiddle * print.lines.letters);
    // Pairs compare the line first, so the horizontal distance decides only between gaps of the
    // same line.
    return std::pair(line, std::abs(at.x));
  };
  // Starts with the end of the text. Joined letters are passed over, so no place falls between a
  // letter and its vowel or tone.
  std::size_t best = print.feet.size() - 1;
  for (std::size_t i = 0; i + 1 < print.feet.size(); ++i)
    if (!print.row->letters[i].joined && distance(i) < distance(best)) best = i;
  return best < print.row->letters.size() ? print.row->letters[best].at : text_.size();
}

void Label::Fill(Painter& painter) const {
  if (text_.empty()) return;
  const Print& placed = Placed();
  const float pixels = painter.PixelsPerUnit();
  const TextInk ink{color, gradient, gradientTop, gradientBottom, effect, effectColor, effectDistance};
  // The picture depends on the pixels per unit too, so a change of the canvas's scale builds it
  // again.
  if (!placed.picture || placed.pixels != pixels || placed.ink != ink || placed.revealed != revealed) {
    print_->ink = ink;
    print_->pixels = pixels;
    print_->revealed = revealed;
    const bool whole = revealed == kAll;
    const TextLines& lines =
        whole ? placed.lines : Revealed(*placed.row, placed.lines, std::size_t(std::max(revealed, 0)));
    print_->picture.emplace(*placed.row, lines, placed.feet, ink, pixels);
  }
  painter.SnapOrigin();
  if (const float length = RollLength(); length > 0) {
    // Two copies make the loop seamless. A text 300 wide at size 20 repeats after 320: rolled by
    // 250, the first copy ends at 50 and the second begins at 70. The moves add up, so the second
    // is relative to the first.
    painter.Move({-rolled, 0});
    placed.picture->Draw(painter);
    painter.Move({length, 0});
  }
  placed.picture->Draw(painter);
}

float Label::RollLength() const {
  const float width = bCreateTextRoll ? Placed().lines.size.x : 0;
  return width > size.x ? width + fontSize : 0;  // with a gap of about four spaces before the text repeats
}

int Label::CountLetters() const { return int(Row().letters.size()); }

void Label::OnEnable() { Module<LabelHooks>().onEnable(*this); }

}  // namespace engine
