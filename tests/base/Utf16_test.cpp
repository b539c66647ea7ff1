/*
 * Checks conversion between UTF-8 and UTF-16, with broken input replaced.
 */
#include "base/Utf16.h"

#include <gtest/gtest.h>

namespace {

TEST(Utf16, ConvertsBothWays) {
  const std::string text = "Aé中😀";
  EXPECT_EQ(Utf16(text), u"Aé中😀");
  // The emoji needs a surrogate pair.
  EXPECT_EQ(Utf16(text).size(), 5u);
  EXPECT_EQ(Utf8(Utf16(text)), text);
  EXPECT_EQ(Utf16("a\xFF"), u"a\uFFFD");
  const char16_t broken[] = {0xD83D, u'x', 0xDE00};
  EXPECT_EQ(Utf8({broken, 3}), "\uFFFDx\uFFFD");
}

}  // namespace
