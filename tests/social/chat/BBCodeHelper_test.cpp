/*
 * Runs a table of typed texts through BBCodeHelper::Format and compares the results: tags and line
 * breaks go, words in a link with a target stay, and so do short or mixed bracketed words.
 */
#include "social/chat/BBCodeHelper.h"

#include <gtest/gtest.h>

TEST(BBCodeHelper, NobodyTypesColoursAndLinks) {
  const struct {
    const char *typed, *sent;
  } cases[] = {
      {"left ford [5 tanks]", "left ford [5 tanks]"},
      {"[b]now[/b]", "now"},
      {"[FF8800]now[-]", "now"},
      {"see [url]here[/url]!", "see !"},
      {"[url=1]here[/URL]", "here"},
      {"[b[b]]now", "now"},
      {"[color=red]a\nb[/color]", "ab"},
      {"[战车战车战车]", ""},  // as long as a colour
      {"[tanks] [seven77]", "[tanks] [seven77]"},
      {"[b][/b]", ""},
  };
  for (const auto& one : cases) EXPECT_EQ(BBCodeHelper::Format(one.typed), one.sent) << one.typed;
}
