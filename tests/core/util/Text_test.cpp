/*
 * Covers small text helpers: character tests, removal, splitting and the short numbers shown in
 * battle. Most cases sit on an edge, such as an empty text, a rounding tie or a limit.
 */
#include "core/util/Text.h"

#include "core/setting/GameSetting.h"
#include "engine/engine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

TEST(Text, LooksAtCharactersNotBytes) {
  EXPECT_TRUE(GameUtil::StringContainUpper("abC"));
  EXPECT_TRUE(GameUtil::StringContainUpper("привЕт"));
  EXPECT_FALSE(GameUtil::StringContainUpper("привет 坦克 1"));
  EXPECT_FALSE(GameUtil::StringContainUpper(""));
  EXPECT_EQ(GameUtil::GetStringLength("a坦克", false), 3u);
  // With true, each of the two wide characters counts as two: 1 + 2 + 2.
  EXPECT_EQ(GameUtil::GetStringLength("a坦克", true), 5u);
  EXPECT_EQ(GameUtil::GetStringLength("", true), 0u);
}

TEST(Text, RemovesWordsUntilNoneIsLeft) {
  // Taking "ab" out of the middle leaves another "ab", which has to go as well. An empty word
  // changes nothing; otherwise the repetition would have no end.
  EXPECT_EQ(GameUtil::GetWordWithout("aabb", "ab"), "");
  EXPECT_EQ(GameUtil::GetWordWithout("Tank(Clone)(Clone)", "(Clone)"), "Tank");
  EXPECT_EQ(GameUtil::GetWordWithout("Tank", ""), "Tank");
}

TEST(Text, FormatsFileSizes) {
  // Ties go to the even number: 1.5 KB and 2.5 KB both become 2KB. Megabytes keep one decimal.
  const std::pair<std::uint64_t, const char*> cases[] = {{0, "0B"},     {1023, "1023B"},    {1536, "2KB"},
                                                         {2560, "2KB"}, {3 << 19, "1.5MB"}, {5ull << 30, "5GB"}};
  for (const auto& [size, text] : cases) EXPECT_EQ(GameUtil::HumanReadableFilesize(size), text);
}

TEST(Text, Splits) {
  EXPECT_THAT(StringHelper::StringSplit(",a,,b", ','), ElementsAre("a", "b"));
  // This variant keeps empty parts, yet an empty text still gives no parts.
  EXPECT_THAT(StringHelper::StringSplitLitter(",a,", ','), ElementsAre("", "a", ""));
  EXPECT_THAT(StringHelper::StringSplit("a b", ','), ElementsAre("a b"));
  EXPECT_THAT(StringHelper::StringSplitLitter("", ','), ElementsAre());
}

TEST(Text, NumbersOfTheBattle) {
  engine::Engine engine;
  // The limit for the frame rate, which is why 200 is shown as 60.
  GameSetting::SetHighFps(60);
  // Speeds and cooldowns are given in tenths: 35 is 3.5. Without decimals that becomes 4.
  const struct {
    std::string got, want;
  } cases[] = {
      {GameUtil::GetFpsStr(200), "FPS 60"},
      {GameUtil::GetFpsStr(-5), "FPS 0"},
      {GameUtil::GetPingPongStr(345), "345ms"},
      {GameUtil::GetProcessingStr(100), "100%"},
      {GameUtil::GetProcessingStr(150), "150"},
      {GameUtil::GetSpeedStr(35), "3.5"},
      {GameUtil::GetSpeedStr(35, "{0:0} km/h"), "4 km/h"},
      {GameUtil::GetSpeedStr(35, "{0:0.0}"), "3.5"},
      {GameUtil::GetTimeStr(7), "07"},
      {GameUtil::GetTimeStr(75), "75"},
      {GameUtil::GetCDStr(35), "3.5"},
      {GameUtil::GetCDStr(35), "3.5"},
      {GameUtil::GetCDFormatStr(35, "{0:0.0} s"), "3.5 s"},
      {GameUtil::GetDegreeStr(-30), "-30°"},
  };
  for (const auto& c : cases) EXPECT_EQ(c.got, c.want);
  EXPECT_EQ(&GameUtil::GetCDStr(35), &GameUtil::GetCDStr(35));  // cached
}

}  // namespace
