/*
 * Checks the replacement of broken UTF-8.
 */
#include "base/Utf8.h"

#include <gtest/gtest.h>

namespace {

TEST(Utf8, ReplacesEachBrokenSequenceOnce) {
  // F5 can't start a sequence, so it alone is replaced and the letters after it stay, while a cut
  // sequence gives one mark for its two bytes.
  const struct {
    std::string_view in, out;
  } cases[] = {
      {"plain ascii text", "plain ascii text"},
      {"坦克 é \U0001F600", "坦克 é \U0001F600"},
      {"cut \xE5\x9D", "cut \uFFFD"},
      {"a\x80z", "a\uFFFDz"},
      {"\xC0\xAF", "\uFFFD\uFFFD"},
      {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},
      {"\xF5zzzzzzzzzzzz", "\uFFFDzzzzzzzzzzzz"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Utf8Sanitize(c.in), c.out);
    EXPECT_EQ(IsUtf8(c.in), c.in == c.out);
  }
}

}  // namespace
