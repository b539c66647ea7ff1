/*
 * Checks that markup is taken out of typed text and that a written link can be read again. The
 * first test compares typed text with what is sent, while the second puts a link into a line,
 * reads it back and then tries lines that hold no single complete link.
 */
#include "base/BBCodeHelper.h"

#include <gtest/gtest.h>

TEST(BBCodeHelper, RemovesTypedColoursAndLinks) {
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
      {"[今晚八点打！]", "[今晚八点打！]"},
      {"[tanks] [seven77]", "[tanks] [seven77]"},
      {"[b][/b]", ""},
      {"[im[b]g]x[/im[b]g]", ""},
      {"[url=", ""},
      {"[ur[u]l=come", "come"},  // labels show nothing of a link without its bracket
  };
  for (const auto& one : cases) EXPECT_EQ(BBCodeHelper::Format(one.typed), one.sent) << one.typed;
}

TEST(BBCodeHelper, LinksComeBackAsTheyWereWritten) {
  const std::string line = BBCodeHelper::Write({"2/5 ", "ID_AddTeam", " now", {"ZDYQ", "812", "17"}});
  EXPECT_EQ(line, "2/5 [ffc850][url=ZDYQ|812|17]ID_AddTeam[/url][-] now");
  const auto read = BBCodeHelper::Read(line);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->before + read->text + read->after, "2/5 ID_AddTeam now");
  EXPECT_EQ(read->link, (std::vector<std::string>{"ZDYQ", "812", "17"}));
  // The last of these is two good links in a row: Read wants exactly one, so it refuses the pair
  // just like a tag or link left open.
  for (const std::string& bad :
       {std::string("none"), std::string("[url=A|1"), std::string("[url=A|1]open"), line + line})
    EXPECT_FALSE(BBCodeHelper::Read(bad)) << bad;
}
