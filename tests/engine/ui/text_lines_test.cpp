#include "engine/ui/text_lines.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace engine;

namespace {

// The lines of a text, separated by "|". The font size is 20.
struct TextLinesTest : testing::Test {
  Engine engine;
  TextLines all;

  std::string Break(std::string_view text, TextRoom room) {
    const TextRow row = LayOut(text, {.size = 20});
    all = BreakLines(row, 20, room);
    std::string lines;
    for (const TextLine& line : all.lines) {
      if (&line != &all.lines.front()) lines += '|';
      const auto place = [&](std::size_t letter) {
        return letter < row.letters.size() ? row.letters[letter].at : text.size();
      };
      const std::size_t first = place(line.first), end = place(line.first + line.count);
      lines += text.substr(first, end - first);
    }
    return all.more.empty() ? lines : lines + "…";
  }
};

TEST_F(TextLinesTest, BreakWhereReadersExpectIt) {
  static constexpr struct {
    float width;
    const char *text, *lines;
  } kCases[] = {
      {100, "一二三四五六七", "一二三四五|六七"},
      {100, "一二三四五，六七", "一二三四|五，六七"},  // no comma at the start of a line
      {100, "一二三四《五六》", "一二三四|《五六》"},  // no bracket at the end of a line
      {100, "first on the hill", "first on |the hill"},
      {100, "unbreakablewords", "unbreaka|blewords"},  // longer than a line
      {100, "坦克大战Battle", "坦克大战|Battle"},
      {100, "one\n\ntwo\n", "one||two|"},
      {100, "costs at 10 %", "costs at |10 %"},        // no percent sign at the start of a line
      {100, "银币钢材 × 6", "银币钢材 |× 6"},          // a count stays with its sign
      {100, "伊洛娜·瓦尔加", "伊洛娜·|瓦尔加"},        // names are divided after the dot
      {100, "Pháo 122\u00a0mm", "Pháo |122\u00a0mm"},  // a number stays with its unit
      {60, "รถถังเบา", "รถถัง|เบา"},                     // leading vowels stay with their consonant, tones too
      {60, "น้ำน้ำน้ำน้ำ", "น้ำน้ำ|น้ำน้ำ"},
      {0, "no width, no break", "no width, no break"},
  };
  for (const auto& one : kCases)
    EXPECT_EQ(Break(one.text, {.size = {one.width, 0}, .overflow = Overflow::GrowDown}), one.lines);
}

// Layout files may contain any number.
TEST_F(TextLinesTest, LettersOfAnySizeHaveLines) {
  const TextRow row = LayOut("one two", {.size = 20});
  for (const float size : {0.0f, -5.0f, 1e30f, std::numeric_limits<float>::quiet_NaN()})
    for (const Overflow overflow : {Overflow::Shrink, Overflow::Clamp, Overflow::Grow}) {
      const TextLines lines = BreakLines(row, size, {.size = {100, 30}, .overflow = overflow});
      EXPECT_FALSE(lines.lines.empty()) << size;
      EXPECT_TRUE(std::isfinite(lines.size.y)) << size;
    }
}

TEST_F(TextLinesTest, AMixedParagraphTakesTheRoomThatItNeeds) {
  const char* text = "红隼是一款[ffc850]轻型坦克[-]，靠[b]engine[/b]取胜。 รถถัง";
  EXPECT_EQ(Break(text, {.size = {200, 0}, .overflow = Overflow::GrowDown}),
            "红隼是一款[ffc850]轻型坦克[-]，|靠[b]engine[/b]取胜。 รถถัง");
  EXPECT_EQ(all.size.y, 2 * 25);
}

TEST_F(TextLinesTest, LongTextsShrinkOrAreTruncated) {
  EXPECT_EQ(Break("一二三四五六七八九十", {.size = {100, 20}}), "一二三四五六七八九十");
  EXPECT_NEAR(all.letters, 10, 0.5f);
  EXPECT_EQ(Break("一二三四五六七八九十", {.size = {100, 50}}), "一二三四五|六七八九十");
  EXPECT_EQ(all.letters, 20);
  EXPECT_EQ(Break("一二三四五六七八九十", {.size = {100, 50}, .maxLines = 1}), "一二三四五六七八九十");
  EXPECT_EQ(Break("一二三四五六七八九十", {.size = {100, 30}, .overflow = Overflow::Clamp}), "一二三…");
  EXPECT_LE(all.size.x, 100);
  EXPECT_EQ(Break("一二三四五六七八九十", {.size = {100, 30}, .overflow = Overflow::Grow}), "一二三四五六七八九十");
  EXPECT_EQ(all.size.x, 200);
  // The text doesn't fit even at the smallest size.
  const std::string many(2000, 'm');
  EXPECT_TRUE(Break(many, {.size = {100, 50}}).ends_with("…"));
  EXPECT_LE(all.size.y, 51);
}

TEST_F(TextLinesTest, AlignedAndJustifiedLinesStartAndEndWhereTheyShould) {
  const TextRow row = LayOut("aa bb cc\nd", {.size = 20});
  const TextLines lines = BreakLines(row, 20, {.size = {60, 0}, .overflow = Overflow::GrowDown});
  ASSERT_EQ(lines.lines.size(), 3u);
  const auto feet = [&](float align, bool justified) {
    return PlaceLetters(row, lines, {{-30, -50, 60, 100}, {align, 1}, {}, justified});
  };
  const float a = row.letters[0].advance * 20, b = row.letters[3].advance * 20;
  EXPECT_NEAR(feet(1, false)[4].x + b, 30, 0.01f);  // "aa bb " ends at the right edge, without its blank
  EXPECT_NEAR(feet(0.5f, false)[0].x, -lines.lines[0].width / 2, 0.01f);
  EXPECT_NEAR(feet(0, true)[0].x, -30, 0.01f);
  EXPECT_NEAR(feet(0, true)[4].x + b, 30, 0.01f);
  EXPECT_NEAR(feet(0, true)[6].x, -30, 0.01f);  // "cc" ends the paragraph, and isn't justified
  EXPECT_GT(a, 5);
  EXPECT_GT(feet(0, false)[0].y, feet(0, false)[6].y);
}

}  // namespace
