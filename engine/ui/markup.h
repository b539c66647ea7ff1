#pragma once

#include "engine/math/types.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Signs inside a text that change how it looks from there on. What isn't one of them, or isn't whole, is plain text;
// what is never closed holds to the end.
//
//   Bracket  [ff8800]orange[-] [b]bold[/b] [i] [u] underlined [s] struck [sub] [sup] [url=1|42]a link[/url]
//   Angle    <color=#ff8800>orange</color> <b>bold</b> <i> <size=20>
namespace engine {

enum class MarkUp : std::uint8_t { Bracket, Angle, Plain };

struct TextStyle {
  std::optional<Color> ink;  // instead of the label's own, whose alpha counts all the same
  bool bold = false, slanted = false, underlined = false, struck = false;
  bool sub = false, sup = false;  // small and low, small and high
  float size = 0;                 // of the letters, in units; 0: the label's own
  int link = -1;                  // its place in `MarkedText::links`
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

struct TextRun {
  std::string_view text;  // a part of what was parsed
  TextStyle style;
  bool emoji = false;  // the name of a sprite, such as "E07"
};

struct MarkedText {
  std::vector<TextRun> runs;
  std::vector<std::string> links;
};

// `emoji`: "E00" to "E99" are pictures. A zero byte ends the text.
MarkedText ParseMarkUp(std::string_view text, MarkUp markUp, bool emoji = false);

std::string InColor(std::string_view text, Color color);  // "[ff8800]orange[-]"

}  // namespace engine
