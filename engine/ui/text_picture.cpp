/*
 * Turns placed letters into quads, strokes and emoji areas once, so that Draw only has to replay
 * them. The constructor adds the copies of the effect first, then the letters, then the strokes,
 * since what is added later covers what came before. Quads are grouped by the texture page of
 * their glyph, and positions are snapped to whole pixels, so another number of pixels in a unit
 * needs another picture.
 */
#include "engine/ui/text_picture.h"

#include "engine/engine.h"
#include "engine/ui/glyphs.h"
#include "engine/ui/skin.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace engine {
namespace {

// Relative to the font size.
constexpr float kSlant = 0.2f, kStrokeWidth = 0.07f, kUnderline = -0.14f, kStrike = 0.3f;
constexpr float kEmojiSize = 1.15f, kEmojiFoot = -0.2f;

constexpr int kLargestExact = 64,
              kStep = 8;  // pixels; larger letters are scaled from a few sizes, so that they can grow smoothly

// Rounds to a whole size from 1 to 2048 and, above 64, up to a multiple of 8. So 70.2 becomes 70
// and then 72, and AddLetter draws that glyph at 70.2 / 72 of its size. The limit comes first, as
// a huge float wouldn't fit an int.
int PixelsOf(float size) {
  constexpr float kLargest = 2048;
  const int pixels = std::max(int(std::min(size, kLargest) + 0.5f), 1);
  return pixels <= kLargestExact ? pixels : (pixels + kStep - 1) / kStep * kStep;
}

// A letter's own colour replaces that of the ink, but fades with it: an alpha of 0.5 in both gives
// 0.25.
Color InkOf(const TextStyle& style, const TextInk& ink) {
  if (!style.ink) return ink.color;
  Color color = *style.ink;
  color.a *= ink.color.a;
  return color;
}

// The effect is an index into the counts, so their order has to match TextEffect. Shadow takes
// only (1, -1), Outline the four corners and FullOutline all eight.
std::span<const Vec2> CopiesOf(TextEffect effect) {
  static constexpr Vec2 kAround[] = {{1, -1}, {1, 1}, {-1, 1}, {-1, -1}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  static constexpr std::size_t kCounts[] = {0, 1, 4, 8};
  return std::span(kAround).first(kCounts[std::size_t(effect)]);
}

}  // namespace

TextPicture::TextPicture(const TextRow& row, const TextLines& lines, std::span<const Vec2> feet, const TextInk& ink,
                         float pixels)
    : pixels_(pixels), alpha_(ink.color.a) {
  for (Vec2 way : CopiesOf(ink.effect))
    AddLetters(row, lines, feet, ink, {way.x * ink.effectDistance.x, way.y * ink.effectDistance.y}, true);
  AddLetters(row, lines, feet, ink, {}, false);
  AddStrokes(row, lines, feet, ink);
}

void TextPicture::AddLetters(const TextRow& row, const TextLines& lines, std::span<const Vec2> feet, const TextInk& ink,
                             Vec2 shift_, bool copy) {
  // Starts at the last batch of the earlier passes, whose new quads are drawn after its old ones.
  // A batch before it would put these letters under copies that are drawn later.
  pass_ = batches_.empty() ? 0 : batches_.size() - 1;
  const auto add = [&](const Letter& letter, Vec2 foot) {
    const TextStyle& style = row.styles[letter.style];
    Color color = copy ? ink.effectColor : InkOf(style, ink), top = color, bottom = color;
    if (copy) top.a = bottom.a = color.a * ink.color.a;
    if (!copy && ink.gradient) {
      top = color * ink.top;
      bottom = color * ink.bottom;
    }
    AddLetter(letter, foot + shift_, lines.letters, top, bottom, style.slanted);
  };
  for (const TextLine& line : lines.lines)
    for (std::size_t i = line.first; i < line.first + line.count; ++i) {
      // An emoji is left out of the copies and becomes a sprite named with two digits, so glyph 7
      // gives E07. With letters of size 20 it is 23 units wide and starts 4 below the foot.
      const Letter& letter = row.letters[i];
      if (!letter.emoji)
        add(letter, feet[i]);
      else if (!copy)
        emojis_.push_back({{feet[i].x, feet[i].y + kEmojiFoot * lines.letters, kEmojiSize * lines.letters,
                            kEmojiSize * lines.letters},
                           {'E', char('0' + letter.glyph / 10), char('0' + letter.glyph % 10)}});
    }
  // They share one foot, the end of the text, so only their own shift sets them apart.
  for (const Letter& letter : lines.more) add(letter, feet.back());
}

void TextPicture::AddLetter(const Letter& letter, Vec2 foot, float size, Color top, Color bottom, bool slanted) {
  if (letter.font < 0) return;
  const float wanted = size * letter.scale * pixels_;
  const int pixels = PixelsOf(wanted);
  const GlyphPicture& glyph = Module<Glyphs>().Get(letter.font, letter.glyph, pixels);
  if (!glyph.page) return;
  // Up to kLargestExact, each pixel of the glyph is one pixel of the screen.
  const float unit = 1 / pixels_, scale = pixels <= kLargestExact ? 1 : wanted / float(pixels);
  const float left = std::round((foot.x + letter.shift.x * size) * pixels_ + glyph.box.x * scale) * unit;
  const float low = std::round((foot.y + letter.shift.y * size) * pixels_ + glyph.box.y * scale) * unit;
  const float right = left + glyph.box.width * scale * unit, high = low + glyph.box.height * scale * unit;
  // The slant turns about the foot: an edge 10 units above it moves 2 to the right, one below it
  // to the left.
  const float lean = slanted ? kSlant : 0, from = (low - foot.y) * lean, to = (high - foot.y) * lean;
  const Rect part = glyph.part;

  auto batch = std::find_if(batches_.begin() + std::ptrdiff_t(pass_), batches_.end(),
                            [&](const Batch& one) { return one.page == glyph.page; });
  if (batch == batches_.end()) batch = batches_.insert(batches_.end(), {glyph.page, {}});
  const std::uint32_t below = PackColor(bottom), above = PackColor(top);
  batch->vertices.push_back({{left + from, low}, {part.x, part.y}, below, 0, {}, UiPaint::Glyph});
  batch->vertices.push_back({{right + from, low}, {part.x + part.width, part.y}, below, 0, {}, UiPaint::Glyph});
  batch->vertices.push_back(
      {{right + to, high}, {part.x + part.width, part.y + part.height}, above, 0, {}, UiPaint::Glyph});
  batch->vertices.push_back({{left + to, high}, {part.x, part.y + part.height}, above, 0, {}, UiPaint::Glyph});
}

// Adds lines below and through letters.
void TextPicture::AddStrokes(const TextRow& row, const TextLines& lines, std::span<const Vec2> feet,
                             const TextInk& ink) {
  // At least one pixel, so that small letters keep their lines. Size 22 at 2 pixels in a unit
  // gives 3.08, so 3 pixels or 1.5 units.
  const float width = std::max(std::round(lines.letters * kStrokeWidth * pixels_), 1.0f) / pixels_;
  const auto add = [&](std::size_t first, std::size_t last, float height) {
    const float right = feet[last].x + row.letters[last].advance * lines.letters;
    const float low = std::round((feet[first].y + height * lines.letters) * pixels_) / pixels_;
    strokes_.push_back(
        {{feet[first].x, low, right - feet[first].x, width}, InkOf(row.styles[row.letters[first].style], ink)});
  };
  for (const TextLine& line : lines.lines) {
    std::size_t end = line.first + line.count;
    while (end > line.first && row.letters[end - 1].character == ' ') --end;
    // Each run of one style gets its own strokes. `next` moves on at least once, because a letter
    // shares its own style.
    for (std::size_t first = line.first, next = first; first < end; first = next) {
      while (next < end && row.letters[next].style == row.letters[first].style) ++next;
      const TextStyle& style = row.styles[row.letters[first].style];
      if (style.underlined) add(first, next - 1, kUnderline);
      if (style.struck) add(first, next - 1, kStrike);
    }
  }
}

void TextPicture::Draw(Painter& painter) const {
  for (const Batch& batch : batches_) painter.Quads(batch.vertices, batch.page);
  for (const Stroke& stroke : strokes_) painter.Fill(stroke.area, stroke.color);
  for (const Emoji& emoji : emojis_) Module<Skin>().Draw(painter, emoji.sprite, emoji.area, {{1, 1, 1, alpha_}});
}

}  // namespace engine
