/*
 * Checks reading and writing of whole files, and the joining of a root with a relative name. The
 * fixture gives each test a folder and deletes it afterwards. The tests also count the entries of
 * a folder, since a save must leave no temporary file behind, whether it succeeds or fails.
 */
#include "base/Files.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace fs = std::filesystem;

namespace {

struct Files : testing::Test {
  Files() { GameUtil::CreateFolder(folder); }
  ~Files() override { GameUtil::DeleteDirectory(folder); }
  // The process id keeps test processes that run at the same time out of each other's folders.
  const fs::path folder = fs::temp_directory_path() / ("files_" + std::to_string(getpid()));
};

TEST_F(Files, KeepBytesAndTexts) {
  const fs::path file = folder / "a/b/c.bin";
  EXPECT_FALSE(GameUtil::SaveByteToFile(file, Bytes{1}));  // the folder doesn't exist
  // Takes the path of the file and makes the folders above it, here a/b.
  GameUtil::CheckFolder(file);
  EXPECT_TRUE(GameUtil::SaveByteToFile(file, Bytes{}));
  EXPECT_EQ(GameUtil::GetByteFromFile(file), Bytes{});
  EXPECT_TRUE(GameUtil::SaveByteToFile(file, Bytes{1, 0, 2}));
  EXPECT_EQ(GameUtil::GetByteFromFile(file), (Bytes{1, 0, 2}));
  EXPECT_TRUE(GameUtil::SaveStringToFile(file, "one"));
  EXPECT_TRUE(GameUtil::SaveStringToFile(file, " two", true));
  EXPECT_EQ(GameUtil::GetStringFromFile(file), "one two");
  EXPECT_EQ(GameUtil::GetByteFromFile(folder), std::nullopt);
  EXPECT_EQ(GameUtil::GetStringFromFile(folder / "none"), "");
  EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1);  // no temporary files remain
}

TEST_F(Files, AWriteThatFailsLeavesTheOldFile) {
  const fs::path file = folder / "old";
  EXPECT_TRUE(GameUtil::SaveStringToFile(file, "old"));
  // On Linux this device opens normally but fails each write as if the disk were full.
  EXPECT_FALSE(GameUtil::SaveStringToFile("/dev/full", "x", true));
  // A folder that isn't empty can't be replaced by a file, so the save fails at its last step at
  // the latest.
  GameUtil::CreateFolder(folder / "taken/inside");
  EXPECT_FALSE(GameUtil::SaveStringToFile(folder / "taken", "x"));
  EXPECT_TRUE(GameUtil::DirectoryExsit(folder / "taken/inside"));
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2);
}

TEST_F(Files, ReadTextsByTheirByteOrderMark) {
  using namespace std::string_view_literals;
  // The same text in UTF-8 with and without a mark, UTF-16 in both byte orders, and UTF-32 lowest
  // byte first. The UTF-32 mark begins with the two bytes of the UTF-16 one, so the longer mark
  // has to be tried first.
  const std::string_view cases[] = {"\xEF\xBB\xBFh\xC3\xA9\xF0\x9F\x98\x80"sv, "h\xC3\xA9\xF0\x9F\x98\x80"sv,
                                    "\xFF\xFEh\0\xE9\0\x3D\xD8\x00\xDE"sv, "\xFE\xFF\0h\0\xE9\xD8\x3D\xDE\x00"sv,
                                    "\xFF\xFE\0\0h\0\0\0\xE9\0\0\0\x00\xF6\x01\0"sv};
  for (const auto bytes : cases) {
    ASSERT_TRUE(GameUtil::SaveStringToFile(folder / "text", bytes));
    EXPECT_EQ(GameUtil::GetStringFromFile(folder / "text"), "hé\U0001F600");
  }
}

TEST(SafeJoin, StaysBelowItsRoot) {
  const struct {
    // An empty path means that the name is refused. A ".." may take back an earlier part, as in
    // a/../b, but may not climb above the root.
    std::string_view name, path;
  } cases[] = {
      {"a/b.txt", "/r/a/b.txt"},
      {"a\\b", "/r/a/b"},
      {"./a", "/r/a"},
      {"a/../b", "/r/b"},
      {"..a", "/r/..a"},
      {"", ""},
      {".", ""},
      {"..", ""},
      {"../x", ""},
      {"a/../../x", ""},
      {"..\\x", ""},
      {"/x", ""},
      {"\\x", ""},
      {std::string_view("a\0b", 3), ""},
  };
  for (const auto& c : cases) EXPECT_EQ(GameUtil::SafeJoin("/r", c.name).value_or(""), c.path) << c.name;
}

}  // namespace
