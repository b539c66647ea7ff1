/*
 * Feeds short texts to the readers of version numbers, version lists and check files, and pins
 * down which oddities they accept and which leave them without a result.
 */
#include "resources/cdn/VersionList.h"

#include <gtest/gtest.h>

namespace {

TEST(VersionNumInfo, HasFourNumbersOrOne) {
  // A fifth number is dropped, a single one becomes the last of 1.1.9.x, and two numbers or a
  // letter give no version, which is compared as an empty text.
  const std::pair<const char*, const char*> cases[] = {
      {"1.2.3.4.5", "1.2.3.4"}, {"7", "1.1.9.7"}, {" +3.0.12.4\r", "3.0.12.4"}, {"1.2", ""}, {"1.x.3.4", ""}, {"", ""}};
  for (const auto& [text, expected] : cases) {
    const auto version = VersionNumInfo::Read(text);
    EXPECT_EQ(version ? version->ToString() : "", expected) << text;
  }
  EXPECT_EQ(VersionNumInfo::Read("7")->ToShortString(), "1197");
  EXPECT_GT(VersionNumInfo::Read("1.2.0.0"), VersionNumInfo::Read("1.1.9.9"));
}

TEST(VersionList, ReadsWhatItWrites) {
  const auto blocks = LoadVerionList(
      "3.0.0.0\r\n1.0.0.3|/Datas/a.txt.asset|abc\r\n\n1.0.0.3|GUI/b|d|120|data|1234|300\n@\n"
      "4.0.0.0\n@\n5.0.0.0\n1.0.0.3|without|end");
  ASSERT_TRUE(blocks);
  ASSERT_EQ(blocks->size(), 2u);
  const VersionBlock& block = blocks->front();
  ASSERT_EQ(block.mVerList.size(), 2u);
  EXPECT_EQ(block.mVerList.at("Datas/a.txt.asset").GetZipFileName(), "a.txt.asset.zip");
  const VerionInfo& full = block.mVerList.at("GUI/b");
  EXPECT_EQ(full, (VerionInfo{{1, 0, 0, 3}, "GUI/b", "d", 120, "data", 1234, 300}));
  EXPECT_EQ(full.GetZipFileName(), "b.zip.1234");
  EXPECT_EQ(LoadVerionList(WriteVersionBlock(block)), std::vector{block});
}

TEST(VersionList, IsRefusedWholeWhenALineIsBad) {
  // The good line before is refused along with the bad one. The last case is well-formed, but
  // names the same path twice.
  for (const char* line : {"1.0.0.3|../../.profile|abc", "1.0.0.3|//etc/passwd|abc", "1.0.0.3|a\\..\\..\\b|abc",
                           "1.0.0.3|a", "1.0|a|abc", "1.0.0.3|good|abc"})
    EXPECT_FALSE(LoadVerionList("3.0.0.0\n1.0.0.3|good|abc\n" + std::string(line) + "\n@\n")) << line;
}

TEST(CheckFile, HasFourLinesPerRecordAndTheLastRecordCounts) {
  // Values start right after the first =, so the blank in " x=y" is kept. The last line begins an
  // unfinished third record and doesn't replace the second, though a short record on its own is
  // read.
  const DownloadData data = GetConfigValue(
      "md5Hash=1\r\ndataFileName=a\r\nx=1\r\ny=2\r\n\r\n"
      "md5Hash= x=y\r\ndataFileName =b\r\nresVersion=3.1\r\nz=3\r\nmd5Hash=late");
  EXPECT_EQ(data.md5Hash, " x=y");
  EXPECT_EQ(data.dataFileName, "b");
  EXPECT_EQ(data.resVersion, "3.1");
  EXPECT_EQ(GetConfigValue("md5Hash=short").md5Hash, "short");
  EXPECT_EQ(GetConfigValue("<html>").md5Hash, "");
}

}  // namespace
