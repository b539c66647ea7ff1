/*
 * Packs, unpacks, lists and saves real files below the engine's temporary folder, and reads the
 * results back from disk. The fixture gives each test an engine and that folder, and Write and
 * Read take paths relative to it. The expected failures are as much about what must not appear on
 * disk as about the returned value.
 */
#include "resources/ZipHelper.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "engine/engine.h"
#include "engine/image.h"
#include "engine/platform.h"
#include "resources/FileHelper.h"

#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;

struct Folder : testing::Test {
  engine::Engine engine;
  const fs::path folder = engine::Module<engine::Folders>().Temporary();
  void Write(const std::string& name, std::string_view text) const {
    GameUtil::CheckFolder(folder / name);
    GameUtil::SaveStringToFile(folder / name, text);
  }
  std::string Read(const std::string& name) const { return GameUtil::GetStringFromFile(folder / name); }
};

TEST_F(Folder, PacksAndUnpacksWithItsFolders) {
  Write("in/a.txt", "A");
  Write("in/deep/er/b.txt", "B");
  Write("in/a.txt.meta", "editor's");
  ASSERT_TRUE(ZipHelper::CreateZip(folder / "in", folder / "all.zip"));
  // Without the last argument, folders are packed with their contents; false takes only the files
  // at the top.
  ASSERT_TRUE(ZipHelper::CreateZip(folder / "in", folder / "top.zip", false));
  ASSERT_TRUE(ZipHelper::Decompress(folder / "all.zip", folder / "all"));
  ASSERT_TRUE(ZipHelper::Decompress(folder / "top.zip", folder / "top"));
  EXPECT_EQ(Read("all/a.txt") + Read("all/deep/er/b.txt"), "AB");
  EXPECT_FALSE(fs::exists(folder / "all/a.txt.meta"));
  EXPECT_EQ(Read("top/a.txt"), "A");
  EXPECT_FALSE(fs::exists(folder / "top/deep"));
}

TEST_F(Folder, UnpacksArchivesFromWindows) {
  const std::vector<ZipEntry> entries{{"deep\\", {}}, {"deep\\b.txt", {'B'}}};
  ASSERT_TRUE(ZipHelper::Decompress(WriteZip(entries), folder / "out"));
  EXPECT_EQ(Read("out/deep/b.txt"), "B");
}

TEST_F(Folder, RefusesArchivesThatLeadOutOfIt) {
  // The harmless entry comes first: a.txt must not be written either, so the names have to be
  // checked before unpacking starts.
  const std::vector<ZipEntry> entries{{"a.txt", {'A'}}, {"../b.txt", {'B'}}};
  testing::internal::CaptureStderr();
  EXPECT_FALSE(ZipHelper::Decompress(WriteZip(entries), folder / "out"));
  EXPECT_FALSE(ZipHelper::Decompress(AsBytes("no archive"), folder / "out"));
  EXPECT_NE(testing::internal::GetCapturedStderr().find("../b.txt"), std::string::npos);
  EXPECT_FALSE(fs::exists(folder / "out/a.txt"));
  EXPECT_FALSE(fs::exists(folder / "b.txt"));
}

TEST_F(Folder, ListsItsFoldersLevelByLevel) {
  Write("A/A1/x", "");
  Write("B/x", "");
  // Breadth first: A/A1 comes after B. The root itself is left out, and so are the files.
  EXPECT_EQ(FileHelper::RecursionDirectory(folder), (std::vector{folder / "A", folder / "B", folder / "A/A1"}));
}

TEST_F(Folder, KeepsPictures) {
  engine::Texture dot;
  dot.width = dot.height = 1;
  dot.pixels = {255, 0, 0, 255};
  for (const auto type : {FileHelper::SaveTexture2DType::JPG, FileHelper::SaveTexture2DType::PNG}) {
    ASSERT_TRUE(FileHelper::SaveTextureToFile(folder / "cache/dot", dot, type));
    const auto read = engine::ReadImage(*GameUtil::GetByteFromFile(folder / "cache/dot"), "dot");
    ASSERT_TRUE(read);
    // JPG is lossy, so the red 255 may come back slightly lower.
    EXPECT_GT(read->pixels[0], 240);
  }
}

}  // namespace
