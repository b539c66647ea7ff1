/*
 * Cuts a text into runs of one style. Parse walks over the bytes; those that belong to no tag wait
 * between start_ and at_ until Flush makes them a run, and an accepted tag goes through Take,
 * which flushes them in the old style before switching to the new one. The runs are views into the
 * caller's text, which has to outlive them, while links are copied. InColor goes the other way and
 * writes a tag that the bracket reader understands.
 */
#include "engine/ui/markup.h"

#include "base/Number.h"
#include "engine/ui/text_size.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <span>
#include <utility>

namespace engine {
namespace {

// "ff8800", or "ff880080" with its alpha.
std::optional<Color> ReadColor(std::string_view digits) {
  std::uint32_t value = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  if (error != std::errc() || end != digits.data() + digits.size()) return {};
  // Six digits get a full alpha behind them: ff8800 becomes ff8800ff, so red is 1, green 136/255,
  // blue 0 and alpha 1.
  if (digits.size() == 6)
    value = value << 8 | 0xFF;
  else if (digits.size() != 8)
    return {};
  const auto part = [value](int shift) { return float(value >> shift & 0xFF) / 255; };
  return Color{part(24), part(16), part(8), part(0)};
}

class Parser {
public:
  Parser(std::string_view text, MarkUp markUp, bool emoji)
      : text_(text.substr(0, text.find('\0'))), markUp_(markUp), emoji_(emoji) {}

  MarkedText Parse() {
    while (at_ < text_.size()) {
      const char sign = text_[at_];
      const bool read = (sign == '[' && markUp_ == MarkUp::Bracket && ReadBracket()) ||
                        (sign == '<' && markUp_ == MarkUp::Angle && ReadAngle()) ||
                        (sign == 'E' && emoji_ && ReadEmoji());
      // A reader that returns false must have changed nothing, because its sign then counts as
      // plain text and the search goes on one byte later.
      if (!read) ++at_;
    }
    Flush(at_);
    return std::move(result_);
  }

private:
  // The text up to `end` has one style and becomes a run.
  void Flush(std::size_t end) {
    if (end > start_) result_.runs.push_back({text_.substr(start_, end - start_), style_});
    start_ = end;
  }
  // Accepts a tag: the text continues after it with another style.
  bool Take(std::size_t end, const TextStyle& style) {
    Flush(at_);
    at_ = start_ = end;
    style_ = style;
    return true;
  }

  bool ReadBracket() {
    // Stopping at either bracket keeps a stray one from swallowing a tag: in "[a [b]x" the first
    // stays text and [b] is read.
    const std::size_t end = text_.find_first_of("[]", at_ + 1);
    if (end == text_.npos) return false;
    std::string_view sign = text_.substr(at_ + 1, end - at_ - 1);
    TextStyle style = style_;
    if (sign.starts_with("url=")) {  // its ] may be missing before the next tag
      style.link = int(result_.links.size());
      result_.links.emplace_back(sign.substr(4));
      // "[url=7[b]x" continues at the second bracket, so [b] still counts as a tag.
      return Take(text_[end] == ']' ? end + 1 : end, style);
    }
    if (text_[end] != ']') return false;
    if (sign == "/url")
      style.link = -1;
    else if (sign == "-")
      style.ink = Back(colors_);
    else if (const auto color = ReadColor(sign))
      colors_.push_back(std::exchange(style.ink, color));
    else if (!Switch(style, sign))
      return false;
    return Take(end + 1, style);
  }

  bool ReadAngle() {
    const std::size_t end = text_.find('>', at_);
    if (end == text_.npos) return false;
    const std::string_view sign = text_.substr(at_ + 1, end - at_ - 1);
    TextStyle style = style_;
    if (sign.starts_with("color=#")) {
      const auto color = ReadColor(sign.substr(7));
      if (!color) return false;
      colors_.push_back(std::exchange(style.ink, color));
    } else if (sign.starts_with("size=")) {
      const auto size = ReadNumber<float>(sign.substr(5));
      // 0 stands for the label's own size, so a tag can't ask for it.
      if (!size || *size <= 0) return false;
      sizes_.push_back(std::exchange(style.size, SoundSize(*size)));
    } else if (sign == "/color")
      style.ink = Back(colors_);
    else if (sign == "/size")
      style.size = Back(sizes_);
    else if (!Switch(style, sign))
      return false;
    return Take(end + 1, style);
  }

  bool ReadEmoji() {
    const auto digit = [this](std::size_t i) { return i < text_.size() && text_[i] >= '0' && text_[i] <= '9'; };
    if (!digit(at_ + 1) || !digit(at_ + 2)) return false;
    Flush(at_);
    at_ += 3;
    // Makes a run of just the three bytes, never empty, so back() is the picture. "E123" gives the
    // picture E12 and the text "3".
    Flush(at_);
    result_.runs.back().emoji = true;
    return true;
  }

  bool Switch(TextStyle& style, std::string_view sign) const {
    static constexpr std::pair<std::string_view, bool TextStyle::*> kSigns[] = {
        {"b", &TextStyle::bold},   {"i", &TextStyle::slanted}, {"u", &TextStyle::underlined},
        {"s", &TextStyle::struck}, {"sub", &TextStyle::sub},   {"sup", &TextStyle::sup}};
    // Angle knows only the first two entries, b and i, so the order of the table counts.
    const auto signs = std::span(kSigns).first(markUp_ == MarkUp::Angle ? 2 : std::size(kSigns));
    const bool on = !sign.starts_with('/');
    const auto found = std::ranges::find(signs, on ? sign : sign.substr(1), [](const auto& one) { return one.first; });
    if (found == signs.end()) return false;
    style.*found->second = on;
    return true;
  }

  // The value before the last opening tag.
  template <class T> static T Back(std::vector<T>& before) {
    // A closing tag too many gives the default, no ink or size 0, which both mean the label's own.
    if (before.empty()) return {};
    T last = before.back();
    before.pop_back();
    return last;
  }

  std::string_view text_;
  MarkUp markUp_;
  bool emoji_;
  std::size_t at_ = 0, start_ = 0;  // start_: where the text begins that isn't in a run yet
  TextStyle style_;
  // The ink before each open color tag. In "[ff0000]a[00ff00]b[-]c[-]d", c is red again and d has
  // the label's own.
  std::vector<std::optional<Color>> colors_;
  std::vector<float> sizes_;
  MarkedText result_;
};

}  // namespace

MarkedText ParseMarkUp(std::string_view text, MarkUp markUp, bool emoji) { return Parser(text, markUp, emoji).Parse(); }

std::string InColor(std::string_view text, Color color) {
  const std::uint32_t bytes = PackColor(color);
  // Holds a bracket, six digits, a bracket and the final zero, nine bytes. The alpha is left out,
  // so it reads back as full.
  char sign[10];
  std::snprintf(sign, sizeof sign, "[%02x%02x%02x]", bytes & 0xFF, bytes >> 8 & 0xFF, bytes >> 16 & 0xFF);
  return sign + std::string(text) + "[-]";
}

}  // namespace engine
