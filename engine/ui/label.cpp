#include "engine/ui/label.h"

#include "base/Utf8.h"
#include "engine/engine.h"
#include "engine/ui/glyphs.h"
#include "engine/ui/painter.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace engine {
namespace {

constexpr float kLineHeight = 1.25f,
                kMiddle = 0.36f;                    // against the letters' size; from a line's middle down to its foot
constexpr float kSmallest = 0.4f, kShrink = 0.94f;  // how far and in what steps a text shrinks to fit
constexpr char32_t kFirstIdeograph = 0x2E80;        // from here on a line may break before any character

struct Letter {
  std::uint32_t glyph;
  float advance;
};
struct Line {
  std::vector<Letter> letters;
  float width = 0;
  void Add(Letter letter) { letters.push_back(letter), width += letter.advance; }
};

int FontOf(const Label& label) {
  constexpr int kSimplifiedChinese = 2;
  const char* file = label.bold ? "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"
                                : "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc";
  return Module<Glyphs>().Open(file, kSimplifiedChinese);
}

// Lines break where the text says so, and, when there is a width, before what would stand out.
std::vector<Line> BreakLines(const Label& label, float size, float width) {
  auto& glyphs = Module<Glyphs>();
  const int font = FontOf(label);
  const std::uint32_t blank = glyphs.Of(font, ' ');
  std::vector<Line> lines(1);
  std::size_t breakAt = 0;  // letters of the last line that stay on it; 0: no place to break yet
  for (std::size_t at = 0; at < label.Text().size();) {
    const char32_t character = NextCharacter(label.Text(), at);
    if (character == '\n') {
      lines.emplace_back();
      breakAt = 0;
      continue;
    }
    const std::uint32_t glyph = glyphs.Of(font, character);
    const Letter letter{glyph, glyphs.Advance(font, glyph) * size + label.spacing.x};
    if (character >= kFirstIdeograph) breakAt = lines.back().letters.size();
    if (width > 0 && lines.back().width + letter.advance > width && breakAt > 0 && character != ' ') {
      Line full;
      const Line last = std::move(lines.back());
      lines.back() = {};
      for (std::size_t i = 0; i < last.letters.size(); ++i) (i < breakAt ? full : lines.back()).Add(last.letters[i]);
      if (full.letters.back().glyph == blank)
        full.width -= full.letters.back().advance;  // it would push the line aside
      lines.insert(lines.end() - 1, std::move(full));
      breakAt = 0;
    }
    lines.back().Add(letter);
    if (character == ' ') breakAt = lines.back().letters.size();
  }
  return lines;
}

Vec2 SizeOf(const Label& label, std::span<const Line> lines, float size) {
  float width = 0;
  for (const Line& line : lines) width = std::max(width, line.width);
  return {std::ceil(width), float(lines.size()) * (size * kLineHeight + label.spacing.y)};
}

// The lines as they are drawn: smaller until they fit, where the label asks for that.
std::vector<Line> FitLines(const Label& label, float& size) {
  const bool shrinks = label.overflow == Overflow::Shrink && label.size.x > 0 && label.size.y > 0;
  for (size = label.fontSize;; size *= kShrink) {
    auto lines = BreakLines(label, size, label.size.x);
    const Vec2 all = SizeOf(label, lines, size);
    const bool fits = all.x <= label.size.x + 1 && (all.y <= label.size.y + 1 || lines.size() == 1);
    if (!shrinks || fits || size < label.fontSize * kSmallest) return lines;
  }
}

}  // namespace

void Label::SetText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  AskArrangement();
}

Vec2 Label::NaturalSize() const { return SizeOf(*this, BreakLines(*this, fontSize, size.x), fontSize); }

Vec2 Label::PrintedSize() const {
  float letters = 0;
  const auto lines = FitLines(*this, letters);
  return text_.empty() ? Vec2() : SizeOf(*this, lines, letters);
}

std::string Label::UrlAt(Vec2) const { return {}; }

void Label::Fill(Painter& painter) const {
  if (text_.empty()) return;
  float letters = 0;
  const auto lines = FitLines(*this, letters);
  const Vec2 all = SizeOf(*this, lines, letters);
  const Rect area = Area();
  const float pixels = painter.PixelsPerUnit(), height = all.y / float(lines.size());
  const int font = FontOf(*this);
  const auto draw = [&](Vec2 shift, Color ink) {
    float y = area.y + (area.height - all.y) * align.y + all.y - height / 2 - letters * kMiddle + shift.y;
    for (const Line& line : lines) {
      float x = area.x + (area.width - line.width) * align.x + shift.x;
      for (const Letter& letter : line.letters) {
        painter.Glyph(Module<Glyphs>().Get(font, letter.glyph, int(letters * pixels + 0.5f)), {x, y}, ink, pixels);
        x += letter.advance;
      }
      y -= height;
    }
  };
  if (effect != TextEffect::None) draw({1.5f, -1.5f}, effectColor);
  draw({}, color);
}

}  // namespace engine
