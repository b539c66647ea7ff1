#include "engine/ui/text_lines.h"

#include "engine/engine.h"
#include "engine/ui/skin.h"
#include "engine/ui/text_size.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace engine {
namespace {

constexpr float kLineHeight = 1.25f;                          // relative to the font size
constexpr float kSmall = 0.7f, kLow = -0.15f, kHigh = 0.35f;  // subscript and superscript
constexpr float kEmoji = 1.2f;
constexpr float kShrink = 0.95f, kSmallest = 0.4f;  // factor of each step in which a text shrinks, and the limit
constexpr float kBreakWords = 0.7f;                 // below this size words are broken, if the letters can
constexpr float kMuchLarger = 1.25f;                // then be larger by this factor
constexpr char32_t kFirstIdeograph = 0x2E80;

// ---- Where lines may end

bool OneOf(char32_t c, std::u32string_view signs) { return signs.find(c) != signs.npos; }
bool Closes(char32_t c) { return OneOf(c, U",.!?:;)]}%'\"…—–’”·，。、；：？！）》」』】〉〕％～ー々℃°"); }
bool Opens(char32_t c) { return OneOf(c, U"([{‘“（《「『【〈〔￥¥$"); }
bool IsThai(char32_t c) { return c >= 0x0E00 && c < 0x0E80; }
constexpr char32_t kWordEnd = 0x200B;  // a space without width

// Thai has no spaces between words. If the text marks the ends of words (`marked`), lines end only there.
bool MayBreak(char32_t before, char32_t after, bool marked) {
  if (after == ' ') return false;                                // spaces stay at the end of the previous line
  if (before == ' ' || before == kWordEnd) return after != '%';  // "10 %" stays together
  if (Closes(after) || Opens(before)) return false;
  if (IsThai(before) && IsThai(after)) {
    if (marked) return false;
    const bool leads = before >= 0x0E40 && before <= 0x0E44;  // vowels that are written before their consonant
    const bool follows = after == 0x0E2F || (after >= 0x0E30 && after <= 0x0E3A) || after >= 0x0E45;
    return !leads && !follows;
  }
  return before >= kFirstIdeograph || after >= kFirstIdeograph || (before == '-' && after >= 'A');
}

// Foreign names in Chinese, such as "伊洛娜·瓦尔加": their lines end after the dot.
bool IsDottedName(const std::vector<Letter>& letters) {
  return std::ranges::find(letters, U'·', &Letter::character) != letters.end() &&
         std::ranges::all_of(letters, [](const Letter& letter) {
           return letter.character == U'·' || (letter.character >= kFirstIdeograph && !Closes(letter.character));
         });
}

void MarkBreaks(std::vector<Letter>& letters) {
  const bool marked = std::ranges::find(letters, kWordEnd, &Letter::character) != letters.end();
  const bool name = IsDottedName(letters);
  char32_t earlier = '\n', before = '\n';
  for (Letter& letter : letters) {
    if (letter.joined) continue;
    const bool counts = earlier == U'×' && before == ' ';  // "× 6" stays together
    letter.breakBefore = before != '\n' && letter.character != '\n' && MayBreak(before, letter.character, marked) &&
                         (!name || before == U'·') && !counts;
    earlier = std::exchange(before, letter.character);
  }
}

// ---- Breaking text into lines

float Advance(const Letter& letter, float size, Vec2 spacing) {
  return letter.advance * size + (letter.joined ? 0 : spacing.x);
}

class Breaker {
public:
  Breaker(const TextRow& row, float size, const TextRoom& room) : row_(row), size_(size), room_(room) {}

  // With `words`, words are never broken: a long one exceeds the width.
  std::vector<TextLine> Break(float width, bool words) const {
    const auto& letters = row_.letters;
    std::vector<TextLine> lines;
    std::size_t first = 0, place = 0;  // the line's first letter, and the last one before which the line may end
    float x = 0;
    for (std::size_t i = 0; i < letters.size(); ++i) {
      const Letter& letter = letters[i];
      if (letter.character == '\n') {
        lines.push_back(Line(first, i));
        first = place = i + 1;
        x = 0;
        continue;
      }
      if (letter.breakBefore) place = i;
      x += Advance(letter, size_, room_.spacing);
      if (width <= 0 || x - room_.spacing.x <= width || letter.character == ' ') continue;
      const std::size_t end = place > first ? place : words || letter.joined || i == first ? first : i;
      if (end == first) continue;
      lines.push_back(Line(first, end));
      first = place = end;
      i = end - 1;
      x = 0;
    }
    lines.push_back(Line(first, letters.size()));
    return lines;
  }

  TextLine Line(std::size_t first, std::size_t end) const {
    TextLine line{std::uint32_t(first), std::uint32_t(end - first)};
    float x = 0, tallest = 0;
    for (std::size_t i = first; i < end; ++i) {
      const Letter& letter = row_.letters[i];
      x += Advance(letter, size_, room_.spacing);
      if (letter.character != ' ') line.width = x - room_.spacing.x;
      tallest = std::max(tallest, letter.scale);
    }
    line.height = (tallest > 0 ? tallest : 1) * size_ * kLineHeight + room_.spacing.y;
    return line;
  }

  // Removes letters from the end until the line fits into the width.
  void Cut(TextLine& line, float width) const {
    while (line.count > 0 && line.width > width) line = Line(line.first, line.first + line.count - 1);
  }

private:
  const TextRow& row_;
  float size_;
  const TextRoom& room_;
};

TextLines Sum(std::vector<TextLine> lines, float letters) {
  TextLines all{std::move(lines), letters, {}, {}};
  for (const TextLine& line : all.lines) all.size = {std::max(all.size.x, line.width), all.size.y + line.height};
  all.size.x = std::ceil(all.size.x);
  return all;
}

// A single line may always be higher than its widget, since letters don't fill the line's height.
bool Fits(const TextLines& all, const TextRoom& room) {
  return all.size.x <= room.size.x + 1 && (all.size.y <= room.size.y + 1 || all.lines.size() == 1) &&
         (room.maxLines == 0 || int(all.lines.size()) <= room.maxLines);
}

// The number of gaps that can be widened to justify a line.
std::size_t CountGaps(const TextRow& row, const TextLine& line) {
  const auto letters = std::span(row.letters).subspan(line.first, line.count);
  return std::size_t(
      std::ranges::count(letters.subspan(std::min<std::size_t>(1, letters.size())), true, &Letter::breakBefore));
}

// Breaks the text into as many lines as there is room for. The last one ends with "…" if text is missing.
TextLines Clamp(const TextRow& row, float letters, const TextRoom& room) {
  const Breaker breaker(row, letters, room);
  const float width = room.overflow == Overflow::Grow ? 0 : room.size.x;
  const bool limited = room.overflow == Overflow::Shrink || room.overflow == Overflow::Clamp;
  auto lines = breaker.Break(width, false);
  std::size_t most = room.maxLines > 0 ? std::size_t(room.maxLines) : lines.size();
  if (limited && room.size.y > 0)
    most = std::min(most, std::size_t(std::max((room.size.y + 1) / lines[0].height, 1.0f)));
  if (lines.size() <= most) return Sum(std::move(lines), letters);

  lines.resize(most);
  std::vector<Letter> more;
  Module<Fonts>().Shape("…", row.look.family, row.look.bold, LetterCase::AsWritten, more);
  const float sign = more.empty() ? 0 : more[0].advance * letters;
  if (width > 0) breaker.Cut(lines.back(), width - sign);
  lines.back().width += sign;
  TextLines all = Sum(std::move(lines), letters);
  all.more = std::move(more);
  return all;
}

// The largest font size that fits. Words are broken only if the letters would be very small otherwise.
TextLines Shrink(const TextRow& row, float letters, const TextRoom& room) {
  const auto largest = [&](float most, float least, bool words) -> std::optional<TextLines> {
    for (float size = most; size > least; size *= kShrink) {
      TextLines all = Sum(Breaker(row, size, room).Break(room.size.x, words), size);
      if (Fits(all, room)) return all;
    }
    return {};
  };
  auto whole = largest(letters, letters * kSmallest, true);
  if (whole && whole->letters >= letters * kBreakWords) return *std::move(whole);
  const float worthIt = whole ? whole->letters * kMuchLarger : letters * kSmallest;
  if (auto broken = largest(letters * kBreakWords, worthIt, false)) return *std::move(broken);
  return whole ? *std::move(whole) : Clamp(row, letters * kSmallest, room);
}

}  // namespace

TextRow LayOut(std::string_view text, const TextLook& look) {
  auto& fonts = Module<Fonts>();
  MarkedText marked = ParseMarkUp(text, look.markUp, look.emoji);
  TextRow row{look, {}, {}, std::move(marked.links)};
  for (const TextRun& run : marked.runs) {
    const std::size_t first = row.letters.size();
    if (run.emoji && Module<Skin>().Has(run.text)) {  // otherwise it is a normal text that contains "E75"
      Letter& letter = row.letters.emplace_back();
      letter.emoji = true;
      letter.glyph = std::uint32_t(run.text[1] - '0') * 10 + std::uint32_t(run.text[2] - '0');
      letter.character = kFirstIdeograph;
      letter.advance = kEmoji;
    } else {
      fonts.Shape(run.text, look.family, look.bold || run.style.bold, look.letterCase, row.letters);
    }
    const bool small = run.style.sub || run.style.sup;
    const float scale = (run.style.size > 0 ? run.style.size / look.size : 1) * (small ? kSmall : 1);
    for (std::size_t i = first; i < row.letters.size(); ++i) {
      Letter& letter = row.letters[i];
      letter.at += std::uint32_t(run.text.data() - text.data());
      letter.style = std::uint16_t(row.styles.size());
      letter.scale = scale;
      letter.advance *= scale;
      letter.shift = letter.shift * scale;
      if (small) letter.shift.y += run.style.sub ? kLow : kHigh;
    }
    row.styles.push_back(run.style);
  }
  MarkBreaks(row.letters);
  return row;
}

TextLines BreakLines(const TextRow& row, float letters, const TextRoom& room) {
  letters = SoundSize(letters);
  const bool shrinks = room.overflow == Overflow::Shrink && room.size.x > 0 && room.size.y > 0;
  return shrinks ? Shrink(row, letters, room) : Clamp(row, letters, room);
}

std::vector<Vec2> PlaceLetters(const TextRow& row, const TextLines& lines, const TextPlace& place) {
  const Rect area = place.area;
  std::vector<Vec2> feet(row.letters.size() + 1);
  float top = area.y + (area.height - lines.size.y) * place.align.y + lines.size.y;
  for (const TextLine& line : lines.lines) {
    const std::size_t end = line.first + line.count;
    const bool goesOn = end < row.letters.size() && row.letters[end].character != '\n' && &line != &lines.lines.back();
    const std::size_t gaps = place.justified && goesOn ? CountGaps(row, line) : 0;
    const float free = area.width - line.width, wider = gaps ? std::max(free, 0.0f) / float(gaps) : 0;
    const float middle = top - (line.height - place.spacing.y) / 2;
    Vec2 foot{area.x + (gaps ? 0 : free * place.align.x), middle - lines.letters * kLetterMiddle};
    for (std::size_t i = line.first; i < end; ++i) {
      const Letter& letter = row.letters[i];
      if (gaps && i > line.first && letter.breakBefore) foot.x += wider;
      feet[i] = foot;
      foot.x += Advance(letter, lines.letters, place.spacing);
    }
    // The end of the line, and letters that were cut off.
    std::fill(feet.begin() + std::ptrdiff_t(end), feet.end(), foot);
    top -= line.height;
  }
  return feet;
}

}  // namespace engine
