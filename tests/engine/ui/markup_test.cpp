/*
 * Checks how marked-up text is split into runs of one style. ParseMarkUp gives runs and a list of
 * links, and Describe turns them into one line of text, so that a whole result can be compared
 * with a single string. The cases cover both tag languages, plain text, emojis and an embedded
 * zero byte.
 */
#include "engine/ui/markup.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// "plain{ff0000 b}red and bold": each run after its style.
std::string Describe(const MarkedText& marked) {
  std::string all;
  for (const TextRun& run : marked.runs) {
    const TextStyle& style = run.style;
    std::string words;
    // Puts a blank between words but none before the first.
    const auto add = [&words](std::string word) { words += (words.empty() ? "" : " ") + word; };
    if (style.ink) {
      // Room for six hex digits and the final zero. Shares are rounded, so a byte such as 0x98
      // comes back as the same byte.
      char digits[9];
      const auto part = [](float share) { return unsigned(share * 255 + 0.5f); };
      std::snprintf(digits, sizeof digits, "%02x%02x%02x", part(style.ink->r), part(style.ink->g), part(style.ink->b));
      add(digits);
    }
    if (style.bold) add("b");
    if (style.slanted) add("i");
    if (style.underlined) add("u");
    if (style.struck) add("s");
    if (style.sub) add("sub");
    if (style.sup) add("sup");
    if (style.size > 0) add(std::to_string(int(style.size)));
    // A style holds only the index of its link, and a negative one means no link. The address
    // itself is in the list of the whole text.
    if (style.link >= 0) add("url=" + marked.links[std::size_t(style.link)]);
    if (run.emoji) add("emoji");
    all += words.empty() ? std::string(run.text) : "{" + words + "}" + std::string(run.text);
  }
  return all;
}

TEST(MarkUp, GivesRunsOfOneStyle) {
  // Colours are nested: "[-]" goes back to the colour before, and after the last one to none.
  // Closing tags without an opening one vanish, while unknown tags stay as text. Describe has a
  // fixed order of words, so a colour comes before "b" even where the tag for bold came first.
  static constexpr struct {
    MarkUp markUp;
    const char *text, *runs;
  } kCases[] = {
      {MarkUp::Bracket, "a[ff0000]b[-]c", "a{ff0000}bc"},
      {MarkUp::Bracket, "[ff0000]a[00FF00]b[-]c[-]d", "{ff0000}a{00ff00}b{ff0000}cd"},
      {MarkUp::Bracket, "[b][E59800]1/2[-]", "{e59800 b}1/2"},
      {MarkUp::Bracket, "x[sup]2[/sup] [u]y[/u][s]z", "x{sup}2 {u}y{s}z"},
      {MarkUp::Bracket, "[ffc850][url=ZDYQ|7|9]join[/url][-]!", "{ffc850 url=ZDYQ|7|9}join!"},
      {MarkUp::Bracket, "[url=1|SFQD[u]list[/u][/url]", "{u url=1|SFQD}list"},  // an unfinished tag
      {MarkUp::Bracket, "[GUILD]name [12] [ [-] [/url] [ff00]", "[GUILD]name [12] [   [ff00]"},
      {MarkUp::Bracket, "<b>a[", "<b>a["},
      {MarkUp::Angle, "a <color=#FA8C3B>b</color><size=30>c</size><i>d</i>", "a {fa8c3b}b{30}c{i}d"},
      {MarkUp::Angle, "<sub>1 < 2 <color=red>[b]<size=-1>", "<sub>1 < 2 <color=red>[b]<size=-1>"},
      {MarkUp::Plain, "[b]a<b>b", "[b]a<b>b"},
  };
  for (const auto& one : kCases) EXPECT_EQ(Describe(ParseMarkUp(one.text, one.markUp)), one.runs) << one.text;
}

TEST(MarkUp, ShowsEmojisOnlyWhereTheyAreWanted) {
  EXPECT_EQ(Describe(ParseMarkUp("E100 hi E07E1", MarkUp::Bracket, true)), "{emoji}E100 hi {emoji}E07E1");
  EXPECT_EQ(Describe(ParseMarkUp("E100", MarkUp::Bracket)), "E100");
}

TEST(MarkUp, EndsAtAZeroByte) {
  // The length is given since a view made from the literal alone would already end at the zero.
  EXPECT_EQ(Describe(ParseMarkUp(std::string_view("ab\0[b]c", 7), MarkUp::Bracket)), "ab");
}

}  // namespace
